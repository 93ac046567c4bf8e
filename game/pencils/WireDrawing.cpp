/*
 * Makes a drawn stroke into a wire that carries power between terminals, or into a fuse that burns
 * toward something explosive. Complete() flattens the strokes, finds crossed wires and touched
 * terminals, and lets TestWireables() decide: a Stable wire powers its terminals and is saved, any
 * other is made to die by StepFrame(). Stable wires and the terminals they hold list each other,
 * and Disconnect() undoes these links. SetupDrawnWire() rebuilds a saved wire from its record and
 * skips the tests.
 */
#include "game/pencils/WireDrawing.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "engine/physics/Physics.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/foundation/Constants.h"
#include "game/pencils/PencilFeedback.h"
#include "game/pencils/PencilKind.h"
#include "game/pencils/Terminal.h"
#include "game/pencils/Wireable.h"
#include "game/progress/DrawnMesh.h"
#include "game/progress/LevelStateManager.h"

REFLECT(WireDrawing) {
    BASE(WorldDrawing);
    FIELD(wireState);
    FIELD(isFuse);
    OPERATION(LightFuse);
}

static constexpr float KNOB_HEIGHT = 3.7f;     // of a terminal, above the ground
static constexpr size_t MOST_FUSE_PIECES = 8;  // each burns for half a second, however finely it was drawn

static bool IsExplosive(const Ref<Terminal>& terminal) {
    return terminal && terminal->wireable && terminal->wireable->isExplosive;
}

static bool GoesOverExplosive(const std::shared_ptr<Line>& line) {
    return line->interactionObject && IsExplosive(line->interactionObject->GetComponent<Terminal>());
}

// Below the wire, at its own size.
static Ref<SceneObject> PutOnWire(SceneObject& wire, const char* path, Vector3 place) {
    auto original = Resources::Load<Template>(path);
    if (!original) return {};
    auto made = original->Instantiate(place);
    made->SetParent(&wire);
    return made;
}

void WireDrawing::ConnectToInput() {
    WorldDrawing::ConnectToInput();
    SwipeCounter::Swipes().Subscribe(this, [this](Inputs::GestureType swipe) { SetDirection(swipe); });
}

void WireDrawing::StepFrame() {
    WorldDrawing::StepFrame();
    // Complete() leaves a rejected wire in NoPower, and a neighbour can set Crossed; either state
    // lets the wire die here on its next step, and failed sees to it that this happens once.
    if (failed || wireState == WireState::Started || wireState == WireState::Stable) return;
    failed = true;
    Die();
}

// A wire hangs as high as the knobs, or it would slide off them when the camera moves. A fuse lies flat.
Vector3 WireDrawing::GetProjectedPosition(Vector3 screenPoint) {
    Ray ray = mainCamera->ScreenToRay(screenPoint.XY());
    float lift = std::ranges::any_of(lines, GoesOverExplosive) ? 0 : KNOB_HEIGHT;
    // The ray points down, so dividing by its negative y steps back toward the camera: with y at
    // -0.5 and a lift of 3.7 that is 7.4 back along the ray, which rises 3.7 and stays under the
    // same pixel.
    if (auto hit = Physics::Raycast(ray, mainCamera->farthest, LayerMaskConstants::Terrain))
        return hit->point + ray.direction * (lift / ray.direction.y);
    return VanishOffTheGround();
}

void WireDrawing::CreateEffectBounds() {
    if (isFuse) return;
    WorldDrawing::CreateEffectBounds();
    if (!effectBoundsInst || std::ranges::any_of(lines, GoesOverExplosive)) return;
    // It jolts what stands on the ground where the player sees it.
    Transform& volume = effectBoundsInst->transform;
    Vector3 sight = volume.Position() - mainCamera->transform.Position();
    // Slides the volume along the line of sight until it is 3.7 lower, so it covers the same spot
    // on the screen: from a camera 37 above it, a tenth of the sight is added.
    if (sight.y < 0) volume.Translate(sight * (KNOB_HEIGHT / -sight.y));
}

static bool IsAtKnob(const Line& line) {
    return line.interactionObject && line.interactionObject->GetComponent<Terminal>();
}

