#include "platform/Controls.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "platform/interface/Layout.h"
#include "platform/interface/WindowEvents.h"

#include "base/Text.h"

#include <algorithm>

namespace ORVO {

static Ref<TextField> focused;

TextField* TextField::Focused() { return focused.Get(); }

// --- Text ---

// The caret counts characters, but never stands within a letter that is made of several.
static int LetterBefore(const std::u32string& whole, int caret) {
    int before = 0;
    for (int next = 0; next < caret; next = int(LetterEnd(whole, std::size_t(next))))
        before = next;
    return before;
}
static int LetterAfter(const std::u32string& whole, int caret) {
    return caret < int(whole.size()) ? int(LetterEnd(whole, std::size_t(caret))) : int(whole.size());
}

void TextField::Set(std::string newText) {
    text = MostCharacters > 0 ? CutTo(newText, MostCharacters) : WellFormed(newText);
    caret = selectedFrom = std::min(caret, int(Characters(text).size()));
    composing.clear();
    Show();
}

void TextField::SetAndNotify(std::string newText) {
    std::string before = text;
    Set(std::move(newText));
    if (text == before || notifying)
        return;
    notifying = true;
    Changed(std::string(text)); // a copy, because the handler may write
    notifying = false;
}

void TextField::Write(int from, int to, const std::u32string& characters) {
    std::u32string whole = Characters(text);
    std::u32string taken;
    bool broken = false; // two pasted lines or columns aren't one word, or one number
    for (char32_t c : characters)
        if (c < ' ' || c == 127)
            broken = !taken.empty();
        else {
            if (std::exchange(broken, false))
                taken += ' ';
            taken += c;
        }
    if (taken.empty() && !characters.empty())
        return; // what was marked stays
    auto joined = [&] { return std::u32string(whole).replace(from, to - from, taken); };
    if (MostCharacters > 0) {
        taken = Characters(CutTo(FromCharacters(taken), MostCharacters));
        while (!taken.empty() && Length(FromCharacters(joined())) > MostCharacters)
            taken.resize(LetterBefore(taken, int(taken.size())));
    }
    whole = joined();
    caret = selectedFrom = from + int(taken.size());
    SetAndNotify(FromCharacters(whole));
    focusedAt = Time::Game();
}

void TextField::Insert(const std::string& typed) {
    composing.clear();
    Write(std::min(caret, selectedFrom), std::max(caret, selectedFrom), Characters(typed));
    Show();
}

void TextField::Compose(const std::string& characters) {
    composing = characters;
    Show();
}

void TextField::Show() {
    if (Shown) {
        std::u32string whole =
            Accepts == Kind::Masked ? std::u32string(Characters(text).size(), U'•') : Characters(text);
        whole.insert(std::min(caret, int(whole.size())), Characters(composing));
        Shown->SetText(FromCharacters(whole));
    }
    if (Hint)
        Hint->Object().SetActive(text.empty() && composing.empty());
}

// --- Focus ---

// Nobody mends a digit in a number, or a letter that can't be read.
static bool IsTypedAnew(const TextField& field) {
    double number = 0;
    return field.Accepts != TextField::Kind::Plain || TryParseReal(field.Text(), number);
}

void TextField::Focus() {
    if (!Interactable || HasFocus())
        return;
    if (focused)
        focused->Unfocus();
    focused = this;
    caret = int(Characters(text).size());
    selectedFrom = IsTypedAnew(*this) ? 0 : caret;
    focusedAt = Time::Game();
    if (const Camera* camera = Camera::Main()) {
        auto corners = Object().Rect()->WorldCorners();
        Vec2 from = camera->WorldToScreen(corners[0]), to = camera->WorldToScreen(corners[2]);
        BeginTextInput(from.X, from.Y, to.X - from.X, to.Y - from.Y);
    }
}

void TextField::Unfocus() {
    if (!HasFocus())
        return;
    focused = nullptr;
    EndTextInput();
    composing.clear();
    Show();
    EndedEditing(std::string(text));
}

void TextField::OnClick(const PointerEvent& event) {
    if (event.Button != MouseButton::Left || selecting)
        return;
    bool goesOn = HasFocus();
    Focus();
    if (goesOn || (HasFocus() && !IsTypedAnew(*this)))
        caret = selectedFrom = CharacterAt(event.Position);
}

void TextField::OnDragBegin(const PointerEvent& event) {
    Focus();
    selecting = HasFocus();
    if (selecting)
        caret = selectedFrom = CharacterAt(event.Position - event.Moved);
}

void TextField::OnDrag(const PointerEvent& event) {
    if (selecting)
        caret = CharacterAt(event.Position);
}

// --- The caret ---

// Where a character begins, in the label's space; after the last one, where that ends.
static float EdgeOf(Label& label, int character) {
    const auto& characters = label.Characters();
    if (characters.empty()) {
        Box room = label.Object().Rect()->LocalEdges();
        return room.X + room.Width * label.Align.X;
    }
    std::size_t count = characters.size(), at = std::size_t(character);
    std::size_t near = std::max<std::size_t>(std::min(at, count - 1), 1);
    bool toTheLeft = near < count && characters[near].Begin < characters[near - 1].Begin;
    const Label::Character& one = characters[std::min(at, count - 1)];
    return (at < count) == toTheLeft ? one.End : one.Begin;
}

int TextField::CharacterAt(Vec2 screenPoint) const {
    Vec2 local;
    if (!Shown || !Shown->Object().Rect()->ToLocal(screenPoint, local))
        return int(Characters(text).size());
    const std::u32string whole = Characters(text);
    int nearest = 0;
    for (int i = 0; i < int(whole.size());) {
        i = LetterAfter(whole, i);
        if (std::abs(EdgeOf(*Shown, i) - local.X) < std::abs(EdgeOf(*Shown, nearest) - local.X))
            nearest = i;
    }
    return nearest;
}

void TextField::OnLateUpdate() {
    if (!Shown || (!HasFocus() && !line))
        return;
    if (!line) {
        line = Shown->Object().AddChild<Image>("Caret");
        marked = Shown->Object().Parent()->AddChild<Image>("Selection");
        marked->Object().SetIndex(Shown->Object().Index()); // behind the text
        line->TakesHits = marked->TakesHits = false;
        line->Tint = Shown->Tint;
        marked->Tint = Color::Hex(0x8FD3FF, 0.6f);
    }
    UiRect& rect = *Shown->Object().Rect();
    float at = EdgeOf(*Shown, caret + int(Characters(composing).size())),
          from = EdgeOf(*Shown, std::min(caret, selectedFrom)),
          to = EdgeOf(*Shown, std::max(caret, selectedFrom));

    // A long text moves as far as it has to, so that the caret stays in sight.
    if (Shown->Align.X == 0) {
        Box room = rect.LocalEdges();
        float right = room.X + room.Width - 4, shift = HasFocus() ? rect.AnchoredPosition().X : 0;
        shift = std::max(shift, right - EdgeOf(*Shown, 1 << 30));
        shift = Clamp(shift, room.X - at, std::min(0.0f, right - at));
        rect.SetAnchoredPosition({shift, rect.AnchoredPosition().Y});
    }
    Vec2 middle = {0, rect.LocalEdges().Centre().Y};
    auto place = [&](Image& image, float left, float width) {
        UiRect& own = *image.Object().Rect();
        own.SetSizeDelta({width, Shown->Size * 1.2f});
        own.SetPivot({0, 0.5f});
        image.Object().SetPosition(Shown->Object().ToWorld().Point(Vec2{left, middle.Y}));
    };
    place(*line, at - 1.5f, 3);
    place(*marked, std::min(from, to), std::abs(to - from));
    line->Object().SetActive(HasFocus() && std::fmod(Time::Game() - focusedAt, 1.0) < 0.5);
    marked->Object().SetActive(HasFocus() && from != to);
}

// --- Keys ---

static bool CanBeClicked(const TextField& field) {
    const Camera* camera = Camera::Main();
    if (!field.Interactable || !field.Object().IsActiveInScene() || !camera)
        return false;
    auto corners = field.Object().Rect()->WorldCorners();
    std::vector<SceneObject*> hits = Input::HitsAt(camera->WorldToScreen((corners[0] + corners[2]) * 0.5f));
    const SceneObject* top = hits.empty() ? nullptr : hits.front();
    while (top && top != &field.Object())
        top = top->Parent();
    return top;
}

// The next one in the scene, or the one before, and round; itself when there is no other.
static TextField& Neighbour(TextField& field, bool before) {
    std::vector<TextField*> fields = Scenes::All<TextField>();
    if (before)
        std::reverse(fields.begin(), fields.end());
    std::rotate(fields.begin(), std::find(fields.begin(), fields.end(), &field), fields.end());
    auto next =
        std::find_if(fields.begin() + 1, fields.end(), [](auto* each) { return CanBeClicked(*each); });
    return next != fields.end() ? **next : field;
}

void TextField::TakeKey(Key key, bool shift, bool control) {
    if (!composing.empty()) // they belong to what puts the characters together
        return;
    const std::u32string whole = Characters(text);
    int from = std::min(caret, selectedFrom), to = std::max(caret, selectedFrom), length = int(whole.size());
    auto move = [&](int place) {
        caret = std::clamp(place, 0, length);
        if (!shift)
            selectedFrom = caret;
        focusedAt = Time::Game();
    };
    switch (key) {
    case Key::Left: move(from != to && !shift ? from : LetterBefore(whole, caret)); break;
    case Key::Right: move(from != to && !shift ? to : LetterAfter(whole, caret)); break;
    case Key::Home: move(0); break;
    case Key::End: move(length); break;
    case Key::Backspace: Write(from == to ? LetterBefore(whole, from) : from, to, {}); break;
    case Key::Delete: Write(from, from == to ? LetterAfter(whole, to) : to, {}); break;
    case Key::Enter:
        Unfocus();
        Entered();
        break;
    case Key::Tab:
        if (TextField& next = Neighbour(*this, shift); &next != this) {
            focused = nullptr;
            next.Focus(); // first, so that whoever hears of the end sees where it goes on
            Show();
            EndedEditing(std::string(text));
            if (TextField* now = Focused()) { // all of it, also when that has just written there
                now->selectedFrom = 0;
                now->caret = int(Characters(now->text).size());
            }
        }
        break;
    case Key::A:
        if (control) {
            selectedFrom = 0;
            caret = length;
        }
        break;
    case Key::C:
    case Key::X:
        // What is masked can't be read by copying it either.
        if (!control || from == to || Accepts == Kind::Masked)
            break;
        Input::Copy(FromCharacters(whole.substr(from, to - from)));
        if (key == Key::X)
            Write(from, to, {});
        break;
    case Key::V:
        if (control)
            Insert(Input::CopiedText());
        break;
    default: break;
    }
}

}
