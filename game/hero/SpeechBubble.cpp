/*
 * Fits a paper to its words, then in each late frame turns it to the camera, scales it by depth
 * and, if it places itself, finds room for it on the screen. KeepInsideScreen measures the
 * speaker, MovePaper has SpeechPlace choose a spot among the sights that WhatElseIsSeen gathers,
 * LayPaper brings the result back into the world and PointTail aims at the speaker. The bubbles
 * share the list of those shown, in the order in which they appeared, and a later one keeps off
 * the papers of earlier ones.
 */
#include "game/hero/SpeechBubble.h"

#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Text.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/FiguresInView.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/Rararadi.h"
#include "game/level/Speaker.h"
#include "game/menus/widgets/LocalizedText.h"
#include "game/pencils/WorldDrawing.h"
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

// How much it matters that no words lie over it. Rather over several things than over the edge of other
// words.
static constexpr float WORDS = 24, DISPLAY = 24, SPEAKER = 24, HERO = 18, FOE = 10, LISTENER = 6, FIND = 3.6f,
                       HEROS_WAY = 3, DRAWING = 3, THING = 2;

// The margin is 2 percent of the shorter side, the same all round: 21.6 pixels on a screen of 1920
// by 1080.
static Rect ScreenWithoutTornEdge() {
    constexpr float EDGE = 0.02f;
    Vector2 screen = Graphics::ScreenSize();
    float edge = EDGE * std::min(screen.x, screen.y);
    return {edge, edge, screen.x - 2 * edge, screen.y - 2 * edge};
}

// A figure of 200 by 300 pixels needs 24000 of its 60000 on the screen. One that is larger than
// the screen is measured against the screen, or a close speaker could never pass.
static bool IsMostlySeen(const Rect& figure) {
    constexpr float ENOUGH = 0.4f;
    Vector2 screen = Graphics::ScreenSize();
    float width = std::min(figure.Max().x, screen.x) - std::max(figure.x, 0.0f);
    float height = std::min(figure.Max().y, screen.y) - std::max(figure.y, 0.0f);
    return width > 0 && height > 0 &&
           width * height >= ENOUGH * std::min(figure.width * figure.height, screen.x * screen.y);
}

static std::string FillIn(const std::string& pattern, std::vector<std::string> texts) {
    // Fewer texts are filled up with empty ones, so the six accesses below are valid; a seventh
    // text is dropped.
    texts.resize(6);  // more than a bubble has room for
    return Format(pattern, texts[0], texts[1], texts[2], texts[3], texts[4], texts[5]);
}

void SpeechBubble::OnCreate() {
    SetText("");
    object.AddComponent<DynamicLocalizationObject>()->OnRefresh = [this] { RefreshLocalization(); };
}

// Kept because LayPaper moves the transform itself, after which its own position no longer tells
// where the speaker's head is.
void SpeechBubble::OnStart() { initialLocalPosition = transform.LocalPosition(); }

void SpeechBubble::SetLocalizedText(std::string term) {
    // The term is held by value, as the function outlives this call and runs again at each
    // refresh.
    retranslate = [this, term] { SetText(Localization::Get(term)); };
    retranslate();
}

void SpeechBubble::SetLocalizedText(std::string term, std::string name) {
    SetLocalizedText(std::move(term), std::vector{std::move(name)});
}

void SpeechBubble::SetLocalizedText(std::string term, std::vector<std::string> arguments) {
    // The arguments are copied, so a refresh translates the term anew but fills in the names as
    // they were at the call.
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
    // The words are measured with the paper at its largest, so that the size left by the text
    // before has no part in it. Words of 300 by 40 then want 420 by 140, and get 420 by 150
    // because of the smallest height.
    paper.SetSize(LARGEST);
    Vector2 wanted = MARGINS + Vector2{speechText->RenderedWidth(), speechText->RenderedHeight()};
    paper.SetSize({std::clamp(wanted.x, SMALLEST.x, LARGEST.x), std::clamp(wanted.y, SMALLEST.y, LARGEST.y)});
}

void SpeechBubble::RefreshLocalization() {
    if (retranslate) retranslate();
}

void SpeechBubble::Show() {
    // A bubble that is already visible keeps its turn. One that was hidden goes to the end, even
    // if its old entry has not been removed yet, so it is never listed twice.
    if (!uiElement->IsVisible()) {
        std::erase(shown, Ref<SpeechBubble>(this));
        shown.push_back(this);
    }
    uiElement->Show();
}

void SpeechBubble::Hide() { uiElement->Hide(); }

// Mirrors whatever the scale is now, so a second call undoes the first.
void SpeechBubble::FlipHorizontal() {
    for (Transform* part : {&background->transform, &speechText->transform})
        part->SetLocalScale(part->LocalScale() * Vector3(-1, 1, 1));
}

