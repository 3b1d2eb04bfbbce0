#pragma once

#include "base/Error.h"

#include <initializer_list>
#include <utility>
#include <vector>

namespace ORVO {

// A map that keeps its entries in the order in which they were added; setting a key that is
// there already changes the value in its place. Much of the game depends on that order: what is
// weighed, drawn or answered first. Made for the small tables of the game, so it just searches.
template<class Key, class Value> class OrderedMap {
public:
    using Entry = std::pair<Key, Value>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> list) {
        for (const Entry& entry : list)
            Set(entry.first, entry.second);
    }

    template<class K> Value* Find(const K& key) {
        for (Entry& entry : entries)
            if (entry.first == key)
                return &entry.second;
        return nullptr;
    }
    template<class K> const Value* Find(const K& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template<class K> bool Contains(const K& key) const { return Find(key) != nullptr; }

    // The value of a key that has to be there.
    template<class K> const Value& At(const K& key) const {
        if (const Value* value = Find(key))
            return *value;
        throw Error("A required entry of a map is missing");
    }
    template<class K> Value& At(const K& key) {
        return const_cast<Value&>(static_cast<const OrderedMap*>(this)->At(key));
    }
    template<class K> Value Get(const K& key, Value otherwise = {}) const {
        const Value* value = Find(key);
        return value ? *value : otherwise;
    }

    // The value of the key, added at the end when it is new.
    Value& operator[](const Key& key) {
        if (Value* value = Find(key))
            return *value;
        entries.emplace_back(key, Value{});
        return entries.back().second;
    }
    void Set(const Key& key, Value value) { (*this)[key] = std::move(value); }

    template<class K> bool Remove(const K& key) {
        for (auto entry = entries.begin(); entry != entries.end(); ++entry)
            if (entry->first == key) {
                entries.erase(entry);
                return true;
            }
        return false;
    }

    void Clear() { entries.clear(); }
    bool Empty() const { return entries.empty(); }
    int Count() const { return int(entries.size()); }

    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

    friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.entries == b.entries; }

private:
    std::vector<Entry> entries;
};

}