// Whether it stops short of a knob, and the other is there.
static bool GoesOnIn(const DrawingUtilities::Lines& stroke, const DrawingUtilities::Lines& other,
                     float distance) {
    // Only the first and last line count as ends, and one that is at a knob has arrived already.
    // The test is one-sided, so JoinLooseEnds() asks it both ways round.
    for (auto& end : {stroke.front(), stroke.back()}) {
        if (IsAtKnob(*end)) continue;
        for (auto& line : other)
            if (DrawingUtilities::Near(*line, *end, distance)) return true;
    }
    return false;
}

// Whoever lifts the finger between two knobs goes on from there, or comes from the other one.
static void JoinLooseEnds(std::vector<DrawingUtilities::Lines>& strokes, float distance) {
    // Each stroke is compared with those before it and appended to the first that fits. Erasing it
    // invalidates its iterator, so the search restarts; with one stroke fewer each time, it comes
    // to an end.
    for (size_t i = 1; i < strokes.size(); i++) {
        auto stroke = strokes.begin() + i;
        auto other = std::find_if(strokes.begin(), stroke, [&](auto& before) {
            return GoesOnIn(before, *stroke, distance) || GoesOnIn(*stroke, before, distance);
        });
        if (other == stroke) continue;
        other->insert(other->end(), stroke->begin(), stroke->end());
        strokes.erase(stroke);
        i = 0;  // others may meet it now
    }
}

// Strokes that were drawn apart become wires of their own.
void WireDrawing::SplitLinesByDistance(float distance) {
    wasSplit = true;
    std::vector<Strokes> groups;
    for (size_t i = 0; i < lines.size(); i++) {
        if (i == 0 || !DrawingUtilities::Near(*lines[i - 1], *lines[i], distance)) groups.emplace_back();
        groups.back().push_back(lines[i]);
    }
    bool isFuse = std::ranges::any_of(lines, GoesOverExplosive);  // it burns in the order of drawing
    if (!isFuse) JoinLooseEnds(groups, distance);
    auto manager = DrawingManager::instance;
    if (groups.size() < 2 || !manager) return;
    for (Strokes& group : groups) {
        auto piece = NewPiece(true);
        piece->lines = std::move(group);
        manager->AddToCurrentDrawings(piece);
    }
    // The pieces own the lines from here on. Emptied, this drawing could not become a wire even if
    // it were completed below, as Complete() destroys one without lines.
    lines.clear();
    CompleteFromThePower();
    DestroyDrawingObject();
}

// Each wire that is completed may bring the power that the next one needs.
void WireDrawing::CompleteFromThePower() {
    // A list apart from the manager's, because completing a wire can destroy it, and Disconnect()
    // then erases it from manager->wires in the middle of a walk.
    std::vector<Ref<WireDrawing>> open;
    for (auto& wire : DrawingManager::instance->wires)
        if (wire && !wire->completed) open.push_back(wire);
    for (auto& wire : open) wire->FindConnections();
    while (!open.empty()) {
        // Say B joins terminals 2 and 3, and A joins a source to 2. B touches no power yet, so A
        // goes first; its completion powers 2, and now B is found. If none touches power, the
        // first in line is completed all the same.
        auto next = std::ranges::find_if(open, [](auto& wire) { return wire->TouchesPower(); });
        if (next == open.end()) next = open.begin();
        auto wire = *next;
        open.erase(next);
        wire->Complete();
    }
}

void WireDrawing::Complete() {
    WorldDrawing::Complete();
    if (lines.empty()) return DestroyDrawingObject();
    // The order matters: crossings need the flattened lines, both wires' self-crossings are taken
    // out of them, and TestWireables() judges by the wires and terminals found.
    LayOnGround();
    selfCrossedPoints = transformedLines.WithItself();
    CheckOtherWires();
    if (connectedTerminals.empty()) FindConnections();
    TestWireables();
    if (wireState == WireState::Stable) return WireCompleteAudio();
    if (pencilEffect) pencilEffect->effectDirection = GetDirection();
}

