/*
 * Keeps the texts of one language in memory and puts them on labels. Load picks a language and Use
 * fills the table for it; lookups go through Current, which loads on first demand. A placeholder
 * such as {[NAME]} takes its value from the ParameterHolder beside the Localiser or else from the
 * first registered source that knows it. A change of language or an added source sends the
 * Localisers through Apply again, which hands text and values to the label separately.
 */
#include "platform/Localisation.h"

#include "base/Contains.h"
#include "base/Error.h"
#include "base/Text.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Label.h"
#include "platform/Scenes.h"
#include "platform/localisation/TextTable.h"
#include "platform/services/Device.h"

namespace ORVO {

namespace Localisation {

namespace {

constexpr const char* Remembered = "language"; // in the data folder

std::vector<Language> languages;
// Points into `languages`, so whoever refills that list must set it anew, as Load does through
// Use.
const Language* current = nullptr;
TextTable table;
std::vector<ParameterSource*> sources;

const Language* Find(std::string_view code) {
    for (const Language& language : languages)
        if (language.Code == code)
            return &language;
    return nullptr;
}

// The one of this system: the exact language if it is there, else one of the same culture.
const Language* OfSystem() {
    std::string code = Device::Get().LanguageCode();
    // Disabled languages are passed over here only: a remembered code or SetLanguage can still
    // pick one.
    if (const Language* exact = Find(code); exact && !exact->Disabled)
        return exact;
    // Culture is compared with two letters: with "pt-BR" not in the list, the first enabled
    // language of culture "pt" is taken.
    for (const Language& language : languages)
        if (!language.Disabled && language.Culture == code.substr(0, 2))
            return &language;
    return nullptr;
}

void Use(const Language& language) {
    current = &language;
    table = ReadTexts(language.Code);
    for (const std::string& complaint : table.Complaints)
        Log::Error(complaint);
    // merge moves over only the terms that the table doesn't have yet, so a translated text wins,
    // even an empty one.
    if (current != &languages[0]) // it lends what the translation lacks
        table.Texts.merge(ReadTexts(languages[0].Code).Texts);
}

std::optional<std::string> Value(const std::string& name, const ParameterHolder* holder) {
    if (const std::string* value = holder ? holder->Find(name) : nullptr)
        return *value;
    for (ParameterSource* source : sources)
        if (std::optional<std::string> value = source->GetParameterValue(name))
            return value;
    return {};
}

// Hands every placeholder's value to `put`, which says what stands in the text for it.
template<class Put> std::string FillWith(const std::string& text, const ParameterHolder* holder, Put put) {
    std::string filled;
    std::size_t done = 0;
    for (std::size_t open; (open = text.find("{[", done)) != std::string::npos;) {
        std::size_t close = text.find("]}", open);
        if (close == std::string::npos)
            break;
        // In "Hi {[A]}!" open is 3 and close 6, so the name is "A" and the search goes on at 8.
        // The value itself is not searched for placeholders.
        filled += text.substr(done, open - done);
        std::optional<std::string> value = Value(text.substr(open + 2, close - open - 2), holder);
        filled += value ? put(*value) : text.substr(open, close + 2 - open);
        done = close + 2;
    }
    return filled + text.substr(done);
}

}

void Load() {
    languages = ReadLanguages(Assets::Read("texts/languages.txt"));
    if (languages.empty())
        throw Error("texts/languages.txt names no language");
    // A remembered code that isn't in the list gives null, and the system's language is tried
    // next.
    const Language* chosen = Find(Files::FirstLine(Remembered));
    if (!chosen)
        chosen = OfSystem();
    Use(chosen ? *chosen : languages[0]);
}

const std::vector<Language>& Languages() { return languages; }

const Language& Current() {
    if (!current)
        Load();
    return *current;
}

bool SetLanguage(std::string_view code, bool remember) {
    const Language* language = Find(code);
    if (!language)
        return false;
    if (remember)
        Files::Write(Remembered, language->Code + "\n");
    Use(*language);
    RefreshTexts();
    return true;
}

bool Has(std::string_view term) {
    Current();
    return table.Texts.contains(term);
}

// An unknown term gives the same empty text as one that was left empty; Has tells them apart.
std::string Raw(std::string_view term) {
    Current();
    auto text = table.Texts.find(term);
    return text == table.Texts.end() ? "" : text->second;
}

std::string Translate(std::string_view term) { return Fill(Raw(term)); }

std::string Fill(std::string text, const ParameterHolder* holder) {
    return FillWith(text, holder, [](const std::string& value) { return value; });
}

// The pointer is kept, so a source has to be removed before it is destroyed. Adding it twice keeps
// its first place in the order.
void AddSource(ParameterSource& source) {
    if (!Contains(sources, &source))
        sources.push_back(&source);
    RefreshTexts();
}

void RemoveSource(ParameterSource& source) { std::erase(sources, &source); }

// Those out of sight follow when they are switched on.
void RefreshTexts() {
    for (Localiser* localiser : Scenes::All<Localiser>(true))
        localiser->Apply();
}

}

void ParameterHolder::Set(const std::string& name, std::string value) {
    values[name] = std::move(value);
    if (Localiser* localiser = Get<Localiser>())
        localiser->Apply();
}

const std::string* ParameterHolder::Find(const std::string& name) const {
    auto value = values.find(name);
    return value == values.end() ? nullptr : &value->second;
}

void Localiser::SetTerm(std::string newTerm) {
    term = std::move(newTerm);
    Apply();
}

void Localiser::Apply() {
    Label* label = Get<Label>();
    if (!label || !Enabled() || term.empty())
        return;
    if (!Localisation::Has(term))
        Log::Error("There is no text " + term);
    // Values are shown as they are, whatever a player has typed; only the table's own text is marked up.
    std::vector<std::string> values;
    std::string text = Localisation::FillWith(Localisation::Raw(term), Get<ParameterHolder>(),
                                              [&](const std::string& value) {
                                                  // Stored first, so that the size is already this
                                                  // value's number, counted from 1.
                                                  values.push_back(value);
                                                  return std::string(1, char(values.size()));
                                              });
    label->SetLocalised(std::move(text), std::move(values));
}

void Localiser::OnEnable() { Apply(); }

}
