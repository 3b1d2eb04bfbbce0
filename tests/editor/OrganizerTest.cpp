#include "tests/editor/EditorFixture.h"

#include "editor/dialogs/LevelDialogs.h"
#include "editor/organizer/LevelIcons.h"
#include "editor/organizer/LevelOrganizer.h"
#include "editor/organizer/OrderView.h"

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// A designer who puts the levels in order, with the mouse.
class OrganizerTest : public EditorTest {
protected:
    void EnterOrganizer() {
        EnterEditor();
        Tap("Organizer");
        organizer = Scenes::First<LevelOrganizer>();
    }
    static std::vector<std::string>& Mapping() { return EditorSession::Instance.Catalog.LevelMapping; }
    Vec2 MiddleOf(int place) const {
        const OrderCard* card = organizer->Shown().CardOf(place);
        EXPECT_TRUE(card) << place;
        return Camera::Main()->WorldToScreen(card->Object().Rect()->WorldCorners()[0] * 0.5f +
                                             card->Object().Rect()->WorldCorners()[2] * 0.5f);
    }
    Ref<LevelOrganizer> organizer;
};

}

TEST_F(OrganizerTest, ShowsEveryView) {
    EnterOrganizer();
    Shoot("organizer-list");
    Input::Press(MiddleOf(2));
    Engine::Frame();
    Input::MoveTo(MiddleOf(6));
    Frames(2);
    Shoot("organizer-drag");
    Input::Release();
    Frames(2);
    EXPECT_EQ(Mapping()[2], "Level_7");
    EXPECT_EQ(Mapping()[6], "Level_3");
    Shoot("organizer-dropped");
    Input::Press(MiddleOf(2));
    Engine::Frame();
    Input::MoveTo(MiddleOf(4)); // on the way out
    Frames(2);
    Input::MoveTo({700, 705});
    Frames(2);
    Input::Release();
    Frames(2);
    EXPECT_EQ(Mapping()[2], "Level_7");
    EXPECT_EQ(Mapping()[4], "Level_5");
    Tap("View Detailed");
    Engine::RunFor(0.5);
    Shoot("organizer-detailed");
    Tap("View Difficulty");
    Shoot("organizer-difficulty");
}

TEST_F(OrganizerTest, ShowsHowTheLevelsBuildUp) {
    EnterOrganizer();
    organizer->Order.Remove(4);
    Tap("View Build-up");
    Shoot("organizer-buildup");
    auto tapIcon = [&](int place, const char* mechanic) {
        const UiRect& icon = *organizer->Shown().CardOf(place)->Object().FindBelow(mechanic)->Rect();
        Input::Press(Camera::Main()->WorldToScreen(icon.WorldCorners()[0] + Vec3(0.05f, 0.05f)));
        Frames(2);
        Input::Release();
        Frames(2);
    };
    auto total = [&](const char* mechanic) {
        SceneObject& totals = *organizer->Shown().Object().FindBelow("Totals");
        return ParseInt(totals.FindBelow(mechanic)->GetInChildren<Label>()->Text());
    };
    const std::vector<std::string>& planned = organizer->Order.SlotAt(4).mechanics;
    int before = total("Stone");
    tapIcon(4, "Hidden");
    tapIcon(4, "Stone");
    tapIcon(5, "Stone"); // there is a level
    EXPECT_EQ(planned, (std::vector<std::string>{"Hidden", "Stone"}));
    EXPECT_EQ(organizer->Order.EmptyLevelSlotsToSave, std::set<std::string>{"Empty_4"});
    EXPECT_EQ(total("Stone"), before + 1);
    Shoot("organizer-buildup-planned");
    tapIcon(4, "Hidden");
    EXPECT_EQ(planned, std::vector<std::string>{"Stone"});
    organizer->Shown().LookAt(40);
    Shoot("organizer-buildup-later");
    Mapping().clear();
    organizer->Shown().Refresh();
    Frames(2);
    EXPECT_EQ(total("Stone"), 0);
}

