#pragma once

#include "match3/model/Kinds.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO::LevelEditor {

// What the designer paints with: a piece of the board, or one of the other things there.
struct LevelEditorObjectType {
    enum Thing {
        None, // the grid brush: adds cells, and takes them away
        Water,
        LilyPad,
        Grass,
        Biscuit,
        Grower,
        Wall_Left,
        Wall_Top,
        Stream,
        Entry,
        Exit,
        Tunnel,
        WormHole,
        Boom_Box,
        Falling_Entry,
        Butterfly_Entry,
        Ivy,
        Chestnut_Entry,
        Tunnel_Water,
        Non_Start_Booster,
        Special_Entry,
        Special_Only_Entry,
        GardenHose,
        GardenHoseStream,
        Rope_Left,
        Rope_Top,
        Bubble,
        Stone,
        Bunny,
        TableCloth,
        Block,
        Blocker,
    };
    Thing Thing = None;
    Match3::BlockType BlockType = {};
    Match3::BlockerType BlockerType = {};
    std::optional<Match3::BlockColor> Color; // of what there is in several; a piece without takes any

    LevelEditorObjectType(enum Thing thing, std::optional<Match3::BlockColor> color = {})
        : Thing(thing), Color(color) {}
    LevelEditorObjectType(Match3::BlockType type, std::optional<Match3::BlockColor> color = {})
        : Thing(Block), BlockType(type), Color(color) {}
    LevelEditorObjectType(Match3::BlockerType type, std::optional<Match3::BlockColor> color = {})
        : Thing(Blocker), BlockerType(type), Color(color) {}
    friend bool operator==(const LevelEditorObjectType&, const LevelEditorObjectType&) = default;

    bool IsAnyColor() const {
        return Thing == Block && !Color && KindOf(BlockType).Has(Match3::MatchesColor);
    }
};

const std::vector<LevelEditorObjectType>& AllBrushes();

// "Statue", "Key_Red", "Key_Color" for a key of any colour, "Red", "Color".
std::string NameOf(const LevelEditorObjectType& brush);
std::optional<LevelEditorObjectType> ObjectTypeNamed(std::string_view name);

// Things in many colours share a button, which goes on to the next with each press: "Key_Color".
std::string ButtonOf(const LevelEditorObjectType& brush);
std::vector<std::string> ButtonsOf(enum LevelEditorObjectType::Thing thing);

}
