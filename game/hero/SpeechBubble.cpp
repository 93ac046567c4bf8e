#include "game/hero/SpeechBubble.h"

#include <optional>

#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/hero/Player.h"
#include "game/hero/Rararadi.h"
#include "game/menus/widgets/LocalizedText.h"
#include "game/playerdata/PlayerData.h"

REFLECT(SpeechBubble) {
    FIELD(speechText);
    FIELD(background);
    FIELD(tail);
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

static constexpr float TAIL_ABOVE = 0.4f;        // along the paper of a bubble above its speaker
static constexpr float BUBBLE_HEADROOM = 0.11f;  // of the screen: for the stage's title, or a cutscene's bar

// The share of the screen's width that the tools and buttons take at its right edge.
static float ButtonColumn() {
    Vector2 screen = Graphics::ScreenSize();
    return 0.14f * std::min(1.0f, screen.y / screen.x);
}

// The share that the hearts, and the counters below them, take at its left edge at this height.
static float DisplayColumn(float height) {
    Vector2 screen = Graphics::ScreenSize();
    float unit = std::min(screen.x, screen.y) / 1080;  // of the display's canvas
    float down = (1 - height) * screen.y / unit;
    return (down < 190 ? 410 : down < 420 ? 255 : 20) * unit / screen.x;  // or only the page's torn edge
}

// The share of its height that the pencils take at its lower edge.
static float PencilRow() {
    Vector2 screen = Graphics::ScreenSize();
    return 0.18f * std::min(1.0f, screen.x / screen.y);
}

// Where a figure on the ground is seen, this far to both sides and up. Empty behind the camera.
static Rect Seen(const Camera& camera, Vector3 feet, float reach, float height) {
    Vector3 side = camera.transform.Right() * reach;
    Vector3 low = camera.WorldToViewport(feet - side);
    Vector3 high = camera.WorldToViewport(feet + side + Vector3::Up * height);
    if (low.z <= 0 || high.z <= 0) return {};
    return Rect::FromCorners({low.x, low.y}, {high.x, high.y});
}

// Where the hero is seen, and behind him what he may be about to act on, with its sign.
static std::optional<Rect> HeroAtWork(const Camera& camera, const Transform* speaker) {
    constexpr float REACH = 5, SIGHT = 19;
    auto hero = Player::instance;
    if (!hero || !speaker || &hero->transform == speaker) return std::nullopt;
    Rect work = Seen(camera, hero->transform.Position(), REACH, SIGHT);
    return work.width > 0 ? std::optional(work) : std::nullopt;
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
    if (!speechText) return;
    speechText->text = std::move(text);
    FitToWords();
}

void SpeechBubble::FitToWords() {
    constexpr Vector2 SMALLEST{230, 150}, LARGEST{560, 200}, MARGINS{120, 100};
    Rectangle& paper = background->Area();
    paper.SetSize(LARGEST);
    Vector2 wanted = MARGINS + Vector2{speechText->RenderedWidth(), speechText->RenderedHeight()};
    paper.SetSize({std::clamp(wanted.x, SMALLEST.x, LARGEST.x), std::clamp(wanted.y, SMALLEST.y, LARGEST.y)});
}

void SpeechBubble::RefreshLocalization() {
    if (retranslate) retranslate();
}

void SpeechBubble::Show() {
    if (!uiElement->IsVisible()) {
        std::erase(shown, Ref<SpeechBubble>(this));
        shown.push_back(this);
        aside = {};
    }
    uiElement->Show();
}

void SpeechBubble::Hide() { uiElement->Hide(); }

void SpeechBubble::FlipHorizontal() {
    for (Transform* part : {&background->transform, &speechText->transform})
        part->SetLocalScale(part->LocalScale() * Vector3(-1, 1, 1));
}

void SpeechBubble::OnLateFrame() {
    auto camera = Camera::Main();
    if (!camera) return;
    transform.SetRotation(camera->transform.Rotation());
    KeepSize(*camera);
    if (!autoPositionInsideScreen) return;
    if (uiElement->IsVisible())
        KeepInsideScreen(*camera);
    else
        Vanish();
}

void SpeechBubble::OnDisable() { Vanish(); }

void SpeechBubble::Vanish() {
    std::erase(shown, Ref<SpeechBubble>(this));
    paper = speakerSeen = {};
}

void SpeechBubble::KeepSize(const Camera& camera) {
    if (!fixedSizeUI) return;
    // By the depth: a speaker in a corner is farther away, and his words would be larger than the others'.
    float depth = std::abs(camera.WorldToViewport(transform.Position()).z);
    Vector2 screen = Graphics::ScreenSize();
    float room = std::min(1.0f, 1.1f * screen.x / screen.y);  // less in a tall window
    transform.SetLocalScale(Vector3::One * depth * initialDist * room);
}

void SpeechBubble::KeepInsideScreen(const Camera& camera) {
    auto parent = object.Parent();
    Vector3 home = parent ? parent->transform.PointToWorld(initialLocalPosition) : initialLocalPosition;
    Vector3 seen = camera.WorldToViewport(home);
    if (parent) {
        constexpr float NARROW = 4;
        Vector3 feet = parent->transform.Position();
        speakerSeen = Seen(camera, feet, NARROW, home.y - feet.y);
    }
    bool isSeen = seen.z > 0 && (!parent || speakerSeen.Overlaps({0, 0, 1, 1}));
    background->object.SetActive(isSeen);
    if (!isSeen) {
        paper = {};
        return;
    }

    if (fixedSizeUI) seen.z /= 2;  // it looks the same, and does not sink into the ground below its speaker
    transform.SetPosition(camera.ViewportToWorld(seen));
    KeepSize(camera);
    if (parent) KeepOffSpeaker(camera, parent->transform.Position());
    Vector2 min = Vector2::One, max = Vector2::Zero;
    for (Vector3 corner : background->Area().Corners()) {
        Vector3 point = camera.WorldToViewport(corner);
        min = {std::min(min.x, point.x), std::min(min.y, point.y)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
    paper = Rect::FromCorners(min, max);
    max += Vector2{ButtonColumn(), BUBBLE_HEADROOM};
    min -= Vector2{DisplayColumn(std::min(max.y, 1.0f) - BUBBLE_HEADROOM), PencilRow()};
    auto inside = [](float place, float low, float high) {
        return Clamp01(place - (low < 0 ? low : std::max(high - 1, 0.0f)));
    };
    Vector3 place{inside(seen.x, min.x, max.x), inside(seen.y, min.y, max.y), seen.z};
    if (auto work = HeroAtWork(camera, parent ? &parent->transform : nullptr)) {
        Rect there{paper.x + place.x - seen.x, paper.y + place.y - seen.y, paper.width, paper.height};
        place.x += StepAside(there, *work, place.x - seen.x);
        place.x = inside(place.x, min.x + place.x - seen.x, max.x + place.x - seen.x);
    }
    paper.x += place.x - seen.x;
    paper.y += place.y - seen.y;
    constexpr float HURRY = 8;
    aside = Lerp(aside, WayToFreePlace(paper), Clamp01(HURRY * Time::RealDelta()));
    place += Vector3(aside.x, aside.y, 0);
    paper.x += aside.x;
    paper.y += aside.y;
    transform.SetPosition(camera.ViewportToWorld(place));
    if (parent && paper.width > 0) PointTail((seen.x - place.x) / paper.width);
}

// The shortest straight way to where it covers neither earlier words nor anybody who speaks, nor the hero.
Vector2 SpeechBubble::WayToFreePlace(Rect wanted) const {
    constexpr float GAP = 0.01f, DOWNWARDS = 2;  // its tail points down
    std::vector<Rect> taken;
    bool isEarlier = true;
    for (auto& other : shown) {
        if (!other) continue;
        if (other.Id() == Id()) {
            isEarlier = false;
            continue;
        }
        taken.push_back(other->speakerSeen);
        if (isEarlier) taken.push_back(other->paper);
    }
    auto isFree = [&](Vector2 way) {
        Rect there{wanted.x + way.x, wanted.y + way.y, wanted.width, wanted.height};
        return std::ranges::none_of(taken,
                                    [&](const Rect& one) { return one.width > 0 && one.Overlaps(there); });
    };
    if (isFree({})) return {};

    float left = DisplayColumn(wanted.Max().y), right = 1 - ButtonColumn();
    Vector2 best;
    float least = 2;
    for (const Rect& one : taken) {
        if (one.width <= 0) continue;
        for (Vector2 way : {Vector2{0, one.Max().y + GAP - wanted.y},
                            {0, one.y - GAP - wanted.Max().y},
                            {one.Max().x + GAP - wanted.x, 0},
                            {one.x - GAP - wanted.Max().x, 0}}) {
            Vector2 low = wanted.Min() + way, high = wanted.Max() + way;
            float length = way.Length() * (way.y < 0 ? DOWNWARDS : 1);
            bool fits =
                low.x >= left && high.x <= right && low.y >= PencilRow() && high.y <= 1 - BUBBLE_HEADROOM;
            if (!fits || length >= least || !isFree(way)) continue;
            least = length;
            best = way;
        }
    }
    return best;
}

// How far the paper goes to the side to show the hero at work: no farther than its tail still reaches.
float SpeechBubble::StepAside(Rect paper, Rect work, float moved) const {
    if (!paper.Overlaps(work) || side == Side::Left || side == Side::Right) return 0;
    float anchor = side == Side::Above ? TAIL_ABOVE : 1 - TAIL_ABOVE;
    float speaker = paper.x + anchor * paper.width - moved;
    bool isLeft = speaker < work.Center().x;
    float wanted = isLeft ? work.x - paper.Max().x : work.Max().x - paper.x;
    float end = TailEnd() * paper.width;
    float reach =
        isLeft ? std::min(speaker + end - paper.Max().x, 0.0f) : std::max(speaker - end - paper.x, 0.0f);
    // Little by little as the two meet, or it would jump.
    constexpr float MEETING = 0.08f;
    float common = std::min(paper.Max().y, work.Max().y) - std::max(paper.y, work.y);
    return (isLeft ? std::max(wanted, reach) : std::min(wanted, reach)) * Clamp01(common / MEETING);
}

// In widths of the paper, which curves away from a tail that is nearer to its end.
float SpeechBubble::TailEnd() const { return std::min(110 / background->Area().Width(), 0.5f); }

// Reckons on the bubble's own canvas, whose origin lies just above the speaker's head.
void SpeechBubble::KeepOffSpeaker(const Camera& camera, Vector3 speaker) {
    float depth = camera.WorldToViewport(transform.Position()).z;
    auto onCanvas = [&](Vector3 seen) {
        Vector3 point = transform.PointToLocal(camera.ViewportToWorld({seen.x, seen.y, depth}));
        return Vector2{point.x, point.y};
    };
    Rect screen =
        Rect::FromCorners(onCanvas({0, 0, 0}), onCanvas({1 - ButtonColumn(), 1 - BUBBLE_HEADROOM, 0}));
    Vector2 feet = onCanvas(camera.WorldToViewport(speaker));
    auto leftEdge = [&](float top) {
        float height = (top - screen.y) / screen.height * (1 - BUBBLE_HEADROOM);
        return screen.x + screen.width * DisplayColumn(height) / (1 - ButtonColumn());
    };

    // The side that it has is given some slack, or it would jump to and fro at the limit.
    auto fits = [&](Side wanted) {
        constexpr float SLACK = 30;
        Rect paper = PaperOn(wanted, feet);
        float beyond = wanted == Side::Above
                           ? paper.Max().y - screen.Max().y
                           : std::max(leftEdge(paper.Max().y) - paper.x, paper.Max().x - screen.Max().x);
        return beyond < (wanted == side ? SLACK : 0);
    };
    bool isBeside = side == Side::Left || side == Side::Right;
    // The hero is in the middle of the screen, so better not there.
    auto [inwards, outwards] =
        feet.x > screen.Center().x ? std::pair{Side::Left, Side::Right} : std::pair{Side::Right, Side::Left};
    if (fits(Side::Above))
        side = Side::Above;
    else if (!isBeside || !fits(side))
        side = fits(outwards) ? outwards : fits(inwards) ? inwards : Side::Below;

    Rectangle& paper = background->Area();
    paper.SetAnchoredPosition(PaperOn(side, feet).Min() + paper.Pivot() * paper.Size());
}

Rect SpeechBubble::PaperOn(Side wanted, Vector2 feet) const {
    constexpr float TAIL = 36;
    auto [width, height] = background->Area().Size();
    Vector2 face = feet * 0.35f;
    float gap = 0.6f * std::abs(feet.y) + TAIL;  // few are much wider than they are tall
    switch (wanted) {
        case Side::Left: return {face.x - gap - width, face.y - height / 2, width, height};
        case Side::Right: return {face.x + gap, face.y - height / 2, width, height};
        case Side::Below: return {feet.x - (1 - TAIL_ABOVE) * width, feet.y - TAIL - height, width, height};
        case Side::Above: break;
    }
    return {-TAIL_ABOVE * width, TAIL, width, height};
}

void SpeechBubble::PointTail(float aside) {
    struct Pose {
        Vector2 anchor, position;
        float degrees;
    };
    static const Pose poses[] = {
        {{TAIL_ABOVE, 0}, {0, 20}, 0},         // Above
        {{1, 0.5f}, {-20, -14}, 90},           // Left
        {{0, 0.5f}, {20, 14}, -90},            // Right
        {{1 - TAIL_ABOVE, 1}, {0, -20}, 180},  // Below
    };
    if (!tail) return;
    const Pose& pose = poses[size_t(side)];
    Vector2 anchor = pose.anchor;
    if (side == Side::Above || side == Side::Below) {
        anchor.x = std::clamp(anchor.x + aside, TailEnd(), 1 - TailEnd());
    }
    tail->SetAnchor(anchor);
    tail->SetAnchoredPosition(pose.position);
    tail->transform.SetLocalRotation(Quaternion::Euler(0, 0, pose.degrees));
}
