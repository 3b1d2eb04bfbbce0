#pragma once

#include "platform/SceneObject.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

struct Language {
    std::string Name;    // in the language itself
    std::string Code;    // like "zh-TW"
    std::string Culture; // two letters
    bool Disabled = false;
};

// Answers the placeholders `{[NAME]}` of all texts, or leaves them to the next.
class ParameterSource {
public:
    virtual ~ParameterSource() = default;
    virtual std::optional<std::string> GetParameterValue(const std::string& name) = 0;
};

class ParameterHolder;

// The texts of the game, by term: a path of capitals such as "DIALOGS/PRIVACY/TITLE". The tables lie
// in assets/texts/<language>/, one file an area.
namespace Localisation {

void Load(); // once, before the first text
const std::vector<Language>& Languages();
const Language& Current();
bool SetLanguage(std::string_view code, bool remember); // every visible text follows at once

bool Has(std::string_view term);
std::string Raw(std::string_view term);       // "" when missing; placeholders unfilled
std::string Translate(std::string_view term); // with the global parameters
std::string Fill(std::string text, const ParameterHolder* holder = nullptr);

// Sources answer in the order of their registration; registering refreshes all texts.
void AddSource(ParameterSource& source);
void RemoveSource(ParameterSource& source);
void RefreshTexts();

}

// A term handed over as a value, for the backend to translate for whoever reads it.
struct TermValue {
    std::string mTerm;
    bool mRTL_IgnoreArabicFix = false;
    int mRTL_MaxLineLength = 0;
    bool mRTL_ConvertNumbers = false, m_DontLocalizeParameters = false;

    template<class Archive> void Fields(Archive& a) {
        a("mTerm", mTerm)("mRTL_IgnoreArabicFix", mRTL_IgnoreArabicFix);
        a("mRTL_MaxLineLength", mRTL_MaxLineLength)("mRTL_ConvertNumbers", mRTL_ConvertNumbers);
        a("m_DontLocalizeParameters", m_DontLocalizeParameters);
    }
};

// Values for the placeholders of the labels on its own object.
class ParameterHolder : public Component {
public:
    void Set(const std::string& name, std::string value); // refreshes the label
    const std::string* Find(const std::string& name) const;

private:
    std::map<std::string, std::string> values;
};

// Shows a term on the label of its object, in whatever language is chosen. Switched off it leaves the
// label to others.
class Localiser : public Component {
public:
    void SetTerm(std::string newTerm); // applied at once
    const std::string& Term() const { return term; }
    void Apply();

protected:
    void OnEnable() override;

private:
    std::string term;
};

}
