/*
 * Drives buttons, toggles, sliders, text fields, drop-downs and scrolling lists with simulated
 * input, then checks what they report and where their parts stand. A test builds its controls
 * under Root, sends presses, moves, keys or wheel turns, lets frames pass and reads the result.
 * Handlers connected with Listen write into one shared list, told; Told hands it over and empties
 * it, so a call to it also begins a new stretch to be checked. Frames counts in frames and
 * Engine::RunFor in seconds, and the checks of squeezing, blinking and gliding depend on those
 * lengths. Many tests carry the same controls from step to step, so a step taken out can change
 * later results.
 */
#include "tests/platform/interface/InterfaceTest.h"

#include "base/Text.h"

namespace ORVO {

class ControlsTest : public InterfaceTest {
protected:
    // Writes "name value" for each call of a handler.
    template<class Value> void Listen(Signal<Value>& signal, std::string name) {
        // The handler has its own copy of name but reaches told through this, so the signal must
        // not fire once the fixture is gone. A bool is written as True or False, and an empty
        // string leaves just the name and a blank, as in "ended ".
        signal.Add(Sheet, [this, name](Value value) { told.push_back(name + " " + ToText(value)); });
    }
    // The exchange leaves an empty list behind, so the same event is not reported twice. An empty
    // answer therefore means that nothing was told since the last call, and some tests call this
    // merely to throw away what they don't check.
    std::string Told() { return Join(std::exchange(told, {}), ", "); }
    void Tap(Component& component) {
        // The tap itself has to succeed even on a locked button, which is how a test tells "was
        // tapped and did nothing" from "was not reached". The object's name is added to the
        // message because many tests share this helper.
        EXPECT_TRUE(Input::Tap(component.Object())) << component.Object().Name;
        Frames(2);
    }
    std::vector<std::string> told;
};

TEST_F(ControlsTest, ButtonsSqueezeAndAreStoppedByGroups) {
    SceneObject& group = AddRect(Root, "Group", {0, 0}, {500, 500}).Object();
    Button& button = AddImage(group, "Button", {0, 0}, {200, 100}).Object().Add<Button>();
    // A size other than 1 shows that the squeeze is relative to the button's own scale: 2 * 0.92 =
    // 1.84 while it is held, and 2 again afterwards.
    button.Object().SetLocalScale(2);
    int clicks = 0;
    button.Clicked.Add(Sheet, [&] { ++clicks; });
    Input::Press(Screen(0, 0));
    Engine::RunFor(0.2);
    EXPECT_NEAR(button.Object().LocalScale().X, 1.84f, 1e-3);
    // The click belongs to the release: holding the button down for 0.2 seconds has not counted
    // yet.
    EXPECT_EQ(clicks, 0);
    Input::Release();
    Engine::RunFor(0.3);
    EXPECT_NEAR(button.Object().LocalScale().X, 2, 1e-3);
    EXPECT_EQ(clicks, 1);
    // Code gives the resting button a new size before its group goes off and on. Restoring the 2
    // remembered from the last press would overwrite this 3.
    button.Object().SetLocalScale(3);
    group.SetActive(false);
    group.SetActive(true);
    EXPECT_EQ(button.Object().LocalScale().X, 3) << "what nobody presses keeps its size";
    button.Object().SetLocalScale(2);

    Input::Press(Screen(0, 0), 0, MouseButton::Right);
    Engine::RunFor(0.2);
    EXPECT_EQ(button.Object().LocalScale().X, 2) << "the right button does nothing to it";
    Input::Release(0, MouseButton::Right);
    Frames(2);

    // Six frames a round are too few for the button to return to 2, so the next press finds it
    // still small. If it took that size as its resting size, it would shrink a little more with
    // each tap and not end at 2.
    for (int tap = 0; tap < 3; ++tap) { // faster than it comes back
        Input::Press(Screen(0, 0));
        Frames(4);
        Input::Release();
        Frames(2);
    }
    Engine::RunFor(0.3);
    EXPECT_NEAR(button.Object().LocalScale().X, 2, 1e-3);
    // One click from before and three from the loop make 4. The counter is put to 1 rather than 0,
    // and the last line of the test expects this 1 again, so none of the presses from here on may
    // click.
    EXPECT_EQ(std::exchange(clicks, 1), 4);

    Input::Press(Screen(0, 0));
    Engine::RunFor(0.05);
    group.SetActive(false);
    group.SetActive(true);
    // The comparison is exact and no frame has passed: switching off has to restore the size at
    // once and not by the usual movement.
    EXPECT_EQ(button.Object().LocalScale().X, 2) << "switched off while it was pressed";
    // The pointer leaves the button before the release, since the group reaches only to 250 on
    // this side. Letting go out here must not count as a click.
    Input::MoveTo(Screen(500, 0));
    Input::Release();
    Frames();

    group.Add<CanvasGroup>().Interactable = false;
    EXPECT_FALSE(button.CanBeClicked());
    Tap(button);
    // A CanvasGroup that is switched off no longer locks what lies below it, although its
    // Interactable is still false.
    group.Get<CanvasGroup>()->SetEnabled(false);
    EXPECT_TRUE(button.CanBeClicked());
    button.SetEnabled(false);
    EXPECT_FALSE(button.CanBeClicked());
    button.SetEnabled(true);
    // The group's own lock is lifted first, so that what follows is due to the button's
    // Interactable alone.
    group.Get<CanvasGroup>()->Interactable = true;
    button.Interactable = false;
    Input::Press(Screen(0, 0));
    Engine::RunFor(0.2);
    EXPECT_EQ(button.Object().LocalScale().X, 2) << "it doesn't look as if it did something";
    Input::Release();
    Frames(2);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, WhatIsLockedStaysAsItIs) {
    SceneObject& group = AddRect(Root, "Group", {0, 0}, {800, 800}).Object();
    CanvasGroup& all = group.Add<CanvasGroup>();
    Toggle& toggle = AddImage(group, "Toggle", {0, 300}, {100, 100}).Object().Add<Toggle>();
    Slider& slider = AddImage(group, "Slider", {0, 150}, {400, 40}).Object().Add<Slider>();
    DropDown& choice = AddImage(group, "Choice", {0, 0}, {300, 50}).Object().Add<DropDown>();
    choice.List = choice.Rows = AddImage(group, "List", {300, 0}, {100, 100}).Object();
    choice.List->SetActive(false);
    TextField& field = AddImage(group, "Field", {0, -150}, {300, 80}).Object().Add<TextField>();
    // Presses the middle of the four controls in turn and returns the names of those that reacted.
    // The middle matters for the slider, since a press there gives a value above 0.
    auto touch = [&](MouseButton button = MouseButton::Left) {
        std::string changed;
        for (const Component* each : std::initializer_list<Component*>{&toggle, &slider, &choice, &field}) {
            Input::Press(Eye.WorldToScreen(each->Object().Position()), 0, button);
            Input::Release(0, button);
            Frames(2);
            if (toggle.IsOn() || slider.Value() > 0 || choice.List->IsActive() || field.HasFocus())
                changed += each->Object().Name + " ";
            // Everything is put back after each press. Otherwise a toggle that stayed on would
            // make the condition true for the controls after it and add their names too.
            toggle.Set(false);
            slider.Set(0);
            choice.List->SetActive(false);
            field.Unfocus();
        }
        return changed;
    };
    EXPECT_EQ(touch(), "Toggle Slider Choice Field ");
    EXPECT_EQ(touch(MouseButton::Right), "");
    // Now the three others are locked by the group alone, while the field is also locked by
    // itself. It stays so for the last round, where the group is open and each control has its own
    // lock.
    all.Interactable = false;
    field.Interactable = false;
    EXPECT_EQ(touch(), "");
    all.Interactable = true;
    toggle.Interactable = slider.Interactable = choice.Interactable = false;
    EXPECT_EQ(touch(), "");
}

TEST_F(ControlsTest, OfAGroupOneToggleIsOn) {
    ToggleGroup& group = Root.Add<ToggleGroup>();
    std::vector<Toggle*> toggles;
    for (int i = 0; i < 3; ++i) {
        toggles.push_back(&AddImage(Root, ToText(i), {float(i) * 200, 0}, {100, 100}).Object().Add<Toggle>());
        toggles[i]->Mark = toggles[i]->Object().AddChild("Mark");
        // Joined before anything is on, so the group has nothing to settle yet; the later test
        // about joining covers toggles that are already on.
        toggles[i]->Join(group);
        Listen(toggles[i]->Changed, ToText(i));
    }
    // Set changes the state without calling Changed. The tap that follows does tell, both for the
    // toggle it switches on and for this one, which goes off because of it.
    toggles[0]->Set(true);
    EXPECT_EQ(Told(), "") << "code is silent";
    Tap(*toggles[1]);
    EXPECT_EQ(Told(), "0 False, 1 True") << "first the others go off";
    EXPECT_EQ(group.On(), toggles[1]);
    EXPECT_FALSE(toggles[0]->Mark->IsActive());
    EXPECT_TRUE(toggles[1]->Mark->IsActive());
    Tap(*toggles[1]);
    EXPECT_EQ(Told(), "") << "one stays on";
    toggles[2]->Set(true);
    // The group must not hold on to a toggle that is gone. From here on toggles[2] points to a
    // destroyed object and must not be used.
    toggles[2]->Object().Destroy();
    EXPECT_EQ(group.On(), nullptr);
}

TEST_F(ControlsTest, SlidersClampAndTellOnlyChanges) {
    Slider& slider = AddImage(Root, "Slider", {0, 0}, {400, 40}).Object().Add<Slider>();
    // The handle is 40 wide on a bar of 400, so its middle can travel from -180 to 180. The values
    // and the last position expected below rest on these 360 units.
    slider.Handle = slider.Object().AddChild<UiRect>("Handle").Centre({0, 0}, {40, 40});
    slider.Least = 0;
    slider.Most = 100;
    slider.WholeNumbers = true;
    Listen(slider.Changed, "value");
    // Rounded to the nearest whole number, not cut off: 37.9 becomes 38. The following
    // SetAndNotify(38) is then no change and stays silent.
    slider.Set(37.9f);
    EXPECT_EQ(slider.Value(), 38);
    slider.SetAndNotify(38);
    EXPECT_EQ(Told(), "");
    // 120 is clamped to Most before it is told, so the handler hears 100 and not what was asked
    // for.
    slider.SetAndNotify(120);
    EXPECT_EQ(Told(), "value 100");
    Input::Press(Screen(0, 0));
    Input::MoveTo(Screen(90, 60));
    // The press at 0 gives 50, and 90 gives (90 + 180) / 360 = 75 of 100. At -900 the value is
    // clamped to 0 and the handle stops at -180. The moves lie 60 above the middle of a bar 40
    // high, so a drag once begun goes on outside it, and all three steps are told although just
    // one frame passes.
    Input::MoveTo(Screen(-900, 60));
    Frames();
    EXPECT_EQ(Told(), "value 50, value 75, value 0");
    EXPECT_AT(slider.Handle->Object().LocalPosition(), -180, 0);
}

// One row of the table below: what the field accepts, what is done to it and the text it must hold
// afterwards. A most of 0 sets no limit. The action is a plain function pointer, so its lambda can
// capture nothing and has to reach the field through TextField::Focused().
struct Typing {
    const char* name;
    TextField::Kind kind;
    int most;
    void (*does)();
    const char* text;
};

static void ComeBackTo(const char* text) {
    // Needs a focused field. The reference is taken first because Focused() no longer leads to it
    // after Unfocus. Coming back is what counts: on Focus the field decides whether its text is
    // marked, to be typed over, or the caret goes behind it.
    TextField& field = *TextField::Focused();
    field.Set(text);
    field.Unfocus();
    field.Focus();
}

TEST_F(ControlsTest, TextFieldsTakeWhatIsTyped) {
    using Kind = TextField::Kind;
    for (const Typing& c : {
             // "Zoë ü" is five characters but seven bytes in UTF-8, so a limit counted in bytes
             // would cut it earlier.
             Typing{"characters, not bytes", Kind::Plain, 5, [] { Input::Type("Zoë ü¡!"); }, "Zoë ü"},
             Typing{"letters, not characters", Kind::Plain, 3,
                    [] {
                        Input::Type("Zo\xed\xa0\xbd");
                        Input::PressKey(Key::Backspace);
                        Input::Type("e\u0308");
                        // The accent joins the last letter and adds none, while the flag would be
                        // a fourth and is dropped. Two steps to the left then lead to between Z
                        // and o, Delete takes the o, and the family of several code points goes in
                        // as the one letter that is free again.
                        Input::Type("\u0301🇫🇷"); // the accent still fits
                        Input::PressKey(Key::Left);
                        Input::PressKey(Key::Left);
                        Input::PressKey(Key::Delete);
                        Input::Type("👩‍👧");
                    },
                    "Z👩‍👧e\u0308\u0301"},
             Typing{"whole letters to the right, too", Kind::Plain, 0,
                    [] {
                        // Delete removes the whole flag, Right steps over e and its accent
                        // together, and Shift with Right marks the whole family, which "+"
                        // replaces. Stopping inside one of them would leave parts of it in the
                        // text.
                        Input::Type("🇫🇷e\u0308👩‍👧!");
                        Input::PressKey(Key::Home);
                        Input::PressKey(Key::Delete);
                        Input::PressKey(Key::Right);
                        Input::Type("-");
                        Input::PressKey(Key::Right, {Key::Shift});
                        Input::Type("+");
                    },
                    "e\u0308-+!"},
             Typing{"1.5 for a whole number, too, or it would become 15", Kind::WholeNumber, 0,
                    [] { Input::Type("1.5"); }, "1.5"},
             Typing{"no more than fits, whoever writes it", Kind::Plain, 4,
                    [] { TextField::Focused()->Set("Margo"); }, "Marg"},
             Typing{"what should be a number is typed anew", Kind::WholeNumber, 0,
                    [] {
                        // "4o" is no number, yet it is marked because of the field's kind. In the
                        // next case it is the other way round: the field is plain, and the text
                        // looks like a number.
                        ComeBackTo("4o");
                        Input::Type("7");
                    },
                    "7"},
             Typing{"numbers are typed anew", Kind::Plain, 0,
                    [] {
                        ComeBackTo("12.5");
                        Input::Type("7");
                    },
                    "7"},
             Typing{"so is what can't be read", Kind::Masked, 0,
                    [] {
                        ComeBackTo("secret");
                        Input::Type("another");
                    },
                    "another"},
             Typing{"behind what somebody else has written meanwhile", Kind::Plain, 0,
                    [] {
                        ComeBackTo("Margo");
                        // Set on a field that has the focus moves the caret to the end of the new
                        // text. The old place behind "Margo" would lie beyond the two letters of
                        // "Al".
                        TextField::Focused()->Set("Al");
                        Input::Type("i");
                    },
                    "Ali"},
             Typing{"words are typed on", Kind::Plain, 0,
                    [] {
                        ComeBackTo("Margo");
                        Input::Type("t");
                    },
                    "Margot"},
             Typing{"no line breaks, but two words stay two", Kind::Plain, 0,
                    [] { Input::Type("\na\r\nb\t"); }, "a b"},
             Typing{"keys", Kind::Plain, 0,
                    [] {
                        // Left and Backspace turn "caret" into "cart" with the caret before the t;
                        // Home and Delete leave "art", and K goes in front.
                        Input::Type("caret");
                        for (Key key : {Key::Left, Key::Backspace, Key::Home, Key::Delete})
                            Input::PressKey(key);
                        Input::Type("K");
                    },
                    "Kart"},
             Typing{"an arrow leads to the end of what is marked", Kind::Plain, 0,
                    [] {
                        Input::Type("caret");
                        // The whole word is marked from its end backwards, with the caret at the
                        // front. Right has to go to the end of the marked part and not one letter
                        // on from the caret; the second half does the same with Left.
                        Input::PressKey(Key::Home, {Key::Shift});
                        Input::PressKey(Key::Right);
                        Input::Type("s");
                        Input::PressKey(Key::Home);
                        Input::PressKey(Key::End, {Key::Shift});
                        Input::PressKey(Key::Left);
                        Input::Type("2 ");
                    },
                    "2 carets"},
             Typing{"with shift an arrow marks on to both sides", Kind::Plain, 0,
                    [] {
                        Input::Type("abcdef");
                        // From the front "ab" is marked and becomes 1, from the end "ef" becomes
                        // 2, and "cd" stays between them.
                        for (auto [side, letter] : {std::pair{Key::Right, "1"}, {Key::Left, "2"}}) {
                            Input::PressKey(side == Key::Right ? Key::Home : Key::End);
                            for (int i = 0; i < 2; ++i)
                                Input::PressKey(side, {Key::Shift});
                            Input::Type(letter);
                        }
                    },
                    "1cd2"},
             Typing{"what is marked goes, and nothing else", Kind::Plain, 0,
                    [] {
                        // Both rounds mark the "tw" with one letter behind it. The first leaves
                        // "oneo" with the caret before the last o, so the second types into the
                        // middle: "oneonetwoo", and without "tw" that is "oneoneoo".
                        for (Key key : {Key::Delete, Key::Backspace}) {
                            Input::Type("onetwo");
                            Input::PressKey(Key::Left);
                            for (int i = 0; i < 2; ++i)
                                Input::PressKey(Key::Left, {Key::Shift});
                            Input::PressKey(key);
                        }
                    },
                    "oneoneoo"},
             Typing{"cut and paste", Kind::Plain, 0,
                    [] {
                        Input::Type("onetwo");
                        for (int i = 0; i < 3; ++i)
                            Input::PressKey(Key::Left, {Key::Shift});
                        // Cutting takes "two" out and leaves it on the clipboard, from where it
                        // can be pasted more than once.
                        Input::PressKey(Key::X, {Key::Control});
                        Input::PressKey(Key::Home);
                        Input::PressKey(Key::V, {Key::Control});
                        Input::PressKey(Key::V, {Key::Control});
                    },
                    "twotwoone"},
             Typing{"a copy leaves it there", Kind::Plain, 0,
                    [] {
                        Input::Type("one");
                        Input::PressKey(Key::Left);
                        Input::PressKey(Key::A, {Key::Control});
                        Input::PressKey(Key::C, {Key::Control});
                        Input::PressKey(Key::End);
                        Input::PressKey(Key::V, {Key::Control});
                    },
                    "oneone"},
             Typing{"letters alone are no commands", Kind::Plain, 0,
                    [] {
                        // A key and the letter it writes are sent separately here. A, V and X
                        // without Control must neither mark, paste nor cut: x merely replaces the
                        // marked v, and the clipboard still holds the "+" that is pasted at the
                        // end.
                        Input::Copy("+");
                        for (auto [key, letter] : {std::pair{Key::M, "m"}, {Key::A, "a"}, {Key::V, "v"}}) {
                            Input::PressKey(key);
                            Input::Type(letter);
                        }
                        Input::PressKey(Key::Left, {Key::Shift});
                        Input::PressKey(Key::X);
                        Input::Type("x");
                        Input::PressKey(Key::V, {Key::Control});
                    },
                    "max+"},
             Typing{"a masked text isn't copied", Kind::Masked, 0,
                    [] {
                        // The clipboard is filled beforehand, so the paste shows what the copy
                        // did: a copied text would give "secretsecret", and the x shows that the
                        // clipboard was left as it was.
                        Input::Copy("x");
                        Input::Type("secret");
                        Input::PressKey(Key::A, {Key::Control});
                        Input::PressKey(Key::C, {Key::Control});
                        Input::PressKey(Key::End);
                        Input::PressKey(Key::V, {Key::Control});
                    },
                    "secretx"},
         }) {
        TextField& field = AddImage(Root, c.name, {0, 0}, {400, 80}).Object().Add<TextField>();
        field.Shown = field.Object().AddChild<UiRect>("Text").Stretch().Object().Add<Label>();
        // Kind and limit are set before the field gets the focus and the action begins, as both
        // decide what happens to the typed text.
        field.Accepts = c.kind;
        field.MostCharacters = c.most;
        field.Focus();
        c.does();
        Frames(60);
        EXPECT_EQ(field.Text(), c.text) << c.name;
        // The label of a masked field shows one dot for each letter. The seven dots are written
        // out, so a new masked case has to end with seven letters, as "another" and "secretx" do.
        EXPECT_EQ(field.Shown->Text(), c.kind == Kind::Masked ? "•••••••" : c.text) << c.name;
    }
}

TEST_F(ControlsTest, TextFieldsHaveTheFocusAndLoseIt) {
    TextField& field = AddImage(Root, "Field", {0, 0}, {400, 80}).Object().Add<TextField>();
    field.Shown = field.Object().AddChild<UiRect>("Text").Stretch().Object().Add<Label>();
    field.Shown->Align.X = 0;
    field.Hint = field.Object().AddChild<UiRect>("Hint").Stretch().Object().Add<Label>();
    Listen(field.Changed, "changed");
    Listen(field.EndedEditing, "ended");
    // A name of at most four characters, cut by its own handler.
    field.Changed.Add(Sheet, [&](const std::string& text) { field.SetAndNotify(CutTo(text, 4)); });

    Tap(field);
    EXPECT_TRUE(field.HasFocus());
    Input::Type("Margo");
    Frames();
    EXPECT_EQ(field.Text(), "Marg");
    EXPECT_EQ(Told(), "changed Margo");
    field.SetAndNotify("Marg");
    EXPECT_EQ(Told(), "") << "it is the same";
    EXPECT_FALSE(field.Hint->Object().IsActive());

    Input::Tap(Screen(-165, 0)); // between the first two letters
    Frames(2);
    // "M_arg" would be five letters, so the handler cuts it and the last one is lost.
    Input::Type("_");
    Frames();
    EXPECT_EQ(field.Text(), "M_ar");
    Told();
    Input::Tap(Screen(600, 0));
    Frames(2);
    EXPECT_FALSE(field.HasFocus());
    EXPECT_EQ(Told(), "ended M_ar");
    // Given while the field has no focus; the tap then focuses it and marks the number. The later
    // tap near the left edge finds the field already focused and sets the caret before the 1
    // instead, which gives "312" and not "3".
    field.Set("12");
    Tap(field); // all of a number is marked
    const SceneObject& marked = *field.Object().FindChild("Selection");
    EXPECT_TRUE(marked.IsActive());
    field.Unfocus();
    Frames();
    EXPECT_FALSE(marked.IsActive());
    Tap(field);
    Input::Tap(Screen(-198, 0));
    Frames(2);
    Input::Type("3");
    Frames();
    EXPECT_EQ(field.Text(), "312") << "a second tap says where";
    // Losing the focus tells of the end again, and the Told after it clears this away, so that the
    // last check hears only the Enter.
    field.Unfocus();
    Told();
    field.Set("");
    EXPECT_TRUE(field.Hint->Object().IsActive());
    field.Focus();
    // Enter gives up the focus and tells of the end even though the text is empty and nothing was
    // typed.
    Input::PressKey(Key::Enter);
    Frames();
    EXPECT_EQ(Told(), "ended ");
    EXPECT_EQ(TextField::Focused(), nullptr);
}

TEST_F(ControlsTest, TabLeadsFromFieldToFieldAndShiftBack) {
    std::vector<TextField*> fields;
    for (int i = 0; i < 3; ++i) {
        fields.push_back(
            &AddImage(Root, ToText(i), {float(i) * 300, 0}, {200, 80}).Object().Add<TextField>());
        fields[i]->Shown = fields[i]->Object().AddChild<UiRect>("Text").Stretch().Object().Add<Label>();
    }
    // This field and the next two must be passed over by Tab: one is locked, one inactive, and one
    // lies under the Dialog, which is added later at the same place and is larger.
    TextField& locked = AddImage(Root, "locked", {0, 300}, {200, 80}).Object().Add<TextField>();
    locked.Interactable = false;
    AddImage(Root, "hidden", {0, 400}, {200, 80}).Object().Add<TextField>().Object().SetActive(false);
    AddImage(Root, "covered", {0, -300}, {200, 80}).Object().Add<TextField>();
    AddImage(Root, "Dialog", {0, -300}, {600, 300});
    fields[0]->Focus();
    // The steps go from 0 on to 1, back to 0, and back once more, which leads round to 2, the last
    // field that can be used. The list of keys serves only to tell whether Shift is held.
    for (auto [with, next] :
         {std::pair<std::vector<Key>, int>{{}, 1}, {{Key::Shift}, 0}, {{Key::Shift}, 2}}) {
        with.empty() ? Input::PressKey(Key::Tab) : Input::PressKey(Key::Tab, {Key::Shift});
        Frames(3);
        EXPECT_EQ(TextField::Focused(), fields[next]);
    }
    // The last step of the loop left the focus on fields[2], so moving it to fields[1] by code has
    // to end the editing there.
    Listen(fields[2]->EndedEditing, "ended");
    fields[1]->Focus();
    EXPECT_EQ(Told(), "ended ") << "also when code leads elsewhere";
}

TEST_F(ControlsTest, TheCaretStandsWhereTheNextLetterComes) {
    TextField& field = AddImage(Root, "Field", {0, 0}, {600, 80}).Object().Add<TextField>();
    field.Shown = field.Object().AddChild<UiRect>("Text").Stretch().Object().Add<Label>();
    field.Shown->Align = {0.5f, 0.5f};
    field.Shown->Tint = Color::Hex(0x6B4226);
    auto caret = [&] {
        Engine::RunFor(1); // it blinks
        const SceneObject* line = nullptr;
        // The caret is recognised by its width of 3. If there is none, the 1000 lies far outside
        // the text and makes the comparison fail.
        for (const Image* image : field.Object().GetAllInChildren<Image>())
            if (image->Object().Rect()->Size().X == 3)
                line = &image->Object();
        return line ? field.Object().WorldToLocal(line->Position()).X : 1000;
    };
    // The text is centred, so its ends lie half its width from the middle. Hebrew runs from right
    // to left: its end is on the left and its beginning on the right, hence the side of -1.
    for (auto [text, side] : {std::pair{"abc", 1.f}, {"שלום", -1.f}}) {
        field.Set(text);
        field.Focus();
        const float width = field.Shown->TextSize().X / 2;
        Input::PressKey(Key::End);
        EXPECT_NEAR(caret(), side * width, 6) << text;
        Input::PressKey(Key::Home);
        EXPECT_NEAR(caret(), -side * width, 6) << text;
        // caret() has already let one second pass, so this looks 1.6 seconds after Home. Another
        // rhythm of blinking would need another time here.
        Engine::RunFor(0.6);
        const SceneObject& line = *field.Object().FindBelow("Caret");
        EXPECT_FALSE(line.IsActive()) << "it blinks";
        EXPECT_EQ(line.Get<Image>()->Tint, field.Shown->Tint);
        Input::PressKey(Key::Right);
        Frames(3);
        EXPECT_TRUE(line.IsActive()) << "where it has gone it can be seen at once";
        field.Unfocus();
    }
}

TEST_F(ControlsTest, ALongTextKeepsItsCaretInSight) {
    TextField& field = AddImage(Root, "Field", {0, 0}, {400, 80}).Object().Add<TextField>();
    field.Shown = field.Object().AddChild<UiRect>("Text").Stretch().Object().Add<Label>();
    field.Shown->Align.X = 0;
    field.Shown->Wraps = false;
    auto caret = [&] {
        Frames(3);
        return Root.WorldToLocal(field.Object().FindBelow("Caret")->Position()).X;
    };
    // The label is stretched over the field, so this is 0 while the text is not shifted and
    // differs from it once the text has moved to keep the caret in sight.
    auto begin = [&] { return Root.WorldToLocal(field.Shown->Object().Position()).X; };
    field.Focus();
    Input::Type("A house with a garden and a pond");
    // The field reaches from -200 to 200. The text is longer than that, so it moves until the
    // caret stands just inside the right edge.
    EXPECT_NEAR(caret(), 195, 6);
    const float shifted = begin();
    Input::PressKey(Key::Left);
    EXPECT_LT(caret(), 195);
    EXPECT_EQ(begin(), shifted) << "only as far as it has to";
    Input::PressKey(Key::Home);
    EXPECT_NEAR(caret(), -200, 6);
    Input::PressKey(Key::End);
    // 28 of the 32 letters go and "A ho" remains, which fits. The text has to slide back to its
    // unshifted place instead of staying where the long one had pushed it.
    for (int letter = 0; letter < 28; ++letter)
        Input::PressKey(Key::Backspace);
    EXPECT_LT(caret(), 0);
    EXPECT_NEAR(begin(), 0, 0.1f) << "what fits stands at the left";
    field.Unfocus();
}

TEST_F(ControlsTest, ListsScrollByHandWheelAndCode) {
    ScrollView& view = AddImage(Root, "View", {0, 0}, {300, 400}).Object().Add<ScrollView>();
    // 1400 of content in a view of 400 leave 1000 to scroll. Position 1 is the top and 0 the
    // bottom, so the content stands at (1 - position) * 1000, which is 500 for 0.5.
    view.Content = view.Object().AddChild<UiRect>("Content").Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, {300, 1400});
    std::vector<float> moves;
    view.Moved.Add(Sheet, [&](Vec2 position) { moves.push_back(position.Y); });
    Frames();
    EXPECT_EQ(view.Position(), (Vec2{0, 1})) << "it begins at the top";
    // Both calls come before the next frame. Moved waits for that frame and tells just the place
    // that was reached, so 0.25 is not reported.
    view.SetPosition({0, 0.25f});
    view.SetPosition({0, 0.5f});
    EXPECT_TRUE(moves.empty());
    Frames(3);
    EXPECT_EQ(moves, std::vector{0.5f}) << "once a frame, when it has really moved";
    EXPECT_AT(view.Content->AnchoredPosition(), 0, 500);

