#pragma once

#include "editor/service/EditorSession.h"

namespace ORVO::LevelEditor {

// An A/B test gives some players other levels at some places of the order. Its variants count from 1.
namespace AbTests {

inline constexpr int MostLevels = 5; // so many variants can be filled
inline constexpr int MostVariants = 100;

LevelMappingAbTest New();
// Its levels are named after it, so it needs a name and the experiment's number first.
bool CanHaveVariants(const LevelMappingAbTest& test);
std::vector<std::string> VariantNumbers(const LevelMappingAbTest& test);
// What the variant has at a place, "" when it leaves it as it is.
std::string LevelAt(const LevelMappingAbTestVariant& variant, int place);

// The long names of its levels, for narrow places.
std::string OnTwoLines(const std::string& level);

// The name of the variant's own level there; "" when there is nothing to stand in for.
std::string CopyName(const LevelCatalog& catalog, const LevelMappingAbTest& test, int variant, int place);
bool IsCopy(const std::string& level);

// Puts a copy of a level there, under that name. False when there is nothing to stand in for.
bool PutCopy(LevelCatalog& catalog, LevelMappingAbTest& test, int variant, int place,
             const LevelViewEditor& level);

}

}
