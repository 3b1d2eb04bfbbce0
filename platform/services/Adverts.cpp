/*
 * Plays the part of an advert service with a notice on the screen. Load posts Loaded; Show uses up
 * the loaded state and posts Play, which raises Opening, then Earned if the first button was
 * chosen, then Closed. Answers are posted, not raised from within Load or Show.
 */
#include "platform/services/Adverts.h"

#include "platform/services/ServiceCalls.h"
#include "platform/services/TestNotice.h"

namespace ORVO {

namespace {

class OwnClip final : public RewardedAdvert {
public:
    void Load() override {
        Post(this, [this] {
            loaded = true;
            Loaded();
        });
    }
    bool IsLoaded() const override { return loaded; }
    void Show() override {
        ServiceCalls::Note("Adverts.Show");
        if (!loaded)
            return Post(this, [this] { FailedToShow("It has not been loaded"); });
        // Each further Show needs another Load, or it ends in FailedToShow.
        loaded = false; // one showing each
        Post(this, [this] { Play(); });
    }

private:
    void Play() {
        Ref<const Tracked> self(this);
        Opening();
        TestNotice clip{
            "STAND_IN/ADVERT", {"STAND_IN/COLLECT", "STAND_IN/CLOSE"}, {}, 6, "STAND_IN/ADVERT_MARK"};
        TestNotice::Show(clip, [this, self](int button) {
            // A handler of Earned may destroy this advert, so `self` is tested again before
            // Closed.
            if (self && button == 0)
                Earned();
            if (self)
                Closed();
        });
    }

    bool loaded = false;
};

class OwnAdverts final : public Adverts {
    void SetConsent(bool personal) override { ServiceCalls::Note("Adverts.SetConsent", personal); }
    void Initialise(Ref<const Tracked> owner, std::function<void()> done) override {
        // There is nothing to set up, so `done` is posted straight away.
        Post(owner, std::move(done));
    }
    std::unique_ptr<RewardedAdvert> Make(const std::string&) override { return std::make_unique<OwnClip>(); }
    void OpenTestSuite() override {
        ServiceCalls::Note("Adverts.OpenTestSuite");
        TestNotice::Show({"STAND_IN/ADVERT_SUITE", {"STAND_IN/CLOSE"}, {}}, {});
    }
};

}

std::unique_ptr<Adverts> Adverts::MakeStandIn() { return std::make_unique<OwnAdverts>(); }

}
