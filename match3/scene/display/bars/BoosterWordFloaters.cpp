/*
 * Shows words over the board when boosters go off: one by the size of the blast, one for two
 * colour boosters that meet, and one for a whole chain. ShowBoosterFloater finds or starts the
 * booster's chain, records the blast and may show a word for its size. OnUpdate watches the
 * chains, and once nothing in one is left to wait for, it shows the chain's word and forgets the
 * chain. All words share the rows of the board, so a free row is sought before placing, and bigger
 * words send smaller ones away.
 */
#include "match3/scene/display/bars/BoosterWordFloaters.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/Layers.h"
#include "kit/currency/Floaters.h"
#include "match3/model/AffectedFields.h"
#include "match3/scene/pieces/boosters/Booster.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Label.h"
#include "platform/Scenes.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

namespace ORVO::Match3 {

namespace {

constexpr float WordWidth = 5;       // in cells
constexpr float LargestScale = 1.2f; // as it pops up
constexpr double LongestBlast = 0.7; // seconds

LevelInternal& Board() { return Match3Game::Instance->Board(); }

// It keeps its place on the board, also when that moves because a lesson has just closed.
class WordFloater : public FloaterBase {
public:
    Vec3 Place;

protected:
    void OnLateUpdate() override { Object().SetPosition(Place); }
    // Both clips of WordTemplate raise this event at their end, and that is what ends a word.
    void ListClipEvents(ClipEvents& events) override {
        events.Needs("Kill", [this] { Kill(); });
    }
};

// Pops up, can be read, and rises as it fades.
const Template& WordTemplate(const char* term, const char* look, float letters) {
    // One template for each term, kept until the program ends. Look and letters count only at the
    // first call for a term, as try_emplace leaves an existing entry alone.
    static std::map<std::string, Template> words;
    auto build = [term, look, letters](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {900, 160});
        root.Add<WordFloater>();
        Label& word = UI::BrightText(root, term, {0, 0}, {900, 160}, letters);
        word.SetLook(look);
        word.Object().Name = "Word";
        root.Add<Animator>().Use(
            AnimatorController("word")
                .Trigger("Leave")
                .State("Pop",
                       Clip("word/pop", 1.3f)
                           .Scale("Word",
                                  {{0, 0.2f}, {0.18f, LargestScale}, {0.3f, 0.95f}, {0.4f, 1}, {1.3f, 1}})
                           .MoveY("Word", {{0, 0}, {0.8f, 0}, {1.3f, 30}})
                           .Fade("Word", {{0, 1}, {0.9f, 1}, {1.3f, 0}})
                           .At(1.3f, "Kill"))
                .State("Leave", Clip("word/leave", 0.1f).Fade("Word", {{0, 1}, {0.1f, 0}}).At(0.1f, "Kill"))
                .OnAny("Leave", "Leave"));
    };
    return words.try_emplace(term, Format("word {0}", term), build).first->second;
}

Ref<FloaterManager> MakePool(SceneObject& parent, const char* term, const char* look, float letters) {
    return FloaterManager::Build(parent, *term ? term : "Chain", WordTemplate(term, look, letters));
}

bool StillStands(const Booster& booster) {
    // The model must agree too: the tile has to hold this very block still, or OnUpdate stops
    // waiting for the booster.
    const TileInternal* tile = booster.BlockInternal ? booster.BlockInternal->CurrentTile : nullptr;
    return booster.Object().IsActiveInScene() && tile && tile->GetBlock() == booster.BlockInternal;
}

// It and all that it sets off, directly or through others.
std::vector<Ref<Booster>> BoostersSetOffBy(const Booster& booster) {
    TileList triggered = {booster.BlockInternal->CurrentTile};
    // The list is passed to the call and can grow there, so the loop goes by index and reads the
    // size anew each time. Only triggered is used afterwards; affected and spared are dropped.
    for (std::size_t i = 0; i < triggered.size(); ++i) {
        TileList affected, spared;
        GetAllBoosterAffectedTiles(Board(), nullptr, *triggered[i], triggered, affected, spared, true, false);
    }
    std::vector<Ref<Booster>> boosters;
    for (const TileInternal* tile : triggered)
        if (auto* view = dynamic_cast<Booster*>(ViewOf(*tile).Block.Get()))
            boosters.push_back(*view);
    return boosters;
}

// As near to its sweet as the window lets it be read.
void Place(FloaterBase& word, Vec3 place) {
    const Camera& camera = *Camera::Main();
    // Measured at the largest scale, so the word also fits while it pops up. With 5 cells from the
    // middle of the view to its side and a word 4 wide, its centre may stray 3 from the middle; a
    // word wider than the view is centred.
    const float width =
        word.Object().GetInChildren<Label>()->TextSize().X * LargestScale * Canvas::UnitSize();
    const float room = std::max(0.0f, camera.HalfHeight * camera.Aspect() - width / 2);
    const float middle = camera.Object().Position().X;
    place.X = Clamp(place.X, middle - room, middle + room);
    // The cast holds because every pool here is made from WordTemplate, which puts a WordFloater
    // on the root.
    static_cast<WordFloater&>(word).Place = place;
    // Set at once as well, so the word needn't wait for its first late update to stand in the
    // right spot.
    word.Object().SetPosition(place);
}

// Words stand in rows, each in the middle of its cells.
Vec3 InRow(Vec3 place, int row) { return {place.X, float(row) + 0.5f, place.Z}; }

}