void WireDrawing::LayOnGround() {
    float scale = transform.LocalScale().x;
    // A scale of zero in y drops the height, so two wires cross where they do so seen from
    // straight above, even if one hangs higher.
    transformedLines = Crossings(lines, Crossings::Plane::Ground,
                                 Matrix::Placement(transform.Position(), {}, {scale, 0, scale}));
}

void WireDrawing::CheckOtherWires() {
    crossedPoints.clear();
    if (wireState == WireState::Crossed || !DrawingManager::instance) return;
    for (auto& other : DrawingManager::instance->wires) {
        if (!other || other.Get() == this || !other->completed || other->destroy) continue;
        std::vector<Vector3> points = transformedLines.With(other->transformedLines);
        // A place where either wire crosses itself does not count as a meeting of the two; without
        // another one left, they are not connected.
        std::erase_if(points, [&](Vector3 point) {
            return std::ranges::count(selfCrossedPoints, point) +
                   std::ranges::count(other->selfCrossedPoints, point);
        });
        if (points.empty()) continue;
        connectedWires.push_back(other);
        crossedPoints.insert(crossedPoints.end(), points.begin(), points.end());
    }
}

// The terminals that the stroke went over, then those of the things that it went over.
void WireDrawing::FindConnections() {
    // Order counts: the first terminal sets the colour in TestWireables() and is the first to be
    // saved. Duplicates are dropped, as a stroke can have many lines over one knob.
    auto add = [&](Ref<Terminal> terminal) {
        if (terminal && std::ranges::count(connectedTerminals, terminal) == 0)
            connectedTerminals.push_back(terminal);
    };
    for (auto& line : lines)
        if (line->interactionObject) add(line->interactionObject->GetComponent<Terminal>());
    for (auto& line : lines)
        if (auto thing =
                line->interactionObject ? line->interactionObject->GetComponent<Wireable>() : nullptr)
            std::ranges::for_each(thing->terminals, add);
}

bool WireDrawing::TouchesPower() const {
    return std::ranges::any_of(connectedTerminals, [](auto& terminal) {
        return terminal && terminal->wireable && (terminal->powerSource || terminal->powered.Get());
    });
}

void WireDrawing::TestWireables() {
    // Set ahead of the tests, so that each early return below leaves a wire that StepFrame() lets
    // die.
    wireState = WireState::NoPower;
    auto& terminals = connectedTerminals;
    bool onlyExplosive = terminals.size() == 1 && IsExplosive(terminals[0]);
    // Two terminals or two crossed wires are the least, except for a fuse, which needs just its
    // one explosive terminal; one terminal and one crossed wire do not suffice.
    if (terminals.size() <= 1 && connectedWires.size() <= 1 && !onlyExplosive) return;
    if (std::ranges::any_of(terminals, [](auto& terminal) { return !terminal || !terminal->wireable; }))
        return;
    if (std::ranges::any_of(connectedWires, [](auto& wire) { return !wire; })) return;

    auto colorOf = [](auto& wire) { return PalloColors::GetEnumFromColor(wire->lineColor); };
    PalloColor color = terminals.empty() ? colorOf(connectedWires[0]) : terminals[0]->palloColor;
    if (std::ranges::any_of(terminals, [&](auto& terminal) { return terminal->palloColor != color; })) {
        PencilFeedback::HeroSays("Drawing/TwoColors");
        return ShortCircuit();
    }
    if (std::ranges::any_of(connectedWires,
                            [&](auto& wire) { return colorOf(wire) != color || wire->isFuse; }))
        return ShortCircuit();
    if (!TouchesPower() && connectedWires.empty()) return AskForPower();

    if (onlyExplosive) {
        if (!connectedWires.empty()) return ShortCircuit();
        // Comes before BecomeStable(), which then colours and saves the new pieces and leaves out
        // the glow because isFuse is set.
        BecomeFuse();
    }
    BecomeStable(PalloColors::GetColorFromEnum(color));
}

void WireDrawing::AskForPower() {
    outcome = Outcome::TakenUp;  // nothing else is wrong with it
    // TestWireables() has turned away terminals without a wireable, so it can be used unchecked
    // here. A machine that answers "Start" decides which line the hero speaks.
    bool isDynamoAsleep = std::ranges::any_of(connectedTerminals, [](auto& terminal) {
        return terminal->wireable->wireableFSM && terminal->wireable->wireableFSM->Answers("Start");
    });
    PencilFeedback::HeroSays(isDynamoAsleep ? "Drawing/NoPower" : "Drawing/Needs_Wire_2");
}

