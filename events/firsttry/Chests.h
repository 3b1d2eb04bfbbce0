#pragma once

namespace ORVO {

// Each tier has a better one, up to the third.
inline const char* ChestPicture(int tier, bool open = false) {
    constexpr const char* chests[3][2] = {{"item/chest-wood", "item/chest-wood-open"},
                                          {"item/chest-teal", "item/chest-teal-open"},
                                          {"item/chest-violet", "item/chest-violet-open"}};
    return chests[tier < 2 ? tier : 2][open];
}

}
