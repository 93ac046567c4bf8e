// A pencil drawing that has landed: its volume, its look, its time and its end.
#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/terrain/Scenery.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/foundation/Constants.h"
#include "game/pencils/PencilKind.h"
#include "game/pencils/StrokeLook.h"
#include "game/pencils/WorldDrawing.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"
#include "game/progress/StatManager.h"

static constexpr float LEVEL_YAW = 50;     // of the camera
static constexpr float FLAT_SIDE = 2;      // of the volume of a flat or a standing drawing
static constexpr size_t FEW_CORNERS = 11;  // up to which particles come from an outline's corners only
static constexpr float BLOWN_SPEED = 14;

// Without a transform point to go by, it undoes the camera's yaw.
Quaternion WorldDrawing::LevelTurn() {
    auto manager = DrawingManager::instance;
    if (manager && manager->drawingTransformPoint)
        return manager->drawingTransformPoint->transform.Rotation();
    return Quaternion::Euler(0, -LEVEL_YAW, 0);
}

std::vector<Vector3> WorldDrawing::AbstractPoints() const {
    std::vector<Vector3> points;
    for (auto& line : lines)
        points.insert(points.end(), line->abstractPoints.begin(), line->abstractPoints.end());
    return points;
}

// Needs at least one point, which callers have to see to. The box starts at the first one, since
// starting at zero would take in the origin as well.
static Bounds BoxAround(const std::vector<Vector3>& points, Quaternion turn = {}) {
    Bounds box{turn * points.front(), {}};
    for (Vector3 point : points) box.Encapsulate(turn * point);
    return box;
}

void WorldDrawing::GetWorldLineBounds() {
    // The scale along x stands for all three, as Land multiplies them by one factor.
    effectBounds = BoxAround(AbstractPoints(), LevelTurn()).Size() * transform.LocalScale().x;
    center = transform.Position() + centerOffset;
    // A flat stroke of 0.3 by 6 gets a volume of 1 by 2 by 6: its sides are raised to a minimum,
    // while the height is simply set.
    if (kind->drawMode == LineDrawMode::Flat) {
        // A straight stroke lands a little before the side of a thing, and has to reach it.
        effectBounds.x = std::max(effectBounds.x, FLAT_SIDE / 2);
        effectBounds.y = FLAT_SIDE;
        effectBounds.z = std::max(effectBounds.z, FLAT_SIDE / 2);
    }
    // Drawn upright, it has hardly any depth of its own, so that is set as well.
    if (kind->drawMode == LineDrawMode::Standing) effectBounds.z = FLAT_SIDE;
}

void WorldDrawing::CreateEffectBounds() {
    // This also holds for a drawing without lines, and keeps BoxAround from getting an empty list.
    if (!effectBoundsObj ||
        std::ranges::all_of(lines, [](auto& line) { return line->abstractPoints.empty(); }))
        return;
    GetWorldLineBounds();
    // The size was measured in a frame turned the other way; the box has to be turned back by the
    // same yaw to fit around the lines.
    Quaternion turn = Quaternion::Euler(0, LEVEL_YAW, 0);
    // A side shorter than 1 loses its share of the offset: a drawing 0.4 wide, 3 high and 2 deep
    // keeps only y and z.
    effectOffset = effectOffset * Vector3(width >= 1, height >= 1, depth >= 1);
    effectOffset = turn * (effectOffset * transform.LocalScale().x);

    effectBoundsInst = effectBoundsObj->Instantiate(transform.Position() + effectOffset, turn);
    effectBoundsInst->transform.SetLocalScale(kind->effectScale);
    effectBoundsInst->SetParent(&object);
    pencilEffect = effectBoundsInst->GetComponent<PencilEffect>();
    // The volume learns whose it is and of which type.
    if (pencilEffect) {
        pencilEffect->worldDrawing = this;
        pencilEffect->effectType = drawingType;
    }
    // It is felt for one step, and anew when the drawing is activated.
    auto box = effectBoundsInst->GetComponent<BoxCollider>();
    // The template needs a BoxCollider on its topmost object.
    box->SetSize(effectBounds);
    // The drawing may lose its volume during the wait, hence the test inside.
    StartRoutine(AfterWait(PhysicsStep(), [box] {
        if (box) box->SetEnabled(false);
    }));

    // Filled here, but it runs down only once Activate has set drawingActive.
    effectTimer = effectTime;
    if (effectParticlesObject) CreateEffectParticles();
    LOG_DEBUG("_effectOffset: ({0}, {1}, {2})", effectOffset.x, effectOffset.y, effectOffset.z);
}

