// A pencil drawing from its first stroke to its landing. WorldDrawingEffect.cpp goes on from there.
#include "game/pencils/WorldDrawing.h"

#include <algorithm>
#include <limits>

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/core/Text.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Physics.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/Scenery.h"
#include "engine/ui/Overlays.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/DrawBarPanel.h"
#include "game/gameplay_ui/hud/HeartBar.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/hero/Inputs.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/pencils/ClosedLine.h"
#include "game/pencils/Crossings.h"
#include "game/pencils/PencilKind.h"
#include "game/pencils/StrokeLook.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

REFLECT(WorldDrawing) {
    BASE(Drawing);
    FIELD(effectTime);
    FIELD(drawingActive);
    FIELD(fading);
    FIELD(pencilEffect);
    OPERATION(Activate);
    OPERATION(Blow);
    OPERATION(DestroyDrawingObject);
}

static constexpr float INPUT_REACH = 1000;
static constexpr float LANDING_REACH = 250;     // behind the canvas
static constexpr float THICKNESS_STEP = 0.01f;  // a line has one thickness; a greater change begins the next

// The lines, gathered by the strokes that they belong to.
static std::vector<StrokeLook::Lines> WholeStrokes(const StrokeLook::Lines& lines) {
    std::vector<StrokeLook::Lines> strokes;
    for (size_t i = 0; i < lines.size(); i++) {
        if (i == 0 || !StrokeLook::Continues(*lines[i - 1], *lines[i])) strokes.emplace_back();
        strokes.back().push_back(lines[i]);
    }
    return strokes;
}

// Gives none when the table lacks the type or lists it under the other origin. The type is set
// once more after construction, over whatever the class chose for itself.
Ref<WorldDrawing> WorldDrawing::Create(DrawingType type, Origin origin) {
    auto found = PencilKind::All().find(type);
    if (found == PencilKind::All().end() || found->second.origin != origin) return {};
    auto object = SceneObject::Create(ToLower(ToText(type)));
    auto* made = static_cast<WorldDrawing*>(object->AddComponent(*found->second.drawingClass));
    made->drawingType = type;
    return made;
}

// Points to plain settings that live as long as the program, so that kind can be followed even in
// a drawing that never calls Become.
WorldDrawing::WorldDrawing() : effectTint(PalloColors::White) {
    static const PencilKind PLAIN;
    kind = &PLAIN;
    splitMode = PLAIN.splitMode;
}

// Copies the settings that may change for a single drawing; the others are read through kind,
// which points into the table itself.
void WorldDrawing::Become(DrawingType type) {
    kind = &PencilKind::All().at(type);
    drawingType = type;
    splitMode = kind->splitMode;
    splitDistance = kind->splitDistance;
    fadeTime = kind->fadeTime;
    effectTime = kind->effectTime;
    thickness = kind->thickness;
    lineDeathType = kind->death;
    lineColor = kind->line;
    decayColor = kind->lineDecay;
    hasFill = kind->fill.has_value();
    fillColor = kind->fill.value_or(Color::Clear);
    fillDecay = kind->fillDecay;
    effectTint = kind->effectTint;
    // A kind may name another event to land on; otherwise it is the one that belongs to the type.
    drawingInteractionEvent = kind->landsOn ? kind->landsOn : Constants::GetFSMEventFromDrawingType(type);
    interactionLayerMask = kind->interactionLayers;
}

void WorldDrawing::FindCameraAndShader() {
    Drawing::FindCameraAndShader();
    lineShader = Resources::Load<Shader>("Shaders/Pencils/Crayon");
    lineMeshType = LineMeshType::XYZ;
    object.layer = LayerConstants::WorldDrawing;
}

void WorldDrawing::ConnectToInput() {
    using namespace LayerMaskConstants;
    Drawing::ConnectToInput();
    if (Player::instance) drawingCamera = Player::instance->drawingCamera;
    TiltCanvas();
    // Ground, water and canvas are taken out, or the ray that looks for a thing beneath a line
    // would stop at them. FindLanding puts the terrain back for its own rays.
    interactionLayerMask = (interactionLayerMask | LayerMaskConstants::Interactable) &
                           ~uint32_t(LayerMaskConstants::Terrain | WorldCanvas | Water);
    // Kept apart because ParseInputPosition overwrites thickness as the stroke moves nearer or
    // farther.
    initialThickness = thickness;
    LoadTemplates();
    Watch([this] { return IsFull(); }).Subscribe(this, [this](bool isFull) {
        auto bar = DrawBarPanel::Instance();
        if (bar && !completed) bar->SetDrawingLabel(drawingType, isFull);
    });
}

