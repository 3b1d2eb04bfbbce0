#include "platform/Localisation.h"

#include "base/Json.h"
#include "platform/Files.h"
#include "platform/Label.h"
#include "tests/platform/EngineTest.h"

#include <fstream>

using namespace ORVO;

namespace {

// A game in two languages and a half.
class LocalisationTest : public EngineTest, public ParameterSource {
protected:
    void SetUp() override {
        std::filesystem::path texts = std::filesystem::path(Files::Folder()) / "assets/texts";
        for (const char* folder : {"en", "zh-TW"})
            std::filesystem::create_directories(texts / folder);
        std::ofstream(texts / "languages.txt") << "en en English\nzh-TW zh 繁體中文\n-de de Deutsch\n";
        std::ofstream(texts / "en/a.txt") << "HELLO = Hello, {[PLAYER]}! {[DATA AMOUNT]} MB\nONLY = English "
                                             "only\nBOLD = <b>{[PLAYER]}</b>\n";
        std::ofstream(texts / "zh-TW/a.txt") << "HELLO = 你好，{[PLAYER]}！\n";
        std::filesystem::path built =
            std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets";
        std::filesystem::create_directory_symlink(built / "fonts", texts.parent_path() / "fonts");
        EngineOptions options = Engine::Options();
        options.AssetFolder = texts.parent_path();
        Engine::Open(options);
        Localisation::Load();
        Localisation::SetLanguage("en", false);

        SceneObject& object = Scenes::AddRoot("label");
        label = &object.Add<Label>();
        localiser = &object.Add<Localiser>();
    }
    void TearDown() override {
        Localisation::RemoveSource(*this);
        EngineOptions options = Engine::Options();
        options.AssetFolder = "";
        Engine::Open(options);
        Localisation::Load();
    }

    std::optional<std::string> GetParameterValue(const std::string& name) override {
        return name == "PLAYER" ? std::optional(player) : std::nullopt;
    }

    std::string player = "<b>Anna";
    Label* label = nullptr;
    Localiser* localiser = nullptr;
};

}

TEST_F(LocalisationTest, LabelsFollowTheLanguageAndTheirValues) {
    localiser->SetTerm("HELLO");
    EXPECT_EQ(label->Text(), "Hello, {[PLAYER]}! {[DATA AMOUNT]} MB") << "no answer leaves them standing";
    Localisation::AddSource(*this);
    EXPECT_EQ(label->Text(), "Hello, <b>Anna! {[DATA AMOUNT]} MB") << "names are shown as they are typed";
    label->Object().Add<ParameterHolder>().Set("DATA AMOUNT", "7");
    EXPECT_EQ(label->Text(), "Hello, <b>Anna! 7 MB");
    EXPECT_EQ(Localisation::Raw("BOLD"), "<b>{[PLAYER]}</b>");
    EXPECT_EQ(Localisation::Translate("BOLD"), "<b><b>Anna</b>");

    EXPECT_TRUE(Localisation::SetLanguage("zh-TW", false));
    EXPECT_EQ(label->Text(), "你好，<b>Anna！");
    localiser->SetTerm("ONLY");
    EXPECT_EQ(label->Text(), "English only") << "better than nothing";

    localiser->SetEnabled(false);
    label->SetText("Bert");
    Localisation::SetLanguage("en", false);
    EXPECT_EQ(label->Text(), "Bert");
    localiser->SetEnabled(true);
    EXPECT_EQ(label->Text(), "English only");
    Localisation::RemoveSource(*this);
    EXPECT_EQ(Localisation::Translate("BOLD"), "<b>{[PLAYER]}</b>") << "who has gone isn't asked";
    ExpectedErrors = 1;
    localiser->SetTerm("NEVER WRITTEN");
    EXPECT_EQ(label->Text(), "");
}

TEST_F(LocalisationTest, TheChosenLanguageIsRemembered) {
    EXPECT_EQ(Localisation::Languages().size(), 3u);
    EXPECT_TRUE(Localisation::Languages()[2].Disabled);
    EXPECT_EQ(Localisation::Languages()[2].Code, "de");
    EXPECT_EQ(Localisation::Languages()[1].Name, "繁體中文");
    EXPECT_FALSE(Localisation::SetLanguage("fr", true));
    Localisation::SetLanguage("zh-TW", true);
    Localisation::SetLanguage("en", false);
    Localisation::Load();
    EXPECT_EQ(Localisation::Current().Code, "zh-TW");
    Files::Delete("language");
    Localisation::Load();
    EXPECT_NE(Localisation::Current().Code, "de");
    for (auto [system, language] : {std::pair{"de_DE.UTF-8", "en"}, // German isn't ready yet
                                    {"de", "en"},
                                    {"zh_TW.UTF-8", "zh-TW"},
                                    {"zh_HK.UTF-8", "zh-TW"},
                                    {"zh", "zh-TW"},
                                    {"fr_CA.UTF-8", "en"},
                                    {"en_GB.UTF-8", "en"}}) {
        setenv("LANG", system, true);
        Localisation::Load();
        EXPECT_EQ(Localisation::Current().Code, language) << system;
    }
    std::ofstream(Assets::Folder() + "/texts/en/b.txt") << "no text\n";
    ExpectedErrors = 1; // names it
    Localisation::Load();
    std::ofstream(Assets::Folder() + "/texts/languages.txt") << "# none is ready\n";
    EXPECT_THROW(Localisation::Load(), Error);
}

TEST_F(LocalisationTest, ATermHandedOverAsAValue) {
    EXPECT_EQ(ToJson(TermValue{"A/B"}).Dump(),
              R"({"mTerm":"A/B","mRTL_IgnoreArabicFix":false,"mRTL_MaxLineLength":0,)"
              R"("mRTL_ConvertNumbers":false,"m_DontLocalizeParameters":false})");
}
