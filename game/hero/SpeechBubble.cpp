#include "game/hero/SpeechBubble.h"

#include "engine/data/Localization.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/hero/Rararadi.h"
#include "game/menus/widgets/LocalizedText.h"
#include "game/playerdata/PlayerData.h"

REFLECT(SpeechBubble) {
    FIELD(speechText);
    FIELD(background);
    FIELD(uiElement);
    FIELD(fixedSizeUI);
    FIELD(autoPositionInsideScreen);
    FIELD(initialDist);
    OVERLOAD(SetLocalizedText, void(std::string));
    OVERLOAD(SetLocalizedText, void(std::string, std::string));
    OPERATION(SetLocalizedTextWithPlayerName);
    OPERATION(SetLocalizedTextWithRararadiName);
    OPERATION(SetText);
    OPERATION(Show);
    OPERATION(Hide);
    OPERATION(FlipHorizontal);
}

static std::string FillIn(const std::string& pattern, std::vector<std::string> texts) {
    texts.resize(6);  // more than a bubble has room for
    return Format(pattern, texts[0], texts[1], texts[2], texts[3], texts[4], texts[5]);
}

void SpeechBubble::OnCreate() {
    SetText("");
    object.AddComponent<DynamicLocalizationObject>()->OnRefresh = [this] { RefreshLocalization(); };
}

void SpeechBubble::OnStart() { initialLocalPosition = transform.LocalPosition(); }

void SpeechBubble::SetLocalizedText(std::string term) {
    retranslate = [this, term] { SetText(Localization::Get(term)); };
    retranslate();
}

void SpeechBubble::SetLocalizedText(std::string term, std::string name) {
    SetLocalizedText(std::move(term), std::vector{std::move(name)});
}

void SpeechBubble::SetLocalizedText(std::string term, std::vector<std::string> arguments) {
    retranslate = [this, term, arguments] {
        auto text = Localization::Find(term);
        SetText(text ? FillIn(*text, arguments) : term);
    };
    retranslate();
}

void SpeechBubble::SetLocalizedTextWithPlayerName(std::string term) {
    SetLocalizedText(std::move(term), PlayerData::GetPlayerName());
}

void SpeechBubble::SetLocalizedTextWithRararadiName(std::string term, std::string defaultValue) {
    auto speaker = object.GetComponentInChildren<Rararadi>();
    SetLocalizedText(std::move(term), speaker ? speaker->object.name : defaultValue);
}

void SpeechBubble::SetText(std::string text) {
    if (speechText) speechText->text = std::move(text);
}

void SpeechBubble::RefreshLocalization() {
    if (retranslate) retranslate();
}

void SpeechBubble::Show() { uiElement->Show(); }

void SpeechBubble::Hide() { uiElement->Hide(); }

void SpeechBubble::FlipHorizontal() {
    for (Transform* part : {&background->transform, &speechText->transform})
        part->SetLocalScale(part->LocalScale() * Vector3(-1, 1, 1));
}

void SpeechBubble::OnLateFrame() {
    auto camera = Camera::Main();
    if (!camera) return;
    transform.SetRotation(camera->transform.Rotation());
    if (fixedSizeUI) {
        float distance = Distance(camera->transform.Position(), transform.Position());
        Vector2 screen = Graphics::ScreenSize();
        float room = std::min(1.0f, 1.3f * screen.x / screen.y);  // less in a tall window
        transform.SetLocalScale(Vector3::One * distance * initialDist * room);
    }
    if (autoPositionInsideScreen && uiElement->IsVisible()) KeepInsideScreen(*camera);
}

void SpeechBubble::KeepInsideScreen(const Camera& camera) {
    auto parent = object.Parent();
    Vector3 home = parent ? parent->transform.PointToWorld(initialLocalPosition) : initialLocalPosition;
    Vector3 seen = camera.WorldToViewport(home);
    if (seen.z <= 0) return;

    transform.SetPosition(home);
    Vector2 min = Vector2::One, max = Vector2::Zero;
    for (Vector3 corner : background->Area().Corners()) {
        Vector3 point = camera.WorldToViewport(corner);
        min = {std::min(min.x, point.x), std::min(min.y, point.y)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
    constexpr float HEADROOM = 0.11f;  // for the stage's title, or a cutscene's bar
    max.y += HEADROOM;
    auto inside = [](float place, float low, float high) {
        return Clamp01(place - (low < 0 ? low : std::max(high - 1, 0.0f)));
    };
    transform.SetPosition(
        camera.ViewportToWorld({inside(seen.x, min.x, max.x), inside(seen.y, min.y, max.y), seen.z}));
}