void WorldDrawing::LoadTemplates() {
    if (!effectBoundsObj) effectBoundsObj = Resources::Load<Template>(Constants::Pencil_Effect_Path);
    auto game = GamePlayController::Instance();
    if (!game || !game->pencilBar) return;
    if (!effectParticlesObject) effectParticlesObject = game->pencilBar->GetEffectParticles(drawingType);
    if (!interactionEffectParticleObject)
        interactionEffectParticleObject = game->pencilBar->GetInteractionParticles(drawingType);
}

// Turns the one canvas that belongs to the camera to this kind's angle, so a drawing has to do it
// again when it resumes after another pencil. The distance measured here is the measure for the
// thickness of lines and the start of the landing's reach.
void WorldDrawing::TiltCanvas() {
    auto camera = MainCamera::instance;
    if (!camera || !camera->worldDrawCanvas) return;
    Transform& canvas = camera->worldDrawCanvas->transform;
    canvas.SetLocalRotation(Quaternion::Euler(float(kind->drawMode), 0, -180));
    canvasDist = Distance(canvas.Position(), camera->transform.Position());
}

void WorldDrawing::PauseDrawing() {
    if (drawingPaused) return;
    drawingPaused = true;
    // The watch on the finger goes first, so that it cannot start the sound again during the
    // pause.
    audioInputTouchDisp.Dispose();
    StopDrawingSound();
}

void WorldDrawing::ResumeDrawing() {
    if (!drawingPaused) return;
    drawingPaused = false;
    TiltCanvas();
    auto fingerDraws = [] {
        auto inputs = Inputs::Instance();
        return inputs && inputs->Finger().IsDown();
    };
    audioInputTouchDisp = Watch(fingerDraws).Subscribe(this, [this](bool draws) {
        if (!draws) return StopDrawingSound();
        if (auto sounds = FMODController::Instance())
            sounds->SetupAndPlayFromAudioReference(audioDrawingInstance, kind->drawingSound);
    });
}

void WorldDrawing::StopDrawingSound() {
    auto sounds = FMODController::Instance();
    if (sounds && audioDrawingInstance.IsValid()) sounds->Stop(audioDrawingInstance, false);
}

// Finds the point on the canvas, and starts a new line within the stroke when the thickness or the
// thing beneath changes, since a line holds only one of each.
void WorldDrawing::ParseInputPosition(Vector3 screenPoint) {
    if (!mainCamera) return;
    if (!lineStarted) {
        if (TooManyVerts()) return;
        // The count of lines before the stroke is the index of its first one, to which Undo cuts
        // back. Without a current line, neither the tag nor the end of the stroke before carries
        // over.
        lineIndicesForUndo.push_back(lines.size());
        currentLine = nullptr;
    }
    // From the eye itself: a part of the canvas may be nearer than the camera sees.
    Ray ray{mainCamera->transform.Position(), mainCamera->ScreenToRay(screenPoint.XY()).direction};
    bool changesWidth = false;
    if (auto hit = Physics::Raycast(ray, INPUT_REACH, LayerMaskConstants::WorldCanvas)) {
        inputPoint = hit->point - transform.Position();
        // With a thickness of 0.2 and the canvas 15 away, a hit at 18 wants 0.24 and begins a new
        // line. One at 15.3 wants 0.204, which is within the step, and the line goes on.
        float wanted = initialThickness * hit->distance / canvasDist;  // equally wide all over the screen
        // Compared with the thickness in use, not the initial one, so that a slow drift adds up
        // until it makes a step.
        changesWidth = std::abs(wanted - thickness) > THICKNESS_STEP;
        if (changesWidth) thickness = wanted;
    }
    auto hit = Physics::Raycast(ray, INPUT_REACH, interactionLayerMask);
    Ref<SceneObject> beneath = hit ? hit->object : nullptr;
    if (!changesWidth && beneath == (currentLine ? currentLine->interactionObject : nullptr)) return;
    // When there is no room for another line, the old one keeps its tag.
    if (BreakLine()) currentLine->interactionObject = beneath;
}

bool WorldDrawing::BreakLine() {
    if (TooManyVerts()) return false;  // the stroke ends with the line that it has
    // Taken before CompleteCurrentLine, which forgets the last point. At the start of a stroke
    // there is none, and the line begins at the input point.
    Vector3 join = lastInputPoint.value_or(inputPoint);
    // Holds the old line while currentLine is replaced, as the new one takes over from it. It
    // stays empty when there is no stretch to bridge.
    std::shared_ptr<Line> before = join == inputPoint ? nullptr : currentLine;
    // This line ends inside a stroke and is completed as such; CompleteCurrentLine leaves a
    // complete line alone.
    if (before) before->Complete(true);
    CompleteCurrentLine();
    CreateNewLine();
    if (before)
        currentLine->GoOnFrom(*before);
    else
        currentLine->AddSinglePoint(join);
    // Closes the gap from the old line's end to the finger, so that the stroke looks unbroken.
    if (!(join == inputPoint)) currentLine->AddSegment(join, inputPoint);
    return true;
}