void SpeechBubble::OnLateFrame() {
    auto camera = Camera::Main();
    if (!camera) return;
    transform.SetRotation(camera->transform.Rotation());
    // This sets the size for bubbles that do not place themselves; for the others KeepInsideScreen
    // does it again once the depth has changed.
    KeepSize(*camera);
    if (!autoPositionInsideScreen) return;
    if (uiElement->IsVisible())
        KeepInsideScreen(*camera);
    else
        Vanish();
}

void SpeechBubble::OnDisable() { Vanish(); }

// Leaving the list frees the room for later speakers. It may run each frame while the bubble is
// hidden, as a repeat changes nothing.
void SpeechBubble::Vanish() {
    std::erase(shown, Ref<SpeechBubble>(this));
    ForgetPlace();
}

void SpeechBubble::ForgetPlace() {
    // An empty paper tells MovePaper to look at once and to jump there rather than glide, and an
    // empty reach starts the measuring of the speaker anew.
    paper = speakerSeen = reach = {};
    place.Forget();
}

void SpeechBubble::KeepSize(const Camera& camera) {
    if (!fixedSizeUI) return;
    // By the depth: a speaker in a corner is farther away, and his words would be larger than the others'.
    float depth = std::abs(camera.WorldToViewport(transform.Position()).z);
    Vector2 screen = Graphics::ScreenSize();
    // From a ratio of about 0.91 upwards this is 1. A window of 1080 by 1920 gives 0.62.
    float room = std::min(1.0f, 1.1f * screen.x / screen.y);  // less in a tall window
    auto parent = object.Parent();
    Vector3 scale = parent ? parent->transform.Scale() : Vector3::One;
    // The division below would fail for a parent that is flat in any direction, so the last scale
    // stays.
    if (scale.x * scale.y * scale.z == 0) return;  // it grows out of nothing
    // A small thing speaks as loudly as a large one.
    transform.SetLocalScale(Vector3{1 / scale.x, 1 / scale.y, 1 / scale.z} * depth * initialDist * room);
}

bool SpeechBubble::IsHeros() const {
    auto hero = Player::instance;
    return hero && object.Parent() == Ref<SceneObject>(&hero->object);
}

// His drawing leans back, and so its feet stand before him.
static Rect HeroSeen(const FiguresInView& figures) {
    constexpr float ABOVE_HEAD = 2;
    auto hero = Player::instance;
    Vector3 feet = hero->footOffset->transform.Position();
    // The height comes from his middle and not from footOffset, which gives only the place on the
    // ground. With a walkTargetOffset of 3 the figure is 2 * 3 + 2 = 8 high.
    feet.y = hero->transform.Position().y - hero->walkTargetOffset;
    return figures.Upright(feet, 2 * hero->walkTargetOffset + ABOVE_HEAD);
}

static Rect HeroAndWhatHeFaces(const FiguresInView& figures) {
    constexpr float HEIGHT = 14;
    auto hero = Player::instance;
    return figures.Upright(hero->transform.Position() - Vector3::Up * hero->walkTargetOffset, HEIGHT);
}

static Rect SeenOf(const SceneObject& speaker, Vector3 head, const FiguresInView& figures) {
    if (speaker.GetComponent<Player>()) return HeroSeen(figures);
    Vector3 place = speaker.transform.Position();
    Rect whole = figures.Whole(speaker, head.y - place.y);
    auto voice = speaker.GetComponent<Speaker>();
    // For a voice that hovers, the part of the picture below that height is cut off, so that
    // neither the paper nor the test of being seen counts it as the speaker.
    if (!voice || voice->hovers == 0) return whole;
    float low = figures.Pixel(place + Vector3::Up * voice->hovers).y;
    return Rect::FromCorners({whole.x, std::max(whole.y, low)}, whole.Max());
}

bool SpeechBubble::ShowsWordsOf(const SceneObject& speaker, Vector3 head) {
    auto camera = Camera::Main();
    // Without a camera nothing can be measured, and the words are not held back.
    if (!camera) return true;
    FiguresInView figures(*camera);
    return figures.Pixel(head).z > 0 && IsMostlySeen(SeenOf(speaker, head, figures));
}

