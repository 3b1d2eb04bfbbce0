/*
 * Keeps one title record for the whole program, made on first use.
 */
#include "session/CurrentTitle.h"

namespace ORVO {

TitleData& CurrentTitle() {
    static TitleData title;
    return title;
}

}
