/*
 * A linear search by ==; an empty list contains nothing.
 */
#pragma once

#include <algorithm>

namespace ORVO {

template<class List, class Item> bool Contains(const List& list, const Item& item) {
    return std::find(list.begin(), list.end(), item) != list.end();
}

}