TEST_F(OrganizerTest, SaveAsOffersLevelsWithoutAPlaceToo) {
    EnterEditor();
    std::erase(Mapping(), "Level_3");
    const std::vector<std::string> before = Mapping();
    auto& dialog = *Scenes::First<SaveLevelDevelopmentDialog>();
    dialog.OpenDialog("Level_3");
    Frames(2);
    auto& places = *dialog.Object().GetInChildren<OrderView>();
    ASSERT_EQ(places.Chosen(), int(before.size())) << "behind the order";
    SceneObject& card = places.CardOf(places.Chosen())->Object();
    EXPECT_EQ(card.GetInChildren<Label>()->Text(), "0");
    Shoot("places-last");
    EXPECT_TRUE(Input::Tap(card));
    Frames(2);
    EXPECT_EQ(places.Chosen(), -1);
    EXPECT_EQ(Mapping(), before);
}

TEST(LevelOrder, PlansAndWinRatiosStayWithTheirPlaces) {
    LevelCatalog catalog;
    for (const char* id : {"A", "B", "C"})
        catalog.Levels[Environment::Development][id] =
            std::make_shared<LevelViewEditor>(LevelViewEditor{id, {}, id[0] - 'A' + 50, true, true, ""});
    catalog.LevelMapping = {"A", "Empty", "B"};
    LevelOrder order(catalog);
    order.ToggleMechanic(1, "Honey");
    order.SetWinRatio(1, 30);
    order.Insert(0);
    EXPECT_EQ(catalog.LevelMapping, (std::vector<std::string>{"Empty", "A", "Empty", "B"}));
    EXPECT_EQ(order.SlotAt(0).winRatio, 25);
    EXPECT_EQ(order.SlotAt(2).winRatio, 30);
    EXPECT_EQ(order.SlotAt(2).mechanics, std::vector<std::string>{"Honey"});

    order.Swap(2, 3);
    EXPECT_EQ(catalog.LevelMapping, (std::vector<std::string>{"Empty", "A", "B", "Empty"}));
    EXPECT_EQ(order.WinRatioAt(2), 30);
    EXPECT_EQ(order.WinRatioAt(3), 51);
    EXPECT_EQ(order.SlotAt(3).mechanics, std::vector<std::string>{"Honey"});
    EXPECT_TRUE(order.LevelsToSave.empty());

    order.Put(1, catalog.Find(Environment::Development, "C"));
    EXPECT_EQ(order.WinRatioAt(1), 50);
    EXPECT_FALSE(catalog.Find(Environment::Development, "A")->balanceable);
    EXPECT_EQ(order.LevelsToSave, (std::set<std::string>{"A", "C"}));
    order.Remove(1);
    EXPECT_TRUE(order.IsEmpty(1));
    EXPECT_EQ(order.SlotAt(1).winRatio, 50);
    order.Remove(1);
    EXPECT_EQ(catalog.LevelMapping, (std::vector<std::string>{"Empty", "B", "Empty"}));
    EXPECT_EQ(order.SlotAt(2).mechanics, std::vector<std::string>{"Honey"});
}

TEST(LevelIcons, NameEachKindOnceWithItsMostLayers) {
    Match3::LevelView level;
    level.Layout = {{{0, 0}, {"Chain_1", "HoneyJar", "Box_2", "Rope_Top_2"}},
                    {{1, 0}, {"Chain_3", "Box_Red_1", "Honey_2", "Lock_3"}},
                    {{2, 0}, {"Chain_2", "Box_Blue_3", "Booster_1", "Wall_Left", "Red"}}};
    LevelIcons icons = IconsOf(level);
    EXPECT_EQ(icons.Blockers, (std::vector<std::string>{"Box_2", "Box_Color_3", "Chain_3", "HoneyJar",
                                                        "Honey_2", "Lock_3", "Rope_2"}));
    EXPECT_EQ(icons.Helpers, std::vector<std::string>{"Booster_1"});
    EXPECT_EQ(icons.Miscs, std::vector<std::string>{"Wall"});
}