bool WorldDrawing::CreateNewLine() {
    if (!Drawing::CreateNewLine()) return false;
    // Brought into the drawing's own space, in which the line's points lie too.
    if (mainCamera) currentLine->eye = transform.PointToLocal(mainCamera->transform.Position());
    // GiveLook later moves the finished line down to 11 above its base, behind drawings that are
    // still growing.
    currentLine->material->queue = Scenery::Standing + 500;  // on the canvas, before everything
    return true;
}

void WorldDrawing::DrawNewLine() {
    // Leaves out points that are too close to the last one; the first point of a stroke has
    // nothing to be compared with.
    if (lastInputPoint && Distance(inputPoint, *lastInputPoint) < minDrawDelta) return;
    ExtendLine();
}

void WorldDrawing::CompleteCurrentLine() {
    if (currentLine && !currentLine->complete) currentLine->Complete();
    lineStarted = false;
    // Without this the next stroke would be joined to the end of this one.
    lastInputPoint.reset();
}

void WorldDrawing::StepFrame() {
    Drawing::StepFrame();
    // Until its completion a drawing only handles the bars; its time runs afterwards, once it is
    // active, and not at all for a permanent kind.
    if (!completed) return ShowBarsUnlessTouched();
    if (drawingActive && !kind->permanent) ActiveUpdate();
}

void WorldDrawing::ShowBarsUnlessTouched() {
    auto inputs = Inputs::Instance();
    auto game = GamePlayController::Instance();
    if (!inputs || !game || drawingPaused || object.IsDestroyed() || Overlays::HideDisplay()) return;
    if (inputs->Finger().IsDown()) {
        if (game->pencilBar) game->pencilBar->Hide();
        game->HideDrawingUI();
        if (game->heartBar) game->heartBar->Hide();
    } else {
        if (game->pencilBar) game->pencilBar->Show();
        game->ShowDrawingUI();
        if (game->heartBar) game->heartBar->Show();
    }
}

// Takes away the lines of the last stroke, however many it was broken into. With strokes that
// began at 0 and 3 and five lines in all, the first call leaves three lines and the second none.
UndoResult WorldDrawing::Undo() {
    if (lineIndicesForUndo.empty()) return UndoResult::UndoFailed;
    if (!lines.empty()) {
        Color removed = lines.back()->material->color;
        // The smaller of the two, since resizing upwards would add empty pointers.
        lines.resize(std::min(lines.size(), lineIndicesForUndo.back()));
        lineIndicesForUndo.pop_back();
        // When the stroke taken away had another colour than what remains, the next one is layered
        // directly above the remaining lines.
        if (!lines.empty() && !(removed == lines.back()->material->color)) zIndex = lines.back()->zIndex + 1;
    }
    TooManyVerts();
    if (!lines.empty()) return UndoResult::LineRemoved;
    drawingStarted = false;
    zIndex = 1;
    return UndoResult::FinalLineRemoved;
}

Ref<Drawing> WorldDrawing::NewDrawingOfThisType() {
    // Class() is that of the actual object, so a derived drawing makes one of its own class.
    auto made = SceneObject::Create(ReadableTypeName(Class().type.name()));
    return static_cast<Drawing*>(made->AddComponent(Class()));
}

// A piece is completed before its first frame, in which it would find its templates.
Ref<Drawing> WorldDrawing::NewDrawingOfThisType(const Drawing& original) {
    auto made = NewDrawingOfThisType();
    if (&original.Class() != &Class()) return made;
    auto& piece = static_cast<WorldDrawing&>(*made);
    piece.effectParticlesObject = effectParticlesObject;
    piece.effectBoundsObj = effectBoundsObj;
    return made;
}