    Input::MoveTo(Screen(0, 0));
    // One notch of the wheel is worth 120 units: 500 becomes 620. The 100 notches the other way
    // are stopped at the top.
    Input::Wheel(-1);
    Frames();
    EXPECT_AT(view.Content->AnchoredPosition(), 0, 620);
    Input::Wheel(100);
    Frames();
    EXPECT_EQ(view.Position().Y, 1);

    // By hand: it follows, glides on, and comes back from beyond its end.
    Input::Press(Screen(0, -100));
    for (float y = -90; y <= 60; y += 10) {
        Input::MoveTo(Screen(0, y));
        Frames();
    }
    // The hand has gone from -100 to 60, so the content should have moved by about 160, and the
    // glide after the release must add more than 30 to that.
    float let = view.Content->AnchoredPosition().Y;
    EXPECT_NEAR(let, 160, 15);
    Input::Release();
    Engine::RunFor(2);
    EXPECT_GT(view.Content->AnchoredPosition().Y, let + 30);
    for (bool byWheel : {true, false}) { // a flick, and somebody who wants it elsewhere
        Input::Press(Screen(0, -100));
        for (float y = -60; y <= 60; y += 40) {
            Input::MoveTo(Screen(0, y));
            Frames();
        }
        Input::Release();
        Frames(2);
        // While the list still glides, the wheel sends it to the top or code puts it at 400. Half
        // a second later it must still be there, so either of them has to end the glide.
        byWheel ? Input::Wheel(100) : view.Content->SetAnchoredPosition({0, 400});
        Engine::RunFor(0.5);
        EXPECT_AT(view.Content->AnchoredPosition(), 0, byWheel ? 0 : 400);
    }
    view.Content->SetAnchoredPosition({0, 0});
    Input::Press(Screen(0, -150));
    for (float y = -120; y <= 0; y += 30) {
        Input::MoveTo(Screen(0, y));
        Frames();
    }
    // The hand has moved 150 units in five frames. One frame without news of it must not count as
    // standing still, or the glide would be lost and the 200 below not reached.
    Frames(); // the hand tells nothing new in each of them
    Input::Release();
    Engine::RunFor(1);
    EXPECT_GT(view.Content->AnchoredPosition().Y, 200) << "a flick goes on";
    view.Content->SetAnchoredPosition({0, 0});
    Input::Press(Screen(0, -150));
    for (float y = -120; y <= 0; y += 30) {
        Input::MoveTo(Screen(0, y));
        Frames();
    }
    Input::Release();
    Frames(3);
    view.Object().SetActive(false);
    view.Object().SetActive(true);
    // Taken right after the list is shown again, since the glide may have moved it before; what
    // counts is that it doesn't go on from here.
    const float reopened = view.Content->AnchoredPosition().Y;
    Engine::RunFor(0.3);
    EXPECT_EQ(view.Content->AnchoredPosition().Y, reopened) << "but not when it is opened again";
    view.SetEnabled(false);
    view.Content->SetAnchoredPosition({0, 0});
    Input::Wheel(-1);
    Frames(2);
    EXPECT_AT(view.Content->AnchoredPosition(), 0, 0);
    view.SetEnabled(true);
    Input::Press(Screen(0, 0));
    // At the top a pull downwards leads beyond the end: the content follows below 0 and returns to
    // 0 after the release.
    Input::MoveTo(Screen(0, -100));
    Frames();
    EXPECT_LT(view.Content->AnchoredPosition().Y, -40);
    Input::Release();
    Engine::RunFor(2);
    EXPECT_AT(view.Content->AnchoredPosition(), 0, 0);

