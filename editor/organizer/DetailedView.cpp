/*
 * Shows the order as cards with a picture of each level. Show asks the network service for the
 * picture, a service thread decodes it, and Receive puts it on the card. When there is none, the
 * editor is asked to take one, and its PictureTaken makes the card ask again. A card can get
 * another level while all this is under way, so each late answer is first compared with the id in
 * "shown".
 */
#include "base/Text.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/OrderViews.h"
#include "editor/scene/Editor.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "platform/services/ServiceThread.h"

namespace ORVO::LevelEditor {

namespace {

struct Free {
    void operator()(const Sprite* sprite) const { FreeSprite(sprite); }
};

class LevelOverviewLevelDetailed : public OrderCard {
public:
    void Build(Vec2 size) override {
        Object().Add<Image>().Tint = Color::Hex(0xFFF8E8);
        name = Caption(Object(), "", UI::Top(0, 6), {size.X - 24, 40});
        picture = Object().AddChild<Image>("Thumbnail");
        picture->TakesHits = false;
        picture->Object().SetActive(false);
        missing = UI::Text(Object(), UI::Plain(""), {0, -20}, {size.X, 40}, Letters);
        missing->Tint = Color::Hex(0xB9A88C);
        Editor::Instance->PictureTaken.Add(*this, [this](const std::string& id) {
            if (shown != id)
                return;
            // Without this Show would take the picture for present and return early.
            shown.reset();
            if (Object().IsActiveInScene()) // or it is shown the next time
                Show();
        });
    }

    void Show() override {
        // Comes before the early return, as the same level can have moved to another place.
        name->SetText(ToText(Place + 1) + " - " + Order().TitleAt(Place));
        LevelPtr level = Order().LevelAt(Place);
        missing->SetText(level ? "no picture yet" : "waits for its level");
        std::string id = level ? level->id : "";
        if (id == shown)
            return;
        shown = id;
        // For a level the words wait until its picture is known to be missing, so they don't flash
        // up while it loads.
        missing->Object().SetActive(!level);
        picture->Object().SetActive(false);
        if (!level)
            return;
        Point cells = level->definition.LevelDimensions;
        // Each cell gets 24, so a board of 9 by 9 is 216 wide and high.
        picture->Object().Rect()->Centre({0, -20}, {float(cells.X) * 24, float(cells.Y) * 24});
        Ref<LevelOverviewLevelDetailed> card = *this;
        Http::Get(*this, LevelMappingNetworkService::Instance.ThumbnailAddress(id),
                  [card, id](const Http::Answer& answer) {
                      if (card->shown != id) // the list has been scrolled on
                          return;
                      if (answer.Failed) {
                          card->missing->Object().SetActive(true);
                          return Editor::Instance->TakePictureOf(id);
                      }
                      // ReadPng runs while the inner function is being made, so still on the
                      // service thread; only the finished pixels are posted to the card.
                      ServiceThread::Do([card, id, png = answer.Body] {
                          Post(card, [card, id, pixels = ReadPng(png)] { card->Receive(id, pixels); });
                      });
                  });
    }

private:
    void Receive(const std::string& id, const PixelImage& pixels) {
        // Checked again, since the card can have moved on during decoding.
        if (shown != id)
            return;
        missing->Object().SetActive(pixels.Empty());
        picture->Object().SetActive(!pixels.Empty());
        // This frees the sprite before, which the image still points to until the next line, so
        // the two belong together.
        thumbnail.reset(pixels.Empty() ? nullptr : MakeSprite(pixels));
        picture->Picture = thumbnail.get();
    }

    Ref<Label> name, missing;
    Ref<Image> picture;
    std::optional<std::string> shown; // the id whose picture this is, or will be; "" at an empty place
    // Owns the sprite; the image has only a pointer to it.
    std::unique_ptr<const Sprite, Free> thumbnail;
};

}

OrderView& BuildDetailedView(SceneObject& parent, LevelOrder& order) {
    return OrderView::Build<LevelOverviewLevelDetailed>(
        parent, order, "DetailedView",
        {.Card = {320, 277}, .Step = {330, 284}, .Sideways = true, .Rows = 3, .ChapterGap = 24});
}

}
