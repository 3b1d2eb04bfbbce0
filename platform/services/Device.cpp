/*
 * Answers for the program and the machine on a desktop, through SDL, uname and the game's own
 * files, and finds bad words in texts. Facts about the program are constants, those about the
 * machine are asked for at each call, and the player's id is kept in memory and in a file once it
 * is known. Opening an address, sharing and minimising are noted with ServiceCalls before they are
 * carried out. The word lists are read once, when their object is made; a check then cuts the text
 * into words and compares them whole.
 */
#include "platform/services/Device.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Input.h"
#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/TestNotice.h"

#include <SDL.h>
#include <random>
#include <sys/utsname.h>

namespace ORVO {

namespace {

class Desktop final : public Device {
    std::string Version() const override { return "1.0.0"; }
    std::string ApplicationId() const override { return "orvo.guesthouse"; }
    std::string Installer() const override { return "source"; }
    bool IsDebugBuild() const override { return true; } // what is built from the source has the menu
    std::string StoreAddress() const override { return "https://guesthouse.example/update"; }

    std::string Model() const override { return std::string(SDL_GetPlatform()) + " PC"; }
    std::string System() const override {
        // Zeroed, so that the strings are empty and not garbage if uname fails.
        utsname facts{};
        uname(&facts);
        return std::string(facts.sysname) + " " + facts.release;
    }
    std::string LanguageCode() const override {
        std::string code;
        // The list is in the player's order of preference, so the first entry counts. A country is
        // only added to a language, as in "en-US"; without a locale the result is "". The text is
        // copied before the list that holds it is freed.
        if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
            if (locales[0].language)
                code = locales[0].language;
            if (!code.empty() && locales[0].country)
                code += std::string("-") + locales[0].country;
            SDL_free(locales);
        }
        return code;
    }

    // This id alone opens the player's account, so it is a secret of this data folder and tells nothing
    // about the machine.
    std::string UniqueId() override {
        // Memory comes first, then the file, and a new id is made only when neither has one.
        // ReadId gives "" for a damaged id too, which is then overwritten.
        if (uniqueId.empty())
            uniqueId = ReadId();
        if (uniqueId.empty()) {
            std::random_device random;
            std::string id;
            // Each round turns the lowest four bits of a random number into one digit: 0x2F & 15
            // is 15, an "f". The 32 rounds make 128 bits, in just the form that ReadId accepts.
            for (int i = 0; i < 32; ++i)
                id += Digits[random() & 15];
            SetUniqueId(id);
        }
        return uniqueId;
    }

    // Where it can't be written, it holds for this run.
    void SetUniqueId(const std::string& id) override {
        // The form isn't checked here, but ReadId takes only 32 lowercase hex digits: an id of
        // another form would be replaced after the next start.
        uniqueId = id;
        try {
            Files::Write(IdFile, id + "\n");
        } catch (const std::exception& error) {
            Log::Write(error.what());
        }
    }

    bool AsksAboutTracking() const override { return false; }
    void AdvertisingId(Ref<const Tracked> owner, std::function<void(const std::string&)> answer) override {
        Post(owner, [answer = std::move(answer)] { answer(""); });
    }

    void GoToBackground() override {
        ServiceCalls::Note("Device.GoToBackground");
        if (SDL_Window* window = SDL_GetWindowFromID(1)) // the game has only one
            SDL_MinimizeWindow(window);
    }

    void OpenAddress(const std::string& address) override {
        std::string start = LowerCase(address.substr(0, 8));
        if (!start.starts_with("http://") && !start.starts_with("https://")) {
            if (!address.empty())
                Log::Write("Refused to open an address that is neither http nor https");
            return;
        }
        // Noted even when headless, so the call can be seen where no browser is opened.
        ServiceCalls::Note("Device.OpenAddress", address);
        if (!Engine::Options().Headless)
            SDL_OpenURL(address.c_str()); // one argument of a program, no shell
    }

    void Share(const std::string& title, const std::string& subject, const std::string& text) override {
        Json details = Json::EmptyObject();
        details["title"] = title;
        details["subject"] = subject;
        details["text"] = text;
        ServiceCalls::Note("Device.Share", details);
        // Only the text gets to the clipboard; title and subject are just in the note.
        CopyToClipboard(text);
        TestNotice::Show({"STAND_IN/SHARE", {"STAND_IN/CLOSE"}, {}}, {});
    }

    void CopyToClipboard(const std::string& text) override { Input::Copy(text); }

    static constexpr const char* IdFile = "device-id";
    static constexpr const char* Digits = "0123456789abcdef";
    static std::string ReadId() {
        std::string id = Trim(Files::FirstLine(IdFile));
        return id.size() == 32 && id.find_first_not_of(Digits) == id.npos ? id : "";
    }

    std::string uniqueId;
};

// The words of all languages at once: a name is read by everybody.
class WordLists final : public BadWords {
public:
    WordLists() {
        for (const std::string& list : Assets::List("texts/bad-words"))
            for (const std::string& line : Split(Assets::Read("texts/bad-words/" + list), '\n'))
                if (std::string word = Trim(line); !word.empty())
                    words.push_back(LowerCase(word));
    }
    bool HasBadWord(const std::string& text) const override {
        std::u32string word;
        // The space added at the end closes the last word, which would otherwise never be
        // compared. Everything but a to z and the characters from 0xC0 up ends a word, so "ab1cd"
        // is looked up as "ab" and "cd", and a listed word inside a longer one doesn't count.
        for (char32_t c : Characters(LowerCase(text)) + U' ')
            if ((c >= U'a' && c <= U'z') || c >= 0xC0)
                word += c;
            else if (!word.empty()) {
                if (Contains(words, FromCharacters(word)))
                    return true;
                word.clear();
            }
        return false;
    }

private:
    std::vector<std::string> words;
};

}

std::unique_ptr<Device> Device::MakeStandIn() { return std::make_unique<Desktop>(); }
std::unique_ptr<BadWords> BadWords::MakeStandIn() { return std::make_unique<WordLists>(); }

}