    // A list that fits doesn't move.
    view.Content->SetHeight(200);
    view.Horizontal = true;
    Input::Press(Screen(0, 0));
    Input::MoveTo(Screen(-100, -100));
    Frames();
    EXPECT_AT(view.Content->AnchoredPosition(), 0, 0);
    EXPECT_EQ(view.Position(), (Vec2{0, 1}));
}

TEST_F(ControlsTest, DropDownsOpenAndClose) {
    Template row("Row", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {300, 50});
        root.Add<Image>();
        root.Add<Button>();
        root.Add<Label>();
    });
    DropDown& choice = AddImage(Root, "Choice", {0, 200}, {300, 50}).Object().Add<DropDown>();
    choice.Shown = choice.Object().Add<Label>();
    choice.Row = &row;
    // The list hangs right below the control: its middle is at 200 - 175 = 25, so its upper edge
    // at 175 meets the lower edge of the control.
    choice.List = AddImage(choice.Object(), "List", {0, -175}, {300, 300}).Object();
    choice.Rows = choice.List;
    choice.List->Add<LayoutGroup>();
    choice.List->SetActive(false);
    Listen(choice.Changed, "chose");
    choice.SetChoices({"Red", "Green", "Blue"});
    // Set shows "Green" without telling; the first thing told is the later tap on the third row,
    // which counts from 0 and so is "chose 2".
    choice.Set(1);
    EXPECT_EQ(choice.Shown->Text(), "Green");

    Tap(choice);
    // Moving the pointer away must not close the open list, only a press does.
    Input::MoveTo(Screen(800, 0));
    Frames(3);
    ASSERT_TRUE(choice.List->IsActive()) << "until somebody presses";
    Tap(*choice.List->Child(2).Get<Button>());
    EXPECT_EQ(Told(), "chose 2");
    EXPECT_EQ(choice.Choice(), "Blue");
    EXPECT_FALSE(choice.List->IsActive());
    Tap(choice);
    // Opened for the second time, the list holds three rows and not six: those of the first time
    // must not pile up.
    EXPECT_EQ(choice.List->ChildCount(), 3);
    Input::Tap(Screen(800, 0));
    Frames(2);
    EXPECT_FALSE(choice.List->IsActive()) << "a press elsewhere closes it";
    // What is kept is the index, not the text, so 2 now stands for "Blau".
    choice.SetChoices({"Rot", "Grün", "Blau"});
    EXPECT_EQ(choice.Shown->Text(), "Blau") << "in another language it is still the same";
    // A limit of 100 cuts the list off at 100. A limit of 400 doesn't stretch it, as the three
    // rows need just 162.
    for (auto [most, height] : {std::pair{100.0f, 100.0f}, {400.0f, 162.0f}}) {
        choice.MostHeight = most;
        Tap(choice);
        EXPECT_EQ(choice.List->Rect()->Size().Y, height) << "no higher than its rows";
        Tap(choice);
        EXPECT_FALSE(choice.List->IsActive()) << "a second tap closes it";
    }
    // Index 2 no longer exists in a list of one, so the choice falls back to the one entry. This
    // isn't a choice by the user and is not told.
    choice.SetChoices({"One"});
    EXPECT_EQ(choice.Choice(), "One");
    EXPECT_EQ(Told(), "");
}