BoosterWordFloaters& BoosterWordFloaters::Build(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "BoosterWordFloaters");
    Canvas& above = object.Add<Canvas>(); // shock waves don't bend them
    above.OwnOrder = true;
    above.Layer = Layers::UIEffects;
    auto& words = object.Add<BoosterWordFloaters>();
    words.BoosterFloaterManagers = {MakePool(object, "LEVEL/WORDS/1", "white-pink", 60),
                                    MakePool(object, "LEVEL/WORDS/2", "white-orange", 66),
                                    MakePool(object, "LEVEL/WORDS/3", "white-purple", 74),
                                    MakePool(object, "LEVEL/WORDS/4", "gold", 84)};
    words.ColorBoosterFloaterManager = MakePool(object, "LEVEL/WORDS/DOUBLE", "gold", 120);
    words.ChainFloaterManager = MakePool(object, "", "title", 70);
    return words;
}

bool BoosterWordFloaters::IsFree(Vec3 place) const {
    std::vector<FloaterBase*> words = Object().GetAllInChildren<FloaterBase>();
    return std::none_of(words.begin(), words.end(), [&](const FloaterBase* word) {
        Vec3 distance = word->Object().Position() - place;
        // Inactive words take no room. Neighbouring rows don't disturb each other: words at 3.5
        // and 4.5 are exactly 1 apart, which is not less than 1.
        return word->Object().IsActiveInScene() && std::abs(distance.X) < WordWidth &&
               std::abs(distance.Y) < 1;
    });
}

// Below the wanted one if that is taken, else above it.
int BoosterWordFloaters::HighestFreeHeight(Vec3 place, const Chain* chain) const {
    auto isFree = [&](int each) {
        // Rows that the chain has used stay taken for it, even after the word there has gone.
        return !(chain && Contains(chain->Heights, each)) && IsFree(InRow(place, each));
    };
    // From a Y of 4.5 it tries rows 4, 3, 2, 1 and 0, then goes upward. If nothing is free, the
    // word goes to row 0 regardless.
    int height = int(place.Y);
    for (int each = height; each >= 0; --each)
        if (isFree(each))
            return each;
    for (int each = height; each <= height + Board().Grid.Height() - 2; ++each)
        if (isFree(each))
            return each;
    return 0;
}

// Gives the chain that already holds the booster, or starts one from all that it will set off;
// null if fewer than two boosters remain for it. The result points into chains, so it is valid
// only until that list changes.
BoosterWordFloaters::Chain* BoosterWordFloaters::FindChain(Booster& booster) {
    auto isIn = [](const Ref<Booster>& each) {
        // The predicate keeps a reference to each, which may be a temporary, so use it only within
        // the statement that makes it.
        return [&](const Chain& chain) {
            return std::find(chain.Boosters.begin(), chain.Boosters.end(), each) != chain.Boosters.end();
        };
    };
    auto found = std::find_if(chains.begin(), chains.end(), isIn(booster));
    if (found != chains.end())
        return &*found;
    Chain chain;
    chain.Boosters = BoostersSetOffBy(booster);
    // One that two of them set off counts in the first.
    std::erase_if(chain.Boosters, [&](const Ref<Booster>& each) {
        return std::any_of(chains.begin(), chains.end(), isIn(each));
    });
    if (chain.Boosters.size() < 2)
        return nullptr;
    chains.push_back(std::move(chain));
    return &chains.back();
}