// The lines of a stroke only touch each other, and would come apart: each goes by its whole stroke's
// rectangle on the screen.
void WorldDrawing::SplitLinesByAABB() {
    for (auto& stroke : WholeStrokes(lines)) {
        // Stays unset until the first point, as an empty rectangle would draw in the screen's
        // corner. Points at pixels (100, 50) and (140, 80) give one that is 41 by 31.
        std::optional<Rect> whole;
        for (auto& line : stroke)
            for (Vector3 point : line->abstractPoints) {
                Vector2 pixel = OnScreen(point);
                Rect dot{pixel.x, pixel.y, 1, 1};
                whole = DrawingUtilities::MergeRectangle(whole.value_or(dot), dot);
            }
        for (auto& line : stroke) line->abstractBounds2d = whole.value_or(Rect{});
    }
    Drawing::SplitLinesByAABB();
}

void WorldDrawing::Complete() {
    CompleteCurrentLine();
    audioInputTouchDisp.Dispose();
    Drawing::Complete();
    // Nothing was drawn, so there is nothing to land or to measure.
    if (lines.empty() || lines[0]->originalVertices.empty()) return;

    // The order matters: Land measures and scales around the middle that CenterTransform makes the
    // origin, and the volume, the fill and the ribbons need the landed place and scale.
    CenterTransform();
    Land();
    CreateEffectBounds();
    if (hasFill) CreateFillMesh();
    Dress(lines);
    // A drawing 3 wide and 4 deep has a diagonal of 5 and a shadow 4 wide.
    if (kind->castShadows) object.AddComponent<GroundShadow>()->width = std::hypot(width, depth) * 0.8f;
    PlayAudioEffect();
}

// Moves the origin into the middle without moving the picture: the lines go back by what the
// transform goes forward. With x from 2 to 6 the pivot is 4, and the limits become -2 and 2.
void WorldDrawing::CenterTransform() {
    Vector3 pivot = Vector3(xMin + xMax, yMin + yMax, zMin + zMax) / 2;
    for (auto& line : lines) line->TransposeMesh(-pivot);
    transform.Translate(pivot);
    xMin -= pivot.x;
    xMax -= pivot.x;
    yMin -= pivot.y;
    yMax -= pivot.y;
    zMin -= pivot.z;
    zMax -= pivot.z;
}

Vector2 WorldDrawing::OnScreen(Vector3 local) const {
    return mainCamera->WorldToScreen(transform.PointToWorld(local)).XY();
}

// What is drawn over somebody is meant for him, also when he has no use for that and the drawing falls behind
// him. He covers whoever stands there, as the hero does, but a foe is meant even so.
static void NoteWhoIsAlong(const Ray& ray, std::string_view event,
                           std::vector<Ref<InteractableData>>& refusedBy) {
    // The order of the hits counts here: what comes earlier in the list covers what comes later.
    bool isCovered = false;
    for (const RaycastHit& hit : Physics::RaycastAll(ray, INPUT_REACH)) {
        isCovered |= bool(hit.object->GetComponent<Player>());
        auto felt = hit.object->GetComponent<Interactable>();
        auto thing = felt ? felt->fsmData : nullptr;
        if (!thing || !thing->mainFSM) continue;
        bool isOnTop = !isCovered && thing->IsSeenAlong(ray);
        // A foe is noted even when covered or willing; anybody else only when on top and not
        // waiting for the event.
        if (thing->IsFoe() || (isOnTop && !thing->mainFSM->WaitsFor(event))) refusedBy.push_back(thing);
        // Set after the test, so that a thing does not cover itself.
        isCovered |= isOnTop;
    }
}

// Moves the drawing from the canvas onto what lies behind it, then enlarges it until it looks as
// wide as before.
void WorldDrawing::Land() {
    // A quarter of the height below the centre: with a height of 4 and a centre at 10, it is 9.
    worldPoint = center + Vector3::Down * (height / 4);
    centerOffset = worldPoint - transform.Position();
    Vector3 low{xMin, yMin, 0}, high{xMax, yMax, 0};
    screenBounds = Rect::FromCorners(OnScreen(low), OnScreen(high));

    // Taken while the drawing is still on the canvas, as is screenBounds; the later steps need the
    // old place on the screen.
    Vector3 middle = mainCamera->WorldToScreen(worldPoint);
    NoteWhoIsAlong(mainCamera->ScreenToRay(screenBounds.Center()),
                   Constants::GetFSMEventFromDrawingType(drawingType), refusedBy);
    // The origin goes to the landing point for now, so that the width can be measured at that
    // distance.
    transform.SetPosition(GetProjectedPosition(middle));
    float landedWidth = OnScreen(high).x - OnScreen(low).x;
    // If 300 pixels on the canvas have shrunk to 60, the factor is 5. A width of zero, as of an
    // upright stroke, leaves the size alone instead of dividing by it.
    float factor =
        screenBounds.width == 0 || landedWidth == 0 ? 1 : std::abs(screenBounds.width / landedWidth);
    transform.SetLocalScale(transform.LocalScale() * factor);
    // The offset grows with the drawing. Taking it off puts the chosen point on the landing spot,
    // not the origin, and GetWorldLineBounds later adds it to find the centre.
    centerOffset *= factor;
    transform.Translate(-centerOffset);
}