void SpeechBubble::KeepInsideScreen(const Camera& camera) {
    auto parent = object.Parent();
    // Worked out from the first local position, since the transform still stands where LayPaper
    // put it in the last frame.
    Vector3 home = parent ? parent->transform.PointToWorld(initialLocalPosition) : initialLocalPosition;
    FiguresInView figures(camera);
    Vector3 head = figures.Pixel(home);
    // Without a parent one pixel at the head stands for the speaker, and the share that is seen is
    // not asked for.
    Rect speaker = parent ? SeenOf(*parent, home, figures) : Rect{head.x, head.y, 1, 1};
    bool isSeen = head.z > 0 && !Overlays::Cover(object) && (!parent || IsMostlySeen(speaker));
    // Only the background is switched off. The bubble itself stays on, or its late frame would not
    // run and could not bring the words back.
    background->object.SetActive(isSeen);
    if (!isSeen) return ForgetPlace();
    // His words would dance with the flames that he breathes. He grows smaller as he flies away.
    float depth = head.z;
    // Pixels times depth do not change with distance: 100 pixels at depth 20 are 2000, which at
    // depth 40 give 50 pixels again.
    Rect seen{(speaker.x - head.x) * depth, (speaker.y - head.y) * depth, speaker.width * depth,
              speaker.height * depth};
    // The reach only grows until ForgetPlace empties it, so a speaker's movements do not push the
    // paper to and fro.
    reach = reach.width > 0 ? DrawingUtilities::MergeRectangle(reach, seen) : seen;
    speakerSeen = {head.x + reach.x / depth, head.y + reach.y / depth, reach.width / depth,
                   reach.height / depth};

    // Nearer it looks the same, and does not sink into the ground below its speaker, however far away he is.
    constexpr float BEFORE_THE_GROUND = 30;
    // A head at depth 40 puts the bubble at 20, one at 100 puts it at 30. The pixel on the screen
    // stays the same.
    if (fixedSizeUI) head.z = std::min(head.z / 2, BEFORE_THE_GROUND);
    transform.SetPosition(camera.ScreenToWorld(head));
    // The depth has just changed, so the scale must follow before unit is measured from it.
    KeepSize(camera);
    // How many pixels one unit of the bubble covers. The methods below use it to go between the
    // screen and the paper's own measures.
    float unit = (figures.Pixel(transform.PointToWorld({1, 0, 0})) - head).x;
    MovePaper(head.XY(), unit, figures);
    LayPaper(camera, head, unit);
}

void SpeechBubble::MovePaper(Vector2 head, float unit, const FiguresInView& figures) {
    constexpr float HURRY = 8;
    constexpr int A_GLANCE = 4;  // frames: looking at all that is seen takes time, and little changes
    Vector2 size = background->Area().Size() * unit;
    // An empty paper cannot wait for the next look, as there is no place yet to keep.
    if (paper.width <= 0 || Time::Frame() >= nextLook) {
        nextLook = Time::Frame() + A_GLANCE;
        Rect found =
            place.Find(speakerSeen, head.x, size, unit, ScreenWithoutTornEdge(), WhatElseIsSeen(figures));
        // Kept as a distance from the head, so that between two looks the paper goes along with
        // the speaker.
        wanted = found.Min() - head;
    }
    // Farther off it would sweep over whatever lies between.
    bool glides = paper.width > 0 && Distance(offset, wanted) < size.y;
    offset = glides ? Lerp(offset, wanted, HURRY * Time::RealDelta()) : wanted;
    paper = SpeechPlace::MovedInto(ScreenWithoutTornEdge(),
                                   {head.x + offset.x, head.y + offset.y, size.x, size.y});
    offset = paper.Min() - head;  // his head may leave the screen faster than his words follow
}

// The bubble grows out of the point of its paper that is nearest to the speaker, where its tail is.
void SpeechBubble::LayPaper(const Camera& camera, Vector3 head, float unit) {
    Vector2 low = paper.Min(), high = paper.Max();
    // The head itself if it lies within the paper, else the nearest point on its edge. Moving the
    // transform there makes this the point from which the bubble scales.
    Vector2 tip{std::clamp(head.x, low.x, high.x), std::clamp(head.y, low.y, high.y)};
    transform.SetPosition(camera.ScreenToWorld({tip.x, tip.y, head.z}));
    Rectangle& area = background->Area();
    // From the tip to the lower left corner, then on to the pivot, in units of the bubble. With
    // the corner 200 pixels left of the tip, a unit of 2 pixels, a width of 400 units and a pivot
    // of 0.5 that is -100 + 200 = 100.
    area.SetAnchoredPosition((low - tip) / unit + area.Pivot() * area.Size());
    if (tail) PointTail(head.XY(), unit);
}

