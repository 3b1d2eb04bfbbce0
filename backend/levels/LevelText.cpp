/*
 * Turns a level's definition into the text of its file and back into a form the game can play. The
 * one-argument LevelText picks a layout for each top-level field, while smaller writers append to
 * the same string. The two-argument one first fits the new definition to the old one's order of
 * fields and words, then writes it the same way, so that both texts can be compared directly.
 * MakePlayable stands apart from the writing and changes the definition it is given.
 */
#include "backend/levels/LevelText.h"

#include "match3/model/Kinds.h"
#include "match3/model/LevelView.h"

#include <algorithm>

namespace ORVO {

namespace {

// Puts a value on a single line, however deep it goes. Separators depend on the address of an
// item, not on its value, so a repeated item such as the second 1 in [1, 1] still gets its comma.
void Write(std::string& text, const Json& value) {
    if (value.IsList()) {
        text += "[";
        for (const Json& item : value.Items()) {
            text += &item == &value.Items().front() ? "" : ", ";
            Write(text, item);
        }
        text += "]";
    } else if (value.IsObject()) {
        text += "{";
        for (const Json::Member& member : value.Members()) {
            text += &member == &value.Members().front() ? "" : ", ";
            text += Json(member.Name).Dump() + ": ";
            Write(text, member.Value);
        }
        text += "}";
    } else
        text += value.Dump();
}

// The brackets are left to the caller, since a tutorial's steps need other text around them than a
// plain list.
void WriteLines(std::string& text, const Json::List& items) {
    for (const Json& item : items) {
        text += &item == &items.front() ? "\n    " : ",\n    ";
        Write(text, item);
    }
    text += "\n  ";
}

void WriteBoard(std::string& text, const Json& board) {
    std::vector<const Json*> cells;
    for (const Json& cell : board.Items())
        cells.push_back(&cell);
    // Rows run from the highest Y down, cells within a row from the lowest X up: (1,0), (0,1),
    // (0,0) become a line with (0,1) and below it one with (0,0), (1,0). Cells at the same place
    // keep their order.
    auto at = [](const Json* cell, const char* axis) { return cell->At("Location").At(axis).AsInt(); };
    std::stable_sort(cells.begin(), cells.end(), [&](const Json* a, const Json* b) {
        return at(a, "Y") != at(b, "Y") ? at(a, "Y") > at(b, "Y") : at(a, "X") < at(b, "X");
    });
    text += "[";
    const Json* last = nullptr;
    for (const Json* cell : cells) {
        bool newRow = !last || at(cell, "Y") != at(last, "Y");
        text += !last ? "\n    " : newRow ? ",\n    " : ", ";
        Write(text, *cell);
        last = cell;
    }
    text += "\n  ]";
}

}

std::string LevelText(const Json& definition) {
    std::string text = "{";
    for (const auto& [name, value] : definition.Members()) {
        text += text.size() > 1 ? ",\n  " : "\n  ";
        text += Json(name).Dump() + ": ";
        // An empty list falls through to Write and stays "[]" on the line of its name.
        bool hasItems = value.IsList() && !value.Items().empty();
        if (name == "Layout" && hasItems)
            WriteBoard(text, value);
        else if (name == "Layouts" && hasItems) {
            text += "[";
            for (const Json& layout : value.Items()) {
                text += &layout == &value.Items().front() ? "{\"Grid\": " : ", {\"Grid\": ";
                WriteBoard(text, layout.At("Grid"));
                text += "}";
            }
            text += "]";
        } else if (name == "Difficulties" && hasItems) {
            text += "[";
            WriteLines(text, value.Items());
            text += "]";
        } else if (name == "Tutorial" && value.IsObject()) {
            text += "{\"Steps\": [";
            WriteLines(text, value.At("Steps").Items());
            text += "]}";
        } else
            Write(text, value);
    }
    return text + "\n}\n";
}

namespace {

// Null says as much as a field that isn't there.
Json InTheFormOf(const Json& before, const Json& now) {
    // The old fields come first in their old order, then the new ones. From {"a": 1, "b": null}
    // and {"c": 3, "a": 2} comes {"a": 2, "b": null, "c": 3}.
    if (now.IsObject() && before.IsObject()) {
        Json::Object kept;
        for (const auto& [name, value] : before.Members())
            if (const Json* present = now.Find(name))
                kept.push_back({name, InTheFormOf(value, *present)});
            else if (value.IsNull())
                kept.push_back({name, value});
        for (const Json::Member& member : now.Members())
            if (!before.Find(member.Name) && !member.Value.IsNull())
                kept.push_back(member);
        return kept;
    }
    // With another length, positions no longer tell which items belong together, so the new list
    // is taken whole.
    if (!now.IsList() || !before.IsList() || now.Items().size() != before.Items().size())
        return now;
    const Json::List &old = before.Items(), &items = now.Items();
    // Only lists made up of words may change order unnoticed; for numbers or objects the order
    // counts as a change.
    if (std::is_permutation(old.begin(), old.end(), items.begin()) &&
        std::all_of(old.begin(), old.end(), [](const Json& word) { return word.IsText(); }))
        return before;
    Json::List kept;
    for (std::size_t i = 0; i < items.size(); ++i)
        kept.push_back(InTheFormOf(old[i], items[i]));
    return kept;
}

}

std::string LevelText(const Json& definition, const std::string& before) {
    std::optional<Json> read = Json::Parse(before);
    if (!read || !read->IsObject())
        return LevelText(definition);
    // Written and read again, both have their cells in the same order.
    std::string old = LevelText(*read);
    std::string text =
        LevelText(InTheFormOf(Json::ParseOrThrow(old), Json::ParseOrThrow(LevelText(definition))));
    // Equal texts mean that nothing was changed, even if the file had other spacing than LevelText
    // gives it.
    return text == old ? before : text;
}

void MakePlayable(Json& definition) {
    if (const Json* layouts = definition.Find("Layouts"); layouts && !layouts->Items().empty())
        definition["Layout"] = Json(layouts->Items().front().At("Grid"));
    const Json* found = definition.Find("Difficulties");
    // A copy, because the loop adds fields to the definition that the list came from.
    const Json difficulties = found ? *found : Json::EmptyList();
    for (const Json& settings : difficulties.Items())
        if (settings.At("DifficultyLevel").AsInt() == int(Match3::DifficultyLevel::Medium)) {
            definition["Probabilities"] = settings.At("Probabilities");
            definition["ColorBoosterNeeded"] = settings.At("ColorBoosterNeeded");
            definition["AutoMatchChance"] = settings.At("AutoMatchChanceLow");
        }
}

}
