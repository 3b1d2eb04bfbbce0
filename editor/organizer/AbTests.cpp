/*
 * Names the levels that an A/B test puts in place of others and keeps the catalog in step with
 * them. CopyName builds a name from the level at the place, the experiment and the variant.
 * PutCopy stores a copy under that name among the Development levels, notes it for saving and
 * enters it in the variant's mappings, where LevelAt finds it.
 */
#include "editor/organizer/AbTests.h"

#include "base/Text.h"

#include <algorithm>

namespace ORVO::LevelEditor::AbTests {

static constexpr const char* NoName = "Name It";
static constexpr int NoExperiment = -1;

LevelMappingAbTest New() { return {NoName, NoExperiment, {}}; }

bool CanHaveVariants(const LevelMappingAbTest& test) {
    return test.AbTestName != NoName && test.ExperimentId != NoExperiment;
}

std::vector<std::string> VariantNumbers(const LevelMappingAbTest& test) {
    std::vector<std::string> numbers;
    for (std::size_t i = 1; i <= test.Variants.size(); ++i)
        numbers.push_back(ToText(int(i)));
    return numbers;
}

std::string LevelAt(const LevelMappingAbTestVariant& variant, int place) {
    for (const LevelMappingAbTestVariantIndex& entry : variant.Mappings)
        if (entry.Index == place)
            return entry.LevelName;
    return "";
}

std::string OnTwoLines(const std::string& level) { return Replace(level, "_experiment_", "\n_experiment_"); }

// Places count from 0. Original "Level_7", experiment 12 and variant 1 give
// "Level_7_experiment_12_variant_2".
std::string CopyName(const LevelCatalog& catalog, const LevelMappingAbTest& test, int variant, int place) {
    if (place < 0 || place >= int(catalog.LevelMapping.size()))
        return "";
    const std::string& original = catalog.LevelMapping[std::size_t(place)];
    if (!catalog.Find(Environment::Development, original))
        return "";
    // 1 is the order as it is.
    return Format("{0}_experiment_{1}_variant_{2}", original, ToText(test.ExperimentId), ToText(variant + 1));
}

bool IsCopy(const std::string& level) { return level.find("_experiment_") != level.npos; }

bool PutCopy(LevelCatalog& catalog, LevelMappingAbTest& test, int variant, int place,
             const LevelViewEditor& level) {
    const std::string id = CopyName(catalog, test, variant, place);
    if (variant < 1 || variant > int(test.Variants.size()) || id.empty())
        return false;
    auto copy = std::make_shared<LevelViewEditor>(level);
    copy->id = copy->definition.Id = id;
    // The ratio is that of the level stood in for, not of the one copied. Find has a level here,
    // or the id would have been empty.
    copy->winRatio =
        catalog.Find(Environment::Development, catalog.LevelMapping[std::size_t(place)])->winRatio;
    copy->balanced = false;
    copy->balanceable = true;
    LevelPtr& there = catalog.Levels[Environment::Development][id];
    // At this point "there" still holds the copy's predecessor, null at the first time, so this
    // has to come before the assignment.
    catalog.CopiesToSave.emplace(id, there);
    there = copy;
    catalog.LevelsToSave.erase(id);

    std::vector<LevelMappingAbTestVariantIndex>& entries = test.Variants[std::size_t(variant - 1)].Mappings;
    // LevelAt stops at the first entry for a place, so a second one would never be seen.
    auto entry = std::find_if(entries.begin(), entries.end(),
                              [place](const auto& each) { return each.Index == place; });
    if (entry != entries.end())
        entry->LevelName = id;
    else
        entries.push_back({place, id});
    catalog.AbTestsChanged = true;
    return true;
}

}