// What the player wants to see besides these words. Those who speak later make room themselves.
std::vector<SpeechPlace::Sight> SpeechBubble::WhatElseIsSeen(const FiguresInView& figures) const {
    using Kind = SpeechPlace::Kind;
    std::vector<SpeechPlace::Sight> sights{{speakerSeen, SPEAKER}};
    auto add = [&](const Rect& area, float worth, Kind kind = Kind::Figure) {
        // Empty areas are dropped here, so bubbles without a place and displays that show nothing
        // need no test of their own.
        if (area.width > 0) sights.push_back({area, worth, kind});
    };
    // A tail across somebody would seem to end there.
    auto keepTailOff = [&](const Rect& body) {
        // The middle half of the body, worth nothing: the paper may cover it at no cost, but as
        // Words it makes a tail across it dear.
        add({body.x + body.width / 4, body.y, body.width / 2, body.height}, 0, Kind::Words);
    };
    for (const Rect& area : Canvas::SeenBeforeWorld()) add(area, DISPLAY, Kind::Other);
    if (auto display = GamePlayController::Instance())
        add(display->PlaceOfTitleAside(), DISPLAY, Kind::Other);
    bool isEarlier = true;
    // The papers of those before this one count, those after it do not. Otherwise two bubbles
    // would each give way to the other. The speakers of both kinds count.
    for (auto& other : shown) {
        if (!other) continue;
        if (other.Id() == Id()) {
            isEarlier = false;
            continue;
        }
        add(other->speakerSeen, LISTENER);
        keepTailOff(other->speakerSeen);
        if (isEarlier) add(other->paper, WORDS, Kind::Words);
    }
    auto foe = MainCamera::instance ? MainCamera::instance->Foe() : nullptr;
    auto foesVoice = foe ? foe->GetComponentInChildren<Speaker>() : nullptr;
    if (foesVoice) add(figures.Whole(*foe, foesVoice->height), FOE);
    // The hero's own bubble already has him as its speaker, in the first sight.
    if (Player::instance && !IsHeros()) {
        Rect hero = HeroAndWhatHeFaces(figures);
        add(hero, HERO);
        keepTailOff(HeroSeen(figures));
        if (foe)
            add({hero.x - hero.width, hero.y - hero.height / 2, 3 * hero.width, 1.5f * hero.height},
                HEROS_WAY, Kind::Other);
    }
    for (const Rect& find : figures.Finds()) add(find, FIND, Kind::Other);
    for (const Rect& thing : figures.Things(bool(foe))) add(thing, THING);
    if (auto manager = DrawingManager::instance)
        for (auto& drawing : manager->object.GetComponentsInChildren<WorldDrawing>())
            if (drawing->drawingType != DrawingType::Wire)  // which stays, wherever one looks from
                add(drawing->screenBounds, DRAWING, Kind::Other);
    return sights;
}

void SpeechBubble::PointTail(Vector2 head, float unit) {
    struct Pose {
        Vector2 anchor, position;
        float degrees;
    };
    // Keeps the tail off the round ends. At most a half, so that on a narrow paper the lower bound
    // below does not pass the upper one.
    float end = std::min(SpeechPlace::ROUND_END / background->Area().Width(), 0.5f);
    float along = std::clamp((head.x - paper.x) / paper.width, end, 1 - end);
    Pose pose{{along, 0}, {0, 20}, 0};  // down to him
    // With the head above the paper's lower edge, the tail must leave by the top or a side. Below
    // that edge the pose set above holds.
    if (head.y > paper.y) {
        bool isBeside = head.x < paper.x || head.x > paper.Max().x;  // else it may touch him on its way there
        // A speaker beside the paper must be wholly above it for the tail to leave by the top;
        // otherwise the side is nearer. In the same column the middles decide.
        bool isBelow = isBeside ? speakerSeen.y > paper.Max().y : speakerSeen.Center().y > paper.Center().y;
        if (isBelow)
            pose = {{along, 1}, {0, -20}, 180};
        else if (head.x > paper.Max().x)
            pose = {{1, 0.5f}, {-20, -14}, 90};
        else if (head.x < paper.x)
            pose = {{0, 0.5f}, {20, 14}, -90};
    }
    // It grows towards a speaker who is farther away than usual, or it would point at whoever stands between.
    // Its open end grows, too, and stays in the paper.
    constexpr float LONGEST = 8, OPEN_END = 16, OUTLINED_IN_PAPER = 4;
    Vector2 apart = SpeechPlace::Apart(paper, speakerSeen);
    float gap = std::max(apart.x, apart.y) / unit;
    // Only the part beyond the open end has to bridge the gap. With a tail 66 high and a gap of 96
    // that is (96 + 4) / (66 - 16) = 2. It is never shorter than drawn.
    float length = std::clamp((gap + OUTLINED_IN_PAPER) / (tail->Height() - OPEN_END), 1.0f, LONGEST);
    Quaternion turn = Quaternion::Euler(0, 0, pose.degrees);
    Vector2 inwards = (turn * Vector3::Up).XY();
    tail->SetAnchor(pose.anchor);
    // At length 2 the tail moves 16 units further into the paper, which makes up for the growth of
    // its open end.
    tail->SetAnchoredPosition(pose.position + inwards * (OPEN_END * (length - 1)));
    tail->transform.SetLocalRotation(turn);
    tail->transform.SetLocalScale({1, length, 1});
}