void WorldDrawing::CreateEffectParticles() {
    auto outline = GetOutlineMesh();
    if (!outline) return;
    effectParticleSystem = effectParticlesObject->Instantiate(transform.Position(), {}, &object);
    effectParticleSystem->name = ToText(Constants::GetPencilType(drawingType)) + " particles";
    effectParticleEmitter = effectParticleSystem->GetComponent<ParticleSystem>();

    std::vector<Ref<ParticleSystem>> systems{effectParticleEmitter};
    // A template may have its system on the topmost object or only on children; in the second case
    // the emitter stays empty and all that are found below are shaped.
    if (!effectParticleEmitter) systems = effectParticleSystem->GetComponentsInChildren<ParticleSystem>(true);
    for (auto& system : systems) {
        using enum EmissionShape::Kind;
        // The outline counts its centre too: ten corners make 11 vertices and emit from the
        // vertices, eleven corners make 12 and emit along the edges.
        system->shape.kind = outline->vertices.size() > FEW_CORNERS ? MeshEdges : MeshVertices;
        system->shape.mesh = outline;
        // The size goes into the shape, and the system's own scale is put back to one so that it
        // does not count as well.
        system->shape.scale = transform.LocalScale();
        system->transform.SetLocalScale(Vector3::One);
    }
    AlongStroke::ShapeAll(*effectParticleSystem, lines, outline, transform.LocalScale().x);
}

// Reads the centre and the bounds, so GetWorldLineBounds has to come first. Bounds of 3, 2 and 5
// give a radius of 10. Whoever asks for the zone switches it on.
Ref<SceneObject> WorldDrawing::CreateZone(const char* name) {
    auto zone = SceneObject::Create(name);
    zone->transform.SetPosition(center);
    zone->SetParent(&object);
    auto sphere = zone->AddComponent<SphereCollider>();
    sphere->SetEnabled(false);
    sphere->SetTrigger(true);
    sphere->SetRadius(2 * std::max({effectBounds.x, effectBounds.y, effectBounds.z}));
    return zone;
}

std::vector<Vector3> WorldDrawing::Hull() const {
    return DrawingUtilities::ConvexHull2d(AbstractPoints(), kind->drawMode == LineDrawMode::Standing);
}

std::shared_ptr<Mesh> WorldDrawing::GetOutlineMesh() const {
    std::vector<Vector3> hull = Hull();
    // No hull, no mesh: callers take the null as a sign to leave out particles or fill.
    return hull.empty() ? nullptr : DrawingUtilities::MeshFromPoints(BoxAround(hull).center, hull, {});
}

void WorldDrawing::CreateFillMesh() {
    auto fan = GetOutlineMesh();
    if (fan && fan->vertices.size() > 3) fillMesh = MakeFill(fan);  // the centre and three corners
}

// What lies flat is walked on; the rest stands before whatever it was drawn over.
static void GiveLook(Material& material, const PencilKind& kind, std::string_view part, int layer) {
    // A kind without a look keeps the shader that the material has.
    if (kind.look)
        material.shader = Resources::Load<Shader>(Format("Shaders/Pencils/{0}{1}", kind.look, part));
    // The layer is 0 for the fill and 1 for the lines, so that the lines are drawn over their own
    // fill.
    material.queue =
        (kind.drawMode == LineDrawMode::Flat ? Scenery::Shadows : Scenery::Standing) + 10 + layer;
    material.Set("_Born", Time::Now());
    // Show raises this while the part is dying.
    material.Set("_Gone", 0.0f);
}

std::shared_ptr<DrawingMesh> WorldDrawing::MakeFill(std::shared_ptr<Mesh> fan) const {
    // Has to be done before SetMesh, to which the fan is handed over for good.
    StrokeLook::MapFill(*fan, AbstractPoints(), mainCamera->transform.Rotation());
    auto fill = std::make_shared<DrawingMesh>();
    fill->SetMesh(std::move(fan), transform);
    fill->material = std::make_shared<Material>(lineShader);
    fill->SetLineColor(fillColor);
    fill->keepsShape = kind->look;
    GiveLook(*fill->material, *kind, "Fill", 0);
    return fill;
}

void WorldDrawing::Dress(const Strokes& strokes) const {
    // One ribbon for each line, in the same order, so both are reached by one index.
    auto ribbons = StrokeLook::Ribbons(strokes, mainCamera->transform.Rotation(), kind->lookWidth,
                                       transform.LocalScale().x);
    for (size_t i = 0; i < strokes.size(); i++) {
        strokes[i]->SetMesh(ribbons[i], transform);
        strokes[i]->keepsShape = kind->look;
        GiveLook(*strokes[i]->material, *kind, "", 1);
    }
}

void WorldDrawing::SetFillColor(Color color) {
    // Remembered as well, for a fill that MakeFill has yet to build.
    fillColor = color;
    if (fillMesh) fillMesh->SetLineColor(color);
}

void WorldDrawing::SetLinesColor(Color color) {
    lineColor = color;
    for (auto& line : lines) line->SetLineColor(color);
}

// Changes only the lines that exist by now. Called before the completion, it is overwritten by
// Dress when the kind has a look.
void WorldDrawing::SetLinesShader(std::shared_ptr<Shader> shader) {
    for (auto& line : lines) line->material->shader = shader;
}