void WireDrawing::ShortCircuit() {
    outcome = Outcome::TakenUp;  // it is seen to burn through
    // This wire is still in NoPower, so both it and those it crossed die on their next
    // StepFrame().
    for (auto& wire : connectedWires) wire->wireState = WireState::Crossed;
}

void WireDrawing::BecomeFuse() {
    isFuse = true;
    object.name = "WireFuse";
    decayColor = PalloColors::FuseLineDecay;
    CreateFuseInteractable();
}

void WireDrawing::BecomeStable(Color color) {
    wireState = WireState::Stable;
    outcome = Outcome::TakenUp;
    SetLinesColor(color);
    SetParticleColors();
    for (auto& wire : connectedWires) wire->connectedWires.push_back(this);
    for (Vector3 point : crossedPoints) PutOnWire(object, "Things/WireCrossing", point);
    drawnFileName = CreateSaveDrawnMesh();
    CarryPower();
}

void WireDrawing::PowerTerminals() {
    for (auto& terminal : connectedTerminals)
        if (terminal) terminal->Connect(this);
}

void WireDrawing::CarryPower() {
    // Power goes in first, as the subscription below destroys the wire at the first false from any
    // terminal.
    PowerTerminals();
    for (auto& terminal : connectedTerminals)
        if (terminal)
            streams += terminal->powered.Subscribe(this, [this](bool powered) {
                if (!powered) DestroyDrawingObject();
            });
}

void WireDrawing::SetParticleColors() {
    auto glow = effectParticleSystem && !isFuse ? effectParticleSystem->Child(1) : nullptr;
    auto system = glow ? glow->GetComponent<ParticleSystem>() : nullptr;
    if (system && !system->colors.empty()) system->colors[0] = WithAlpha(lineColor, system->colors[0].a);
}

void WireDrawing::WireCompleteAudio() {
    auto body = object.GetOrAddComponent<Body>();
    body->SetKinematic(true);
    body->SetGravity(false);
    if (auto sounds = FMODController::Instance())
        audioEffectInstance = sounds->PlayAndAttach(
            isFuse ? AudioReference::BarrelFuseBurnLoop : kind->effectSound, &object, body);
}

// Its lines become a chain of pieces, from the explosive thing to the free end.
void WireDrawing::CreateFuseInteractable() {
    auto atExplosive = std::ranges::find_if(lines, GoesOverExplosive);
    // From here on points.front() is to be the explosive end. Of ten lines, an explosive one at
    // index 7 is past the half, 5, so the points are reversed; at index 2 they stay.
    bool isFuseForward = atExplosive == lines.end() || atExplosive == lines.begin() ||
                         size_t(atExplosive - lines.begin()) < lines.size() / 2;
    std::vector<Vector3> points = AbstractPoints();
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (!isFuseForward) std::ranges::reverse(points);
    CreateFuseEnd(points.back());
    CreateFuseEnd(points.front());

    lines.clear();
    // Whole-number division spreads the segments: 20 over 8 pieces are cut at 0, 2, 5, 7, 10, 12,
    // 15, 17 and 20. The last + 1 below gives neighbours a common point, so no gap shows. A single
    // point still makes one piece.
    size_t segments = points.size() - 1, pieces = std::clamp<size_t>(segments, 1, MOST_FUSE_PIECES);
    for (size_t i = 0; i < pieces; i++) {
        auto piece = std::make_shared<Line>(lineShader, lineColor, thickness, lineMeshType, transform);
        piece->LoadVector3List(
            {points.begin() + i * segments / pieces, points.begin() + (i + 1) * segments / pieces + 1});
        piece->Complete();
        lines.push_back(piece);
    }
    Dress(lines);
    SetLinesShader(Resources::Load<Shader>("Shaders/Pencils/Fuse"));
    if (effectParticleSystem) effectParticleSystem->Destroy();  // a cord does not crackle
}