TEST_F(ControlsTest, WhatIsChosenInAFieldIsWrittenOver) {
    std::vector<TextField*> fields;
    for (const char* text : {"Margo", "Zoë"}) {
        fields.push_back(
            &AddImage(Root, text, {0, fields.empty() ? 0.0f : 200.0f}, {400, 80}).Object().Add<TextField>());
        fields.back()->Shown =
            fields.back()->Object().AddChild<UiRect>("Text").Stretch().Object().Add<Label>();
        fields.back()->Shown->Align.X = 0;
        fields.back()->Set(text);
        Listen(fields.back()->EndedEditing, text);
    }
    fields[0]->Focus();
    Frames(2);
    Input::PressKey(Key::A, {Key::Control});
    Frames(3);
    const SceneObject& selection = *fields[0]->Object().FindBelow("Selection");
    EXPECT_TRUE(selection.IsActive());
    // Objects with a lower index are drawn first, so the marking has to come before the label or
    // it would cover the text.
    EXPECT_LT(selection.Index(), fields[0]->Shown->Object().Index()) << "it lies behind the letters";
    const auto corners = selection.Rect()->WorldCorners();
    EXPECT_NEAR(Root.WorldToLocal(corners[0]).X, -200, 4);
    EXPECT_NEAR(Root.WorldToLocal(corners[2]).X, -200 + fields[0]->Shown->TextSize().X, 4);
    Input::Tap(Screen(-165, 0)); // between the first two letters: nothing is marked any more
    Frames(3);
    EXPECT_FALSE(selection.IsActive());
    Input::Type("-");
    // This handler changes the next field in the middle of the step that leads there. The new text
    // is longer than "Zoë", and all of it must be marked, or "Ida" would leave some of it behind.
    fields[0]->EndedEditing.Add(Sheet, [&](const std::string&) { fields[1]->Set("Zoë, her sister"); });
    Input::PressKey(Key::Tab);
    Frames(3);
    Input::Type("Ida"); // all of the next one is marked
    Frames(3);
    EXPECT_EQ(fields[0]->Text(), "M-argo");
    EXPECT_EQ(fields[1]->Text(), "Ida");
    // The first word is the name given to Listen, the second the text. The next field has the
    // focus but hasn't ended, so it has told nothing.
    EXPECT_EQ(Told(), "Margo M-argo") << "whoever keeps it hears that it is finished";
    EXPECT_FALSE(fields[0]->Object().FindBelow("Caret")->IsActive());
    const SceneObject& caret = *fields[1]->Object().FindBelow("Caret");
    EXPECT_TRUE(caret.IsActive());
    EXPECT_TRUE(Engine::RunUntil([&] { return !caret.IsActive(); }, 1)) << "it blinks";
    Input::Type("!");
    Frames(2);
    EXPECT_TRUE(caret.IsActive()) << "but is there whenever something is typed";
    Input::PressKey(Key::Backspace);
    Frames(2);

    // The first field has no focus at this moment, and one press both gives it and begins the
    // marking. From "M-argo" the pull marks all behind the M, ending beyond the last letter, and
    // "ia" makes it "Mia".
    Input::Press(Screen(-165, 0));
    Input::MoveTo(Screen(-100, 0));
    Input::MoveTo(Screen(190, 0)); // pulled over all but the first
    Input::Release();
    Frames(6);
    Input::Type("ia");
    Frames();
    EXPECT_EQ(fields[0]->Text(), "Mia");
    fields[0]->Unfocus();
}