void BoosterWordFloaters::ShowBoosterFloater(Booster& booster) {
    if (Match3Game::Instance->CollectingCoins || !booster.BlockInternal)
        return;
    Vec3 place = booster.Object().Position();
    // Radius 1 to 4 becomes index 0 to 3 of the four pools; a radius of 6 counts as 4.
    std::size_t size = std::size_t(std::clamp(booster.Radius, 1, 4)) - 1;
    Chain* chain = FindChain(booster);
    if (chain) {
        // It has gone off and needn't be waited for. Its place is recorded before the returns
        // below, so silent blasts count in the chain's word too.
        std::erase(chain->Boosters, Ref<Booster>(booster));
        chain->ExplodePositions.push_back(place);
        chain->LastBlast = Time::Game();
        // One word for each size in a chain: the exchange sets the mark and tells whether it was
        // set before.
        if (std::exchange(chain->ExplodedRadius[size], true))
            return;
    }
    // The time is stored even when no word follows. Blasts of one size at 0, 0.5 and 1.0 seconds
    // give a single word, since each comes less than 0.7 after the last.
    if (Time::Game() - std::exchange(lastSaid[size], Time::Game()) < LongestBlast)
        return; // a firefly has set off several of them
    int height = HighestFreeHeight(place, chain);
    if (chain)
        chain->Heights.push_back(height);
    // Comes after the choice of the row, so words that are just leaving still counted as taken
    // there.
    SendAwaySmaller(size);
    Place(BoosterFloaterManagers[size]->GetUnusedFloater(), InRow(place, height));
}

void BoosterWordFloaters::SendAwaySmaller(std::size_t size) {
    // Equal and bigger words stay. Callers that pass the number of pools clear all four sizes.
    for (std::size_t smaller = 0; smaller < size; ++smaller)
        for (FloaterBase* word : BoosterFloaterManagers[smaller]->Object().GetAllInChildren<FloaterBase>())
            word->Get<Animator>()->SetTrigger("Leave");
}

void BoosterWordFloaters::ShowDoubleColorBoosterFloater(Vec3 place) {
    if (!IsFree(place))
        place = InRow(place, HighestFreeHeight(place, nullptr));
    SendAwaySmaller(BoosterFloaterManagers.size());
    Place(ColorBoosterFloaterManager->GetUnusedFloater(), place);
}

void BoosterWordFloaters::OnUpdate() {
    // Backwards, so that erasing a chain doesn't shift those still to be visited.
    for (std::size_t i = chains.size(); i-- > 0;) {
        // After 0.7 seconds without a blast the chain gives up on its remaining boosters;
        // otherwise one that was never reached would hold back the word.
        bool blastIsOver = Time::Game() - chains[i].LastBlast > LongestBlast;
        std::erase_if(chains[i].Boosters, [&](const Ref<Booster>& booster) {
            return blastIsOver || !booster || !StillStands(*booster);
        });
        if (!chains[i].Boosters.empty())
            continue;
        ShowChainWord(chains[i]);
        chains.erase(chains.begin() + std::ptrdiff_t(i));
    }
}

void BoosterWordFloaters::ShowChainWord(const Chain& chain) {
    const std::vector<Vec3>& places = chain.ExplodePositions;
    if (places.size() < 2) // the others fell out of its reach
        return;
    Vec3 place = std::accumulate(places.begin(), places.end(), Vec3()) * (1 / float(places.size()));
    if (!chain.Heights.empty()) { // else a firefly's word has spoken for all of them
        int highest = *std::max_element(chain.Heights.begin(), chain.Heights.end());
        // One row above the chain's highest word, unless that is in the top row: on a board 9
        // high, 5 becomes 6 and 8 stays 8.
        place.Y = float(highest < Board().Grid.Height() - 1 ? highest + 1 : highest);
    }
    place = InRow(place, HighestFreeHeight(place, &chain));
    SendAwaySmaller(BoosterFloaterManagers.size());
    FloaterBase& word = ChainFloaterManager->GetUnusedFloater();
    // Two blasts give "Mmm X 2", five give "Mmmmmm X 5". The early return above keeps size() - 2
    // from wrapping round. The text must be set before Place, which measures it.
    word.Object().GetInChildren<Label>()->SetText(
        Format("Mmm{0} X {1}", std::string(places.size() - 2, 'm'), int(places.size())));
    Place(word, place);
}

}