void WireDrawing::CreateFuseEnd(Vector3 point) {
    auto end = PutOnWire(object, "Things/FuseEnd", transform.PointToWorld(point));
    if (!end) return;
    end->GetOrAddComponent<ContactStreams>()->TriggerEntered().Subscribe(
        this, [this](const Ref<Collider>& other) {
            auto fire = PencilEffect::ActiveOn(other->object, DrawingType::Fire);
            if (!fire) fire = PencilEffect::ActiveOn(other->object, DrawingType::Firebomb);
            if (!fire) return;
            fire->worldDrawing->outcome = Outcome::TakenUp;
            LightFuse();
        });
}

void WireDrawing::LightFuse() {
    if (isFuse && !lines.empty()) StartRoutine(Burn());
}

void WireDrawing::TellExplosive(const char* event) const {
    auto explosive = std::ranges::find_if(connectedTerminals, IsExplosive);
    if (explosive == connectedTerminals.end()) return;
    if (auto machine = (*explosive)->wireable->wireableFSM) machine->SendEvent(event);
}

Routine WireDrawing::Burn() {
    auto burn = [&](size_t piece, float seconds) {
        lines[piece]->Die(lineDeathType, decayColor, seconds, 1, center);
    };
    auto tip = [&] { return transform.PointToWorld(lines.back()->abstractPoints.back()); };
    auto root = [&] { return transform.PointToWorld(lines.back()->abstractPoints.front()); };
    if (!spark) spark = PutOnWire(object, "Things/FuseSpark", tip());
    if (spark) spark->transform.SetLocalScale(Vector3::One);  // particles go by their own scale alone

    TellExplosive("FuseLit");
    // Pieces overlap by half: the last gets half of fadeTime, while the one before it starts along
    // with it on the full time and so has half left when its turn comes. With fadeTime at 1 they
    // vanish at 0.5, 1.0, 1.5 and so on.
    burn(lines.size() - 1, fadeTime / 2);
    while (lines.size() > 1) {
        size_t count = lines.size();
        burn(count - 2, fadeTime);
        // Burn() removes no line itself; it waits a frame at a time for the size to drop. The
        // factor 2 / fadeTime brings the spark from tip to root in the half that a piece takes.
        for (float lit = Time::Now(); lines.size() == count;) {
            if (spark) spark->transform.SetPosition(Lerp(tip(), root(), (Time::Now() - lit) * 2 / fadeTime));
            co_await NextFrame();
        }
    }
    // Once the wire has been taken away during the wait, nothing may go off any more. Otherwise
    // the explosive is told while still connected.
    if (removed) co_return;
    TellExplosive(Constants::FuseInteractionEvent);
    DestroyDrawingObject();
}

void WireDrawing::Disconnect() {
    if (removed) return;
    removed = true;
    // First of all, or the loss of power caused below could come back through the subscriptions of
    // CarryPower() and destroy the wire anew.
    streams.Dispose();
    Ref<WireDrawing> self = this;
    for (auto& wire : connectedWires) {
        if (!wire) continue;
        // Passes on its fate: neighbours of a wire that ends as Crossed or NoPower die too on
        // their next step, those of a Stable one stay.
        wire->wireState = wireState;
        std::erase(wire->connectedWires, self);
    }
    for (auto& terminal : connectedTerminals)
        if (terminal) std::erase(terminal->connectedDrawings, self);
    // After the loop above, so whatever reacts to the lost power no longer finds this wire in a
    // terminal's list. Sources keep their power.
    for (auto& terminal : connectedTerminals)
        if (terminal && terminal->wireable && !terminal->powerSource) terminal->wireable->powered = false;
    if (auto manager = DrawingManager::instance) {
        auto listed = std::ranges::find(manager->wires, self);
        if (listed != manager->wires.end()) manager->wires.erase(listed);
    }
    // The saved file goes only if the wire ended in play; when its object is merely torn down, the
    // file stays for the next loading.
    if (!onDestroyed && LevelStateManager::Enabled && !drawnFileName.empty())
        LevelStateManager::Instance().DeleteWireMesh(drawnFileName);
}

void WireDrawing::DestroyDrawingObject() {
    Disconnect();
    WorldDrawing::DestroyDrawingObject();
}