TEST_F(ControlsTest, BarsShowWhichPartIsInView) {
    struct Case {
        bool Horizontal;
        float Length, Position, From, To; // of the handle, as parts of the bar
    };
    // The handle is as long as the visible share: 400 / 1600 = 0.25, at the upper end for position
    // 1 and the lower for 0. For 40000 it would be 0.01 and is held at 0.08 instead. For 800 it is
    // half the bar, in the middle at position 0.5.
    for (const Case& c : {Case{false, 1600, 1, 0.75f, 1},
                          {false, 1600, 0, 0, 0.25f},
                          {false, 40000, 0, 0, 0.08f}, // it can still be taken
                          {true, 800, 0.5f, 0.25f, 0.75f}}) {
        ScrollView& view = AddImage(Root, "View", {0, 0}, {400, 400}).Object().Add<ScrollView>();
        view.Horizontal = c.Horizontal;
        view.Vertical = !c.Horizontal;
        view.Content = view.Object().AddChild<UiRect>("Content").Centre(
            {0, 0}, c.Horizontal ? Vec2{c.Length, 400} : Vec2{400, c.Length});
        ScrollBar& bar = AddImage(Root, "Bar", {0, 0}, {200, 200}).Object().Add<ScrollBar>();
        bar.View = view;
        bar.Horizontal = c.Horizontal;
        bar.Handle = bar.Object().AddChild<UiRect>("Handle");
        bar.Handle->SetSizeDelta({0, 0});
        view.SetPosition({c.Position, c.Position});
        Frames(2);
        auto corners = bar.Handle->WorldCorners();
        Vec2 from = bar.Object().WorldToLocal(corners[0]).XY(),
             to = bar.Object().WorldToLocal(corners[2]).XY();
        // The bar is 200 long with its origin in the middle, so dividing by 200 and adding 0.5
        // turns -100 to 100 into 0 to 1.
        EXPECT_NEAR((c.Horizontal ? from.X : from.Y) / 200 + 0.5f, c.From, 0.01f) << c.Length;
        EXPECT_NEAR((c.Horizontal ? to.X : to.Y) / 200 + 0.5f, c.To, 0.01f) << c.Length;
        // The right button leaves the handle alone: from 0.75 to 1 its middle stays at 200 * 0.875
        // - 100 = 75. The left one brings the middle to 20, where the press is, on whichever axis
        // the bar has.
        for (auto [button, middle] :
             {std::pair{MouseButton::Right, 200 * (c.From + c.To) / 2 - 100}, {MouseButton::Left, 20.0f}}) {
            Input::Press(Screen(20, 20), 0, button);
            Frames(3);
            Input::Release(0, button);
            Frames(2);
            const Vec3 handle = bar.Object().WorldToLocal(bar.Handle->Object().Position());
            EXPECT_NEAR(c.Horizontal ? handle.X : handle.Y, middle, 2)
                << c.Length << ": it goes to the finger";
        }
        const Vec2 before = view.Position();
        // Still over the view, which reaches to -200, but outside the bar, which ends at -100. The
        // press before has moved the lists away from their ends, so there is room for the wheel
        // also where a case began at position 0.
        Input::MoveTo(Screen(-150, -150)); // beside the bar
        Input::Wheel(-1);
        Frames(2);
        const Vec2 way = view.Position() - before;
        // Going on means a growing position for a horizontal list but a falling one for a vertical
        // list, where 1 is the top.
        EXPECT_GT(c.Horizontal ? way.X : -way.Y, 0) << c.Length << ": the wheel leads on to what comes next";
        view.Content->SetSize({300, 300});
        Frames(2);
        EXPECT_FALSE(bar.Handle->Object().IsActive()) << "all of it is in view";
        // The next case puts its view and bar at the same place, so the old ones have to be gone
        // before it presses there.
        view.Object().Destroy();
        bar.Object().Destroy();
        Frames();
    }
}