TEST_F(OrganizerTest, SavesWithoutOverwritingOthers) {
    EnterOrganizer();
    auto save = [] {
        Tap("Save");
        Tap("Yes");
        Engine::RunFor(0.5);
    };
    Input::Press(MiddleOf(1), 0, MouseButton::Right);
    Frames(2);
    Input::Release(0, MouseButton::Right);
    Engine::RunFor(0.2);
    Shoot("organizer-menu");
    Tap("Remove");
    EXPECT_EQ(Mapping()[1], "Empty");
    organizer->Order.SetWinRatio(4, 60);

    Http::Serve(LevelServiceHost, [](const HttpRequest&) { return HttpResponse{503, {}, ""}; });
    save();
    EXPECT_NE(Message().find("Nothing was saved"), std::string::npos) << Message();
    Tap("Close");
    Http::Serve(LevelServiceHost, service->Requests());

    // Somebody else works on a level whose win ratio has changed here.
    RecordFolder levels(folder / "levels");
    levels.Write("Level_5", Replace(*levels.Read("Level_5"), "\"RandomSeed\": ", "\"RandomSeed\": 7"));
    std::string theirs = *levels.Read("Level_5");
    save();
    EXPECT_EQ(Message(), "");
    EXPECT_FALSE(organizer->Order.Changed);
    EXPECT_EQ(LevelFolder(folder / "levels").Order()[1], "Empty");
    EXPECT_EQ(FromJson<Match3::LevelView>(Json::ParseOrThrow(*levels.Read("Level_5"))).RandomSeed,
              FromJson<Match3::LevelView>(Json::ParseOrThrow(theirs)).RandomSeed);

    organizer->Order.Swap(0, 3);
    LevelFolder(folder / "levels").SetOrder({"Level_1", "Level_2"}); // the other one
    save();
    EXPECT_EQ(LevelFolder(folder / "levels").Order().size(), 2u);
    EXPECT_EQ(Mapping()[0], "Level_4") << "the work is kept";
    Tap("Yes"); // loads it again
    Engine::RunFor(0.5);
    EXPECT_EQ(Mapping().size(), 2u);
}

TEST_F(OrganizerTest, WhatIsNotSavedYetWaitsForTheNextVisit) {
    EnterOrganizer();
    organizer->Order.SetWinRatio(4, 60);
    Tap("Editor");
    Tap("Yes"); // all the same
    Tap("Organizer");
    Tap("Save");
    Tap("Yes");
    Engine::RunFor(0.5);
    EXPECT_FALSE(organizer->Order.Changed);
    organizer->Order.SetWinRatio(5, 70);
    Editor::Instance->LoadLevels();
    Engine::RunFor(0.5);
    EXPECT_EQ(organizer->Order.WinRatioAt(4), 60);
    EXPECT_FALSE(organizer->Order.Changed) << "it is as the service has it";
    EXPECT_TRUE(organizer->Order.LevelsToSave.empty());
}

TEST_F(OrganizerTest, SetsHowHardAPlaceIs) {
    EnterOrganizer();
    Tap("View Difficulty");
    SceneObject& card = organizer->Shown().CardOf(3)->Object();
    auto* input = card.GetInChildren<TextField>();
    auto* slider = card.GetInChildren<Slider>();
    struct Case {
        const char* typed;
        int lost;
    };
    for (const Case& c : {Case{"30", 30}, {"37.9", 37}, {"250", 100}, {"abc", 0}}) {
        input->Set("");
        Write(*input, c.typed);
        EXPECT_EQ(int(slider->Value()), c.lost) << c.typed;
        EXPECT_EQ(organizer->Order.WinRatioAt(3), 100 - c.lost) << c.typed;
    }
    EXPECT_EQ(organizer->Order.LevelsToSave, std::set<std::string>{"Level_4"});
    // Dropped nowhere, it goes back.
    std::vector<std::string> before = Mapping();
    Input::Press(Camera::Main()->WorldToScreen(card.Rect()->WorldCorners()[0] + Vec3(0.1f, 0.1f)));
    Engine::Frame();
    Input::MoveTo({640, 700});
    Frames(2);
    Input::Release();
    Frames(2);
    EXPECT_EQ(Mapping(), before);
    EXPECT_TRUE(organizer->Shown().CardOf(3));
}
