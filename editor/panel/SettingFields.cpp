#include "editor/panel/SettingFields.h"

#include "base/Text.h"
#include "editor/scene/Editor.h"

#include <algorithm>

namespace ORVO::LevelEditor {

Match3::LevelView& Settings() { return Editor::Table.Design.Settings; }

TextField& NumberField(SceneObject& parent, UI::Place place, float width, Setting setting,
                       const std::string& hint) {
    TextField& field = LowField(parent, hint, place, width);
    field.Accepts = TextField::Kind::WholeNumber;
    field.MostCharacters = 6;
    auto show = [&field, get = setting.Get, hint] {
        int number = get();
        std::string text = number == 0 && !hint.empty() ? "" : ToText(number);
        if (!field.HasFocus() && field.Text() != text)
            field.Set(text);
    };
    field.Changed.Add(field, [setting](const std::string& typed) {
        int number = 0; // nothing, or only a sign
        TryParseInt(typed, number);
        setting.Set(std::clamp(number, setting.Least, setting.Most));
        Editor::Instance->Redraw();
    });
    field.EndedEditing.Add(field, [show](const std::string&) { show(); });
    Editor::Instance->Changed.Add(field, show);
    return field;
}

DropDown& ChoiceField(SceneObject& parent, std::vector<std::string> choices, UI::Place place, float width,
                      Setting setting) {
    DropDown& choice = LowChoice(parent, std::move(choices), place, width);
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
    toggle.Changed.Add(toggle, [set = setting.Set](bool on) {
        set(on);
        Editor::Instance->Redraw();
    });
    Editor::Instance->Changed.Add(toggle, [&toggle, get = setting.Get] { toggle.Set(get() != 0); });
    return toggle;
}

}