// Beyond its end a list follows the hand by half, and only the left button takes it along.
TEST_F(ControlsTest, AListResistsAtItsEnd) {
    ScrollView& view = AddImage(Root, "View", {0, 0}, {300, 400}).Object().Add<ScrollView>();
    view.Content = view.Object().AddChild<UiRect>("Content").Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, {300, 1400});
    Frames();
    // The steps are 30, 70 and 100 downwards. The first counts in full, as the list is not yet
    // beyond its end, the others by half: 30 + 35 + 50 = 115. Other steps over the same way would
    // give another sum.
    for (auto [button, way] : {std::pair{MouseButton::Right, 0.0f}, {MouseButton::Left, -115.0f}}) {
        Input::Press(Screen(0, 150), 0, button);
        Frames();
        for (float y : {120.0f, 50.0f, -50.0f}) {
            Input::MoveTo(Screen(0, y));
            Frames();
        }
        EXPECT_NEAR(view.Content->AnchoredPosition().Y, way, 0.5f);
        Input::Release(0, button);
        Engine::RunFor(2);
        EXPECT_AT(view.Content->AnchoredPosition(), 0, 0);
    }
    Input::MoveTo(Screen(0, 0));
    // 12 notches of 120 would be 1440, but the content has just 1000 to go and stops there without
    // running over.
    for (int i = 0; i < 12; ++i)
        Input::Wheel(-1);
    Frames(2);
    EXPECT_AT(view.Content->AnchoredPosition(), 0, 1000);
}

