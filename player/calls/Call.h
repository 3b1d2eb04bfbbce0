#pragma once

#include "base/Json.h"

// What the game tells the backend or asks it: a record for each call, for both sides. Here stand the names
// of calls and fields, and nowhere else.
//
//     struct LoadStartLevel {
//         static constexpr const char* Name = "Level-LoadStartLevel";
//         int Level = 0;
//         template<class Archive> void Fields(Archive& a) { a("level", Level); }
//
//         struct Answer { … }; // for calls that are asked, not just told
//     };
//
// Either side takes what it gets: fields that it doesn't know are ignored, absent ones stay as they are here.
namespace ORVO::Calls {

struct WithoutFields {
    template<class Archive> void Fields(Archive&) {}
};

// Twenty reports may wait, no more. `static constexpr bool Matters = true` lets a call pass that limit: the
// player would lose what they have paid or won.
template<class Call> constexpr bool Matters() {
    if constexpr (requires { Call::Matters; })
        return Call::Matters;
    return false;
}

// The backend may run another function for some players, unless `static constexpr bool IsSameForAll = true`.
template<class Call> constexpr bool IsSameForAll() {
    if constexpr (requires { Call::IsSameForAll; })
        return Call::IsSameForAll;
    return false;
}

}
