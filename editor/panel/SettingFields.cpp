/*
 * Ties text fields, lists and switches to numbers of the level through the Get and Set of a
 * Setting. What the user does goes to Set and then to the editor's Redraw; on the editor's Changed
 * the control takes over what Get says. Number fields also check their limits, and while their
 * text is wrong they answer the editor's search for slips with a notice.
 */
#include "editor/panel/SettingFields.h"

#include "base/Text.h"
#include "editor/scene/Editor.h"

namespace ORVO::LevelEditor {

Match3::LevelView& Settings() { return Editor::Table.Design.Settings; }

namespace {

// What is no number, or none that fits, leaves the level as it was. It stands there in red, and nothing is
// saved or played until it is mended.
class TypedNumber : public Component {
public:
    // Called once, right after the component is added: the listeners below use the field and the
    // setting that are stored first.
    void Build(TextField& newField, Setting newSetting, bool newCanBeEmpty) {
        field = newField;
        setting = std::move(newSetting);
        canBeEmpty = newCanBeEmpty;
        field->Accepts = TextField::Kind::WholeNumber;
        field->Changed.Add(*this, &TypedNumber::Take);
        field->EndedEditing.Add(*this, [this](const std::string&) { Show(); });
        Editor::Instance->Changed.Add(*this, &TypedNumber::Show);
        // A wrong text belongs to the level before. The flag goes first, or Show could keep the
        // red text when both levels have the same number.
        Editor::Instance->Opened.Add(*this, [this] {
            isWrong = false;
            Show();
        });
        Editor::Instance->LooksForSlips.Add(*this, &TypedNumber::Complain);
    }

private:
    // Leaves a field in use alone, so that a redraw after each key does not replace what is being
    // typed.
    void Show() {
        if (field->HasFocus())
            return;
        isWrong = isWrong && field->Interactable && setting.Get() == before; // or it has been set elsewhere
        field->Object().GetInChildren<Image>()->Tint = isWrong ? Color::Hex(0xFF9C8C) : Color();
        if (isWrong)
            return;
        before = setting.Get();
        const std::string text = before == 0 && canBeEmpty ? "" : ToText(before);
        if (field->Text() != text)
            field->Set(text);
    }
    // While the field has focus, before keeps the number from the last Show. With a most of 999
    // and 20 at the start, typing 1000 sets 1, 10 and 100 on the way, and the last 0 puts 20 back.
    void Take(const std::string& typed) {
        int number = 0;
        isWrong = typed.empty()
                      ? !canBeEmpty
                      : !TryParseInt(typed, number) || number < setting.Least || number > setting.Most;
        if (isWrong)
            number = before;
        // Nothing new, so no redraw.
        if (number == setting.Get())
            return;
        setting.Set(number);
        Editor::Instance->Redraw();
    }
    // The first slip found is kept. Fields that are locked or switched off themselves do not
    // complain.
    void Complain(std::optional<Notice>& slip) {
        if (slip || !isWrong || !field->Interactable || !field->Object().IsActive())
            return;
        const SceneObject* page = &field->Object();
        // Climbs to the object of the page, whose name gives the title: "Page Level" becomes
        // "Level tab".
        while (page->Parent() && !page->Name.starts_with("Page "))
            page = page->Parent();
        slip = {page->Name.substr(page->Name.find(' ') + 1) + " tab",
                Format("The red field needs a whole number from {0} to {1}.", setting.Least, setting.Most)};
    }

    Ref<TextField> field;
    Setting setting;
    bool canBeEmpty = false, isWrong = false;
    int before = 0; // it was typed in
};

}

TextField& NumberField(SceneObject& parent, UI::Place place, float width, Setting setting,
                       const std::string& hint) {
    TextField& field = LowField(parent, hint, place, width);
    field.Object().Add<TypedNumber>().Build(field, std::move(setting), !hint.empty());
    return field;
}

DropDown& ChoiceField(SceneObject& parent, std::vector<std::string> choices, UI::Place place, float width,
                      Setting setting) {
    DropDown& choice = LowChoice(parent, std::move(choices), place, width);
    // Only Set and Get are used for a choice; the limits of the setting play no part, as the list
    // itself bounds the index.
    choice.Changed.Add(choice, [set = setting.Set](int index) {
        set(index);
        Editor::Instance->Redraw();
    });
    Editor::Instance->Changed.Add(choice, [&choice, get = setting.Get] {
        if (choice.Index() != get())
            choice.Set(get());
    });
    return choice;
}

Toggle& SwitchField(SceneObject& parent, const char* picture, UI::Place place, float size, Setting setting) {
    Toggle& toggle = PictureSwitch::Build(parent, picture, place, size);
    // On is stored as 1 and off as 0; when read back, any number but 0 is on.
    toggle.Changed.Add(toggle, [set = setting.Set](bool on) {
        set(on);
        Editor::Instance->Redraw();
    });
    Editor::Instance->Changed.Add(toggle, [&toggle, get = setting.Get] { toggle.Set(get() != 0); });
    return toggle;
}

}
