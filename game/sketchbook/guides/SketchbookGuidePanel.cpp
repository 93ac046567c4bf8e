/*
 * Builds the guide buttons for one kind of drawing and keeps them in step with
 * SketchbookController. SetupType stores the kind, then SetupGuides collects the player's guides
 * and ChangeGuideImage rebuilds the buttons, after which ShowActiveGuide picks the picture to
 * trace. A tap goes the other way, from the entry to the controller. Entries do not store whether
 * they are chosen: Refresh works it out from the controller's state.
 */
#include "game/sketchbook/guides/SketchbookGuidePanel.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/level/collectibles/CollectGuide.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/GuideItemInstance.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookParts.h"

REFLECT(SketchbookGuideEntry) {
    FIELD(guideType);
    FIELD(guideId);
    FIELD(cancelSprite);
    FIELD(button);
    FIELD(icon);
    FIELD(selected);
    FIELD(selectedColor);
}

REFLECT(SketchbookGuidePanel) {
    BASE(HideableUI);
    FIELD(layout);
    FIELD(title);
    FIELD(guideTemplate);
}

void SketchbookGuideEntry::OnStart() {
    if (button) button->clicked.Subscribe(this, [this] { OnButtonClick(); });
}

void SketchbookGuideEntry::SetupGuide(sketchbookGuideType type, std::string id) {
    // With none, the type and id already set on the entry are kept.
    if (type == sketchbookGuideType::none) return;
    guideType = type;
    guideId = std::move(id);
}

void SketchbookGuideEntry::SetSprite(std::shared_ptr<Sprite> sprite) {
    guideSprite = std::move(sprite);
    Refresh();
}

void SketchbookGuideEntry::SetSprite(const Stream<std::shared_ptr<Sprite>>& sprites) {
    // Each picture that arrives goes through the other SetSprite, so the icon is refreshed with
    // it.
    sprites.Subscribe(this, [this](const std::shared_ptr<Sprite>& sprite) { SetSprite(sprite); });
}

// A new drawing may also invite to trace a figure that the player has not chosen.
static bool IsTraced(const SketchbookGuideEntry& guide, const SketchbookController& sketchbook) {
    auto invited = sketchbook.invitation ? sketchbook.invitation->sprite.Get() : nullptr;
    // With no active guide id, the invited figure is recognized by its picture, since only its
    // sprite is at hand here.
    if (sketchbook.activeGuideId.empty() && invited) return guide.guideSprite == invited;
    // While the guide image is hidden, activeGuideId is left out of the comparison.
    bool shown = sketchbook.guideImage && sketchbook.guideImage->object.IsActiveSelf();
    return guide.guideId == (shown ? sketchbook.activeGuideId : "");
}

void SketchbookGuideEntry::Refresh() {
    if (!button || !icon) return;
    bool cancels = guideType == sketchbookGuideType::cancel;
    icon->sprite = cancels ? cancelSprite : guideSprite;
    icon->color = cancels ? Color::White : Color::Black;
    // An entry may still be without a picture. Its icon stays off until SetSprite brings one and
    // refreshes again.
    icon->SetEnabled(icon->sprite.Get() != nullptr);
    auto sketchbook = SketchbookController::Instance();
    SetShown(selected, sketchbook && IsTraced(*this, *sketchbook));
    if (selected) selected->color = selectedColor;
}

void SketchbookGuideEntry::OnButtonClick() {
    auto sketchbook = SketchbookController::Instance();
    sketchbook->OnActiveGuide(guideId);
    // The invitation must go too, because IsTraced falls back on it when no guide id is active and
    // would keep the invited figure marked.
    if (guideType == sketchbookGuideType::cancel && sketchbook->invitation)
        sketchbook->invitation->sprite = nullptr;  // nothing at all to trace
    sketchbook->setupGuideImage(guideSprite);
    auto manager = DrawingManager::instance;
    // Picking the ready-made guide starts the drawing afresh, but not once the hero has been
    // painted on, so that paint is kept.
    if (guideType == sketchbookGuideType::proGuide && manager && !sketchbook->IsReadyMadeHeroPaintedOn())
        manager->ClearCurrentDrawing();
}

void SketchbookGuidePanel::OnStart() {
    HideableUI::OnStart();
    CatalogData::Instance().catalogDataLoaded.OnceTrue(this, [this] { SetupGuides(); });
}

void SketchbookGuidePanel::SetupGuides() {
    // Collected anew on each call, so guides gained since the last SetupType appear.
    guides = CollectGuide::GetPlayerGuides();
    guideIsSetup = true;
    ChangeGuideImage();
}