// A good mouse tells of several small ways in a frame.
TEST_F(ControlsTest, AListGlidesAsFastAsTheHandWas) {
    ScrollView& view = AddImage(Root, "View", {0, 0}, {300, 400}).Object().Add<ScrollView>();
    // So long that neither round reaches the end, which would cut the glide short and make the two
    // ways equal for the wrong reason.
    view.Content = view.Object().AddChild<UiRect>("Content").Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, {300, 9000});
    float ways[2] = {};
    for (int fine = 0; fine < 2; ++fine) {
        view.SetPosition({0, 1});
        Input::Press(Screen(0, -150));
        Frames();
        for (float y = -130; y < 100; y += 20) {
            // The fine round reports a place halfway as well, so a frame holds two moves of 10
            // instead of one of 20. A speed taken from the last move alone would be half as great,
            // and the glide shorter.
            if (fine)
                Input::MoveTo(Screen(0, y - 10));
            Input::MoveTo(Screen(0, y));
            Frames();
        }
        Input::Release();
        Engine::RunFor(2);
        ways[fine] = view.Content->AnchoredPosition().Y;
    }
    // The hand itself covers 240 units, from -150 to 90, so more than 300 shows that the list has
    // glided on.
    EXPECT_GT(ways[0], 300);
    EXPECT_NEAR(ways[1], ways[0], 30);
}

