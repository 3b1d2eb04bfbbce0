/*
 * Holds the templates of the board in lists and works out the ids by which they are found. The
 * first call of Instance fills the lists through the Add functions of each kind of element; later
 * lookups search them in order. GetBlockId and GetBlockerId build the same ids from the data of
 * the rules, so their spelling has to match that of the templates.
 */
#include "match3/scene/pieces/board/Match3AssetsList.h"

#include "base/Text.h"
#include "match3/scene/pieces/board/AssetTemplates.h"

namespace ORVO::Match3 {

const Match3AssetsList& Match3AssetsList::Instance() {
    static const Match3AssetsList& assets = *new Match3AssetsList; // templates outlive every scene
    return assets;
}

Match3AssetsList::Match3AssetsList() {
    // Within one list the earlier entry wins if two share an id, so this order matters then.
    AddTiles(*this);
    AddColorBlocks(*this);
    AddLayeredBlocks(*this);
    AddCollectableBlocks(*this);
    AddBoosters(*this);
    AddOverlays(*this);
    AddRopesAndWalls(*this);
}

void Match3AssetsList::Add(std::vector<Match3Asset>& list, std::string id, Template::Builder build) {
    // The template's name is put together first, because the next line moves the id away.
    auto made = std::make_unique<Template>("board/" + id, std::move(build));
    list.push_back({std::move(id), std::move(made)});
}

const Template* Match3AssetsList::Find(const std::vector<Match3Asset>& list, std::string_view id) {
    for (const Match3Asset& asset : list)
        if (asset.Id == id)
            return asset.Prefab.get();
    return nullptr;
}

std::string GetBlockId(const BlockInternal& block) {
    const BlockKind& kind = KindOf(block.BlockType);
    std::string color(block.Color ? NameOf(*block.Color) : ""), word(kind.Word);
    // Plain pieces go by their colour alone, such as "Red"; the word of their kind is left out.
    if (block.IsColorBlock())
        return color;
    if (kind.Form == WordForm::Colored)
        return word + "_" + color;
    // Where the number isn't one of layers, each has a view of its own.
    bool numbered = kind.Form == WordForm::Numbered && !kind.Has(LosesLayers);
    // A numbered kind with Layers 2 gives its word and "_2". If it loses layers, the word alone is
    // the id, and one template serves for every number.
    return numbered ? Format("{0}_{1}", word, block.Layers) : word;
}

std::string GetBlockerId(const BlockerInternal& blocker) {
    std::string word(KindOf(blocker.BlockerType).Word);
    // The colour box is the one blocker with a template per colour.
    return blocker.BlockerType == BlockerType::ColorBox ? word + "_" + std::string(NameOf(blocker.Color))
                                                        : word;
}

}
