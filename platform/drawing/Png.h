#pragma once

#include "platform/drawing/Texture.h"

#include <string_view>

namespace ORVO {

// A page of the atlas, with the alpha as it stands in the file. Throws an `Error` when it is damaged.
MipLevels::Level ReadPagePng(std::string_view bytes);

}