void WireDrawing::OnDestroy() {
    onDestroyed = true;
    if (!object.IsUnloading()) Disconnect();
}

std::string WireDrawing::CreateSaveDrawnMesh() const {
    if (!LevelStateManager::Enabled) return {};
    DrawnMesh record;
    record.color = int(PalloColors::GetEnumFromColor(lineColor));
    record.position = transform.Position();
    record.scale = transform.LocalScale();
    for (auto& line : lines) record.linePoints.push_back(line->abstractPoints);
    for (auto& terminal : connectedTerminals) {
        auto thing = terminal ? terminal->object.GetComponentInParent<Wireable>() : nullptr;
        if (!thing) continue;
        // Names go in the order found, repeats included: terminals on Dynamo, Lamp and Lamp give
        // begin Dynamo, end Lamp, further Lamp. An empty end is part of how SetupDrawnWire() knows
        // a fuse.
        if (record.connectedBegin.empty())
            record.connectedBegin = thing->object.name;
        else if (record.connectedEnd.empty())
            record.connectedEnd = thing->object.name;
        else
            record.connectedFurther.push_back(thing->object.name);
    }
    std::string path = DrawnMesh::NewPath(record.position);
    if (record.Save(path)) return record.FileName();
    LOG_WARNING("The wire {0} could not be saved", path);
    return {};
}

// A saved wire knows only the things' names, and a thing may have several terminals, each named once.
void WireDrawing::ReconnectTo(const std::string& thingName, const std::vector<Vector3>& way) {
    auto thing = thingName.empty() ? nullptr : Find::ByName(thingName);
    if (!thing) return;
    auto terminals = thing->GetComponentsInChildren<Terminal>();
    // Leaves out those taken by an earlier name, so the same name twice yields two terminals; of
    // the rest, the nearest to any point of the wire wins.
    std::erase_if(terminals, [this](auto& one) { return std::ranges::count(connectedTerminals, one) > 0; });
    auto distance = [&](const Ref<Terminal>& terminal) {
        float least = INFINITY;
        for (Vector3 point : way) least = std::min(least, Distance(point, terminal->transform.Position()));
        return least;
    };
    if (!terminals.empty()) connectedTerminals.push_back(std::ranges::min(terminals, {}, distance));
}

void WireDrawing::SetupDrawnWire(const DrawnMesh& stored, Ref<SceneObject> parent) {
    Vector3 place = stored.position;
    object.name = Format(Constants::LevelState_WireObjectName, int(place.x), int(place.y), int(place.z));
    object.SetParent(parent);
    lineColor = PalloColors::GetColorFromEnum(PalloColor(stored.color));
    for (auto& points : stored.linePoints) {
        if (points.empty() || !CreateNewLine()) continue;
        currentLine->AddSinglePoint(points[0]);
        for (size_t i = 1; i < points.size(); i++) currentLine->AddSegment(points[i - 1], points[i]);
    }
    // Marked finished by hand, because a saved wire passed its tests when drawn and does not go
    // through Complete() again.
    completed = true;
    transform.SetPosition(place);
    transform.SetLocalScale(stored.scale);
    wireState = WireState::Stable;
    drawnFileName = stored.FileName();

    LoadTemplates();
    CreateEffectBounds();
    SetParticleColors();
    Dress(lines);
    LayOnGround();

    std::vector<Vector3> way = AbstractPoints();
    for (Vector3& point : way) point = transform.PointToWorld(point);
    for (auto& name : {stored.connectedBegin, stored.connectedEnd}) ReconnectTo(name, way);
    for (auto& name : stored.connectedFurther) ReconnectTo(name, way);
    // A fuse is known by its single explosive terminal and the empty end; its pieces and ends are
    // made anew.
    bool isFromKeg = connectedTerminals.size() == 1 && IsExplosive(connectedTerminals[0]);
    if (stored.connectedEnd.empty() && isFromKeg && !lines.empty()) {
        BecomeFuse();
    } else {
        CheckOtherWires();
        for (auto& wire : connectedWires) wire->connectedWires.push_back(this);
    }
    PowerTerminals();
}
