#pragma once

#include "base/Json.h"
#include "base/Outline.h"
#include "base/ReadFile.h"

#include <filesystem>
#include <fstream>

namespace ORVO {

// In a copy of `data` and `story`: what items, products and tasks cost, and how many coins they bring, is as
// `calendar/Prices.json` says, whatever designers change in the game.
inline void KeepPrices(const std::string& assets) {
    const Json own = Json::ParseOrThrow(ReadFile("tests/backend/calendar/Prices.json"));
    auto change = [&](const char* file, auto set) {
        const std::string path = assets + "/data/" + file;
        if (std::optional<Json> json = Json::Parse(ReadFile(path))) {
            set(*json);
            std::ofstream(path) << json->Dump(true);
        }
    };
    auto setCoins = [](const Json& amounts, const std::string& item, Json* coins) {
        if (const Json* amount = amounts.Find(item); amount && coins && coins->Find("CN"))
            (*coins)["CN"] = *amount;
    };
    change("Catalog.json", [&](Json& json) {
        for (Json& item : json["Catalog"].Items()) {
            const std::string id = item["ItemId"].AnyText();
            setCoins(own.At("Coins"), id, item.Find("VirtualCurrencyPrices"));
            if (Json* bundle = item.Find("Bundle"))
                setCoins(own.At("Brings"), id, bundle->Find("BundledVirtualCurrencies"));
        }
    });
    change("StorePrices.json", [&](Json& json) {
        for (Json::Member& product : json.Members())
            if (const Json* price = own.At("Money").Find(product.Name))
                product.Value["Price"] = *price;
    });
    change("title/UpgradeGroupSettings.json", [&](Json& json) { json["PriceTier"] = own.At("PriceTier"); });

    for (const auto& chapter : std::filesystem::directory_iterator(assets + "/story")) {
        std::vector<std::string> lines = Split(ReadFile(chapter.path()), '\n');
        const Json* price = nullptr; // of the task whose lines these are
        for (std::string& line : lines) {
            const std::vector<std::string> words = Words(line);
            if (words.size() > 2 && words[0] == "task")
                price = own.At("Diamonds").Find(Join({words.begin() + 2, words.end()}, " "));
            if (price && line.starts_with("    costs "))
                line = "    costs " + price->AnyText();
        }
        std::ofstream(chapter.path()) << Join(lines, "\n");
    }
}

}