void SketchbookGuidePanel::SetupType(SketchbookDrawingType type, std::string readyMadeInstanceId) {
    if (title)
        title->text = Format(Localization::Get("Sketches/GuideTitle"), Enumerations::GetLocalized(type));
    drawingType = type;
    // Kind and instance must both be stored before SetupGuides, which builds the buttons from
    // them.
    instanceId = std::move(readyMadeInstanceId);
    SetupGuides();
}

void SketchbookGuidePanel::ChangeGuideImage() {
    // The old buttons go first, along with their references in `buttons`, so that ShowActiveGuide
    // cannot pick one from the former kind. For the kind None the panel then stays empty.
    for (auto& old : layout->Children()) old->DestroyNow();
    buttons.clear();
    auto sketchbook = SketchbookController::Instance();
    if (!sketchbook || drawingType == SketchbookDrawingType::None) return;

    for (auto& guide : guides[drawingType])
        if (guide) SetupButton(GuideType::collectedGuide, guide->GetItemId(), guide->sprite);

    auto blueprint = CatalogData::Instance().GetBlueprintCustomData(drawingType);
    // A missing default guide is only logged, and the other buttons are still built.
    if (blueprint && !blueprint->GuideImage.empty())
        SetupButton(GuideType::defaultGuide, "defaultGuide",
                    Resources::Load<Sprite>(Constants::FileLocation_GuideImage + blueprint->GuideImage));
    else
        ChannelLogger::LogChannel("info", LogSeverity::Warning, "Custom blueprint data(guide) not found: {0}",
                                  drawingType);

    bool readyMade = drawingType == SketchbookDrawingType::RararadiPro && sketchbook->rararadiProDraws;
    // The hero is looked up only for RararadiPro. If there is none for the instance, no proGuide
    // button is made.
    if (auto* hero = readyMade ? sketchbook->rararadiProDraws->GetRararadiByIInstanceId(instanceId) : nullptr)
        SetupButton(GuideType::proGuide, hero->name, hero->guideImage);

    // It needs no picture, as Refresh gives this type the cancelSprite.
    SetupButton(GuideType::cancel, "", nullptr);
    ShowActiveGuide();
}

// One that this kind of drawing does not offer gives way to the kind's own. Whoever has paint needs none.
void SketchbookGuidePanel::ShowActiveGuide() {
    auto sketchbook = SketchbookController::Instance();
    auto active =
        std::ranges::find_if(buttons, [&](auto& one) { return one->guideId == sketchbook->activeGuideId; });
    if (active == buttons.end()) {
        // Example: if the active id belongs to a guide collected for another kind, the search
        // above fails and the default guide becomes active. The default is added before the
        // proGuide, so it wins if both exist. A collected guide is never chosen this way.
        active = std::ranges::find_if(buttons, [](auto& one) {
            return one->guideType == GuideType::defaultGuide || one->guideType == GuideType::proGuide;
        });
        if (active != buttons.end()) sketchbook->OnActiveGuide((*active)->guideId);
    }
    // Paint hides only the picture, while the active id stays as it is.
    bool hidden = active == buttons.end() || sketchbook->IsReadyMadeHeroPaintedOn();
    sketchbook->setupGuideImage(hidden ? nullptr : (*active)->guideSprite);
}

Ref<SketchbookGuideEntry> SketchbookGuidePanel::SetupButton(GuideType type, const std::string& id,
                                                            std::shared_ptr<Sprite> picture) {
    auto button = guideTemplate ? ComponentOrDestroy<SketchbookGuideEntry>(guideTemplate->Instantiate(layout))
                                : nullptr;
    // Without a template or a fitting component this one button is left out, and the caller goes
    // on.
    if (!button) return {};
    buttons.push_back(button);
    button->object.name = ToText(type) + button->object.name;
    // The type and id must be set before SetSprite, whose Refresh reads them to choose the icon
    // and the mark.
    button->SetupGuide(type, id);
    button->SetSprite(std::move(picture));
    return button;
}

// Entries do not watch the controller, so this is how their marks catch up after its state
// changes.
void SketchbookGuidePanel::RefreshButtons() {
    for (auto& button : buttons)
        if (button) button->Refresh();
}

std::shared_ptr<Sprite> SketchbookGuidePanel::DefaultGuide() const {
    // The answer comes from the buttons, so it is null until they have been built with a default
    // guide.
    for (auto& button : buttons)
        if (button && button->guideType == GuideType::defaultGuide) return button->guideSprite;
    return nullptr;
}