void WorldDrawing::Show(DrawingMesh& part, const Matrix& place) const {
    // Comes first, as the part may be dead after it and is then not drawn any more.
    part.Update();
    if (part.dead) return;
    if (part.dying) part.material->Set("_Gone", part.DeathShare());
    DrawMesh(part, place);
}

void WorldDrawing::UpdateLines() {
    const Matrix& place = transform.ToWorld();
    if (fillMesh && hasFill) Show(*fillMesh, place);
    for (auto& line : lines) Show(*line, place);
    // Only after the loop that goes through them. Once the last line is gone, IsDying answers
    // false again.
    std::erase_if(lines, [](auto& line) { return line->dead; });
    drawn = true;
}

void WorldDrawing::PlayAudioEffect() {
    StopDrawingSound();
    if (kind->effectSound != AudioReference::None) PlaySoundAt(kind->effectSound, &object);
}

void WorldDrawing::Activate() {
    if (drawingType == DrawingType::Egg && StatManager::Exists())
        StatManager::Instance().OnItemInteracts(InteractablesID::None, DrawingType::Egg, ToolType::None);
    // From now on StepFrame lets the time run, unless the kind is permanent.
    drawingActive = true;
    EnableEffect();
}

void WorldDrawing::EnableEffect() {
    // Switches on again what CreateEffectBounds switched off after one step.
    if (auto collider = effectBoundsInst ? effectBoundsInst->GetComponent<Collider>() : nullptr)
        collider->SetEnabled(true);
}

bool WorldDrawing::CanInteractWith(const SceneObject& thing) const {
    auto interactable = thing.GetComponent<Interactable>();
    // A thing without data or a machine counts as unwilling, and FindLanding looks behind it.
    if (!interactable || !interactable->fsmData || !interactable->fsmData->mainFSM) return false;
    return interactable->fsmData->mainFSM->HasEvent(drawingInteractionEvent);
}

// Call it after the volume was created: without one the machine is set up, but nothing is there to
// be touched. The body that it adds is also what lets Blow move the drawing.
void WorldDrawing::MakeInteractable(std::string_view machineTemplate) {
    object.GetOrAddComponent<Body>()->SetGravity(false);
    auto machine = object.AddComponent<StateMachine>();
    machine->SetTemplate(Resources::Load<MachineTemplate>(machineTemplate));
    auto data = object.AddComponent<InteractableData>();
    data->mainFSM = machine;
    if (!effectBoundsInst) return;
    // Removed at once, so that the volume's collider belongs to the drawing's body instead of one
    // of its own.
    if (auto own = effectBoundsInst->GetComponent<Body>()) own->DestroyNow();
    effectBoundsInst->AddComponent<Interactable>()->fsmData = data;
}

void WorldDrawing::Blow(Ref<PencilEffect> wind) {
    auto body = GetComponent<Body>();
    if (!body || !wind) return;
    // The upward part is dropped and the rest brought to length one, so that a slanting wind
    // drives it level and at full speed.
    Vector3 level = Vector3(wind->effectDirection.x, 0, wind->effectDirection.z).Normalized();
    body->SetDamping(0.7f, 1);
    body->SetVelocity(level * BLOWN_SPEED);
}

void WorldDrawing::ActiveUpdate() {
    // Die is called once from here; the rest of the fading happens in UpdateLines.
    if (fading) return;
    effectTimer -= Time::Delta();
    if (effectTimer > 0) return;
    fading = true;
    Die();
}

void WorldDrawing::Die() {
    // Particles and fill are ended here, as the base class does not know of them; the fill fades
    // in the same way and time as the lines.
    if (effectParticleSystem) AlongStroke::EndAll(*effectParticleSystem);
    if (fillMesh && hasFill) fillMesh->Die(lineDeathType, fillDecay, fadeTime, 1, center);
    Drawing::Die();
}

void WorldDrawing::DestroyEffectBounds() {
    if (effectBoundsInst) effectBoundsInst->Destroy();
}

void WorldDrawing::DestroyDrawingObject() {
    if (auto sounds = FMODController::Instance())
        for (EventInstance sound : {audioEffectInstance, audioDrawingInstance})
            if (sound.IsValid()) sounds->Stop(sound, true);
    // The pointer is emptied in the same step, so that a second call does not release the
    // particles again.
    if (auto emitter = std::exchange(effectParticleEmitter, nullptr)) {
        // Kept because leaving the parent may change the local scale.
        Vector3 scale = emitter->transform.LocalScale();
        emitter->shape.kind = EmissionShape::Kind::Edge;
        // Set free before the drawing goes, so that particles already in the air can run out.
        // Systems that were found only on children have no emitter here and stay attached.
        emitter->object.SetParent(nullptr);
        emitter->transform.SetLocalScale(scale);
        emitter->Stop();
        emitter->object.DestroyAfter(partDestroyTime);
    }
    Drawing::DestroyDrawingObject();
}