std::optional<WorldDrawing::Landing> WorldDrawing::FindLanding(Vector3 screenPoint, LayerMask layers) {
    Ray ray = mainCamera->ScreenToRay(screenPoint.XY());
    Vector3 offset = ray.direction * kind->heightOffset;
    worldPoint += offset;
    layers = layers | LayerMaskConstants::Terrain | LayerMaskConstants::Interactable;
    auto view = MainCamera::instance;
    // With the canvas 15 away and a window factor of 1, the ray reaches 265.
    float reach = canvasDist + LANDING_REACH * (view ? view->DistanceForWindow() : 1);
    for (const RaycastHit& hit : Physics::RaycastAll(ray, reach, layers)) {
        bool willing = CanInteractWith(*hit.object);
        bool ground =
            hit.object->layer == LayerConstants::Terrain || hit.object->layer == LayerConstants::Water;
        // A thing that does not know the event is passed through, and the search goes on behind
        // it.
        if (!willing && !ground) continue;
        // Pulls the point back along the ray, towards the eye. A hit 40 away with a height offset
        // of 2 and a ray offset of 1 gives a point 37 away.
        Vector3 point = hit.point - offset;
        point += (ray.origin - point).Normalized() * kind->rayOffset;
        return Landing{point, willing ? hit.object : nullptr};
    }
    return {};
}

Vector3 WorldDrawing::GetProjectedPosition(Vector3 screenPoint) {
    if (auto landing = FindLanding(screenPoint, interactionLayerMask)) return landing->point;
    return VanishOffTheGround();
}

Vector3 WorldDrawing::VanishOffTheGround() {
    outcome = Outcome::OffTheGround;
    effectTimer = 0;
    DestroyDrawingObject();
    // Land still goes on after this and needs a place to put the drawing.
    return worldPoint;
}

// Its screenBounds lie across a slanting plane, and are narrower.
float WorldDrawing::SeenWidth() const {
    // Without points the difference stays at minus infinity, and the width of screenBounds is the
    // result.
    float left = std::numeric_limits<float>::infinity(), right = -left;
    for (Vector3 point : AbstractPoints()) {
        float across = OnScreen(point).x;
        left = std::min(left, across);
        right = std::max(right, across);
    }
    return std::max(right - left, screenBounds.width);
}

// Its middle decides. But when only a side of it is over a thing, it comes down beside that one.
Vector3 WorldDrawing::LandOnThing(Vector3 screenPoint, Vector3 otherwise) {
    auto landing = FindLanding(screenPoint, {});
    float across = SeenWidth();
    // From near to far, left before right: a drawing 200 pixels wide tries 40 pixels to both
    // sides, then 80.
    for (float aside : {-0.2f, 0.2f, -0.4f, 0.4f}) {
        if (landing && landing->thing) break;
        auto beside = FindLanding(screenPoint + Vector3(aside * across, 0, 0), {});
        // Ground at the side is no reason to leave the landing of the middle.
        if (!beside || !beside->thing) continue;
        Ray ray = mainCamera->ScreenToRay(screenPoint.XY());
        // Takes only the distance from the side, on the ray through the middle, so that the
        // drawing does not jump sideways on the screen.
        landing = Landing{ray.origin + ray.direction * Distance(ray.origin, beside->point), beside->thing};
    }
    hasInteractionObject = landing && landing->thing;
    if (hasInteractionObject) interactionsHit[landing->thing->GetComponent<::Interactable>()]++;
    // Ground under the middle serves as well; the other point is for when nothing was hit at all.
    return landing ? landing->point : otherwise;
}

bool WorldDrawing::IsClosedLoop() const {
    // The ends are compared as the camera sees them; only when they do not meet are the lines
    // searched for crossings.
    if (EndsMeet(WholeStrokes(lines), mainCamera->transform.Rotation())) return true;
    // Seen from the front, what lies flat is a mere line.
    auto plane = kind->drawMode == LineDrawMode::Flat ? Crossings::Plane::Ground : Crossings::Plane::Upright;
    return !Crossings(lines, plane).WithItself().empty();
}

bool WorldDrawing::IsLeftOpen() {
    if (IsClosedLoop()) return false;
    // A drawing without lines keeps its former outcome, though the answer is still true.
    if (!lines.empty()) outcome = Outcome::LeftOpen;
    return true;
}