TEST_F(ControlsTest, OneToggleIsOnAlsoWhenTheyJoinLater) {
    ToggleGroup& group = Root.Add<ToggleGroup>();
    Toggle& first = AddImage(Root, "First", {0, 0}, {100, 100}).Object().Add<Toggle>();
    Toggle& second = AddImage(Root, "Second", {200, 0}, {100, 100}).Object().Add<Toggle>();
    first.Set(true);
    second.Set(true);
    first.Join(group);
    // Both are on when they join. The one that comes later stays on and the first is switched off,
    // so the group has one toggle on as before.
    second.Join(group);
    EXPECT_FALSE(first.IsOn());
    EXPECT_EQ(group.On(), &second);
    ToggleGroup& other = Scenes::AddRoot<ToggleGroup>("Other");
    // Joining another group leaves the old one, which then has nothing on, while the toggle keeps
    // its state.
    second.Join(other);
    EXPECT_EQ(group.On(), nullptr);
    EXPECT_EQ(other.On(), &second);

    Slider& slider = AddImage(Root, "Slider", {0, 300}, {400, 40}).Object().Add<Slider>();
    slider.Handle = slider.Object().AddChild<UiRect>("Handle").Centre({0, 0}, {80, 40});
    slider.Filled = slider.Object().AddChild<UiRect>("Filled");
    slider.Filled->SetSizeDelta({0, 0});
    // The handle is 80 wide, so its middle travels 320 units from -160. A quarter of that is 80,
    // which puts it at -80, and from the left edge at -200 this makes the 120 expected for the
    // filled part.
    slider.Set(0.25f);
    Frames(2);
    EXPECT_NEAR(slider.Filled->Size().X, 120, 0.1f) << "up to the middle of its handle";
}

}
