// The manager's part in the levels: several pencils' drawings are open at once, completed together, and
// overlapping ones may become something new.
#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "game/drawing/DrawingManager.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/Player.h"
#include "game/pencils/ComboDrawing.h"
#include "game/pencils/LeafDrawing.h"
#include "game/pencils/PencilFeedback.h"
#include "game/pencils/WireDrawing.h"

// Also one that is only marked: a drawing that finds no ground destroys itself when it is completed.
static bool IsGone(const Ref<WorldDrawing>& drawing) { return !drawing || drawing->object.IsDestroyed(); }

// False without a manager. Completed drawings stay in the list until they are activated, so being
// listed is not enough to count as in use.
bool DrawingManager::IsPencilInUse() {
    return instance && std::ranges::any_of(instance->currentWorldDrawings, [](auto& drawing) {
               return !IsGone(drawing) && !drawing->completed;
           });
}

bool DrawingManager::StartWorldDrawing(DrawingType type) {
    // Taking up the pencil already in hand changes nothing, and neither does a dead hero. Both
    // give false, so a caller can tell that no drawing was started.
    if (currentDrawing && currentDrawing->drawingType == type) return false;
    if (auto player = Player::instance; player && player->IsDead.Get()) return false;
    // The former drawing is paused rather than completed, so its strokes wait in
    // currentWorldDrawings until its pencil is taken up again or everything is completed together.
    // One with nothing drawn is thrown away instead.
    if (auto* before = dynamic_cast<WorldDrawing*>(currentDrawing.Get())) {
        before->PauseDrawing();
        if (!before->HasDrawing()) {
            // It leaves the lists and the action history before its object is destroyed, so
            // nothing there still refers to it.
            RemoveFromCurrentDrawings(before);
            before->DestroyDrawingObject();
        }
    }
    NewWorldDrawing(type);
    StartDrawing(type);
    ShowDrawUI(true);
    return true;
}

// Keeps one open drawing per type: an unfinished one is resumed, and a new one is made only when
// there is none. Completed drawings of the same type do not count.
Ref<Drawing> DrawingManager::NewWorldDrawing(DrawingType type) {
    for (auto& drawing : currentWorldDrawings)
        if (!IsGone(drawing) && !drawing->completed && drawing->drawingType == type) {
            currentDrawing = drawing;
            drawing->ResumeDrawing();
            return drawing;
        }
    auto made = WorldDrawing::Create(type);
    if (!made) return {};
    made->object.SetParent(&object);
    currentDrawing = made;
    AddToCurrentDrawings(made);
    return made;
}

void DrawingManager::AddToCurrentDrawings(Ref<Drawing> drawing) {
    if (auto* wire = dynamic_cast<WireDrawing*>(drawing.Get()))
        wires.push_back(wire);
    else if (auto* leaf = dynamic_cast<LeafDrawing*>(drawing.Get()))
        leaves.push_back(leaf);
    // Not part of the chain above, so a wire or leaf that is also a world drawing lands in both
    // lists.
    if (auto* world = dynamic_cast<WorldDrawing*>(drawing.Get())) currentWorldDrawings.push_back(world);
}

void DrawingManager::RemoveFromCurrentDrawings(Ref<Drawing> drawing) {
    if (!drawing) return;
    // One test serves all three lists because it compares ids, not the types the lists hold.
    auto isIt = [&](auto& one) { return one.Id() == drawing.Id(); };
    std::erase_if(actionHistory, [&](const Action& action) { return action.drawing == drawing; });
    std::erase_if(wires, isIt);
    std::erase_if(leaves, isIt);
    std::erase_if(currentWorldDrawings, isIt);
}

void DrawingManager::CompleteCurrentWorldDrawings() {
    ForgetLines();
    // Complete() runs over this copy, so the loop does not depend on currentWorldDrawings staying
    // unchanged meanwhile.
    Group open;
    for (auto& drawing : currentWorldDrawings)
        if (!IsGone(drawing) && !drawing->completed) open.push_back(drawing);
    LOG_INFO("***** [pencil] CompleteCurrentWorldDrawings() tWorldDrawings.Count = {0}", open.size());
    if (open.empty()) return;
    // Asked before Complete(), because a completed drawing may already have destroyed itself. A
    // single drawing with strokes is enough to make the set not blank.
    bool isBlank = std::ranges::none_of(open, [](auto& drawing) { return drawing->HasDrawing(); });
    for (auto& drawing : open) drawing->Complete();
    if (isBlank)
        PencilFeedback::HeroSays("Drawing/DrawFirst");
    else
        PencilFeedback::Watch(currentWorldDrawings);
    // Their effects feel the level for one step before anything acts.
    StartRoutine(AfterWait(PhysicsStep(), [this] { ActivateCurrentWorldDrawings(); }));
}

// Every entry must be a live drawing, so the caller removes the others first. Starting j after i
// visits a pair once (A-B, A-C, B-C for three drawings), and it is noted on both sides so that
// each drawing knows its own neighbours.
void DrawingManager::FindOverlaps() {
    int overlaps = 0;
    for (size_t i = 0; i < currentWorldDrawings.size(); i++)
        for (size_t j = i + 1; j < currentWorldDrawings.size(); j++) {
            auto &a = currentWorldDrawings[i], &b = currentWorldDrawings[j];
            if (!a->screenBounds.Overlaps(b->screenBounds)) continue;
            a->intersectingDrawings.push_back(b);
            b->intersectingDrawings.push_back(a);
            overlaps++;
            LOG_INFO("Combo 1: There's an intersection!!!");
        }
    if (overlaps > 1) LOG_INFO("There's more than one intersection");
}

// The largest group of overlapping drawings, sorted by their types; of equally large ones the last.
DrawingManager::Group DrawingManager::GroupToCombine() const {
    Group largest;
    for (auto& drawing : currentWorldDrawings) {
        if (drawing->intersectingDrawings.empty()) continue;
        LOG_INFO("Combo 2: Possible combo");
        // Only direct neighbours join. If A overlaps B and B overlaps C, the groups are {A, B},
        // {B, A, C} and {C, B}, and the one built around B wins with three.
        Group group{drawing};
        group.insert(group.end(), drawing->intersectingDrawings.begin(), drawing->intersectingDrawings.end());
        if (group.size() >= largest.size()) largest = group;
    }
    std::stable_sort(largest.begin(), largest.end(),
                     [](auto& a, auto& b) { return a->drawingType < b->drawingType; });
    return largest;
}

// Works on its own copy of the group and uses it up: drawings taken by one combination are gone
// for the next, so an earlier entry in the table has first claim.
void DrawingManager::Combine(Group group) {
    int made = 0;
    for (auto& [type, parts] : ComboDrawing::combinations) {
        Group members;
        for (DrawingType part : parts)
            for (auto& drawing : group)
                if (drawing->drawingType == part) members.push_back(drawing);
        // Members were gathered part by part, so equal types at both ends mean that one kind was
        // found. For the parts A and B, the drawings A, A are passed over while A, A, B all go
        // into one combination. With three parts, two kinds are enough.
        if (members.empty() || members.front()->drawingType == members.back()->drawingType)
            continue;  // only one kind
        for (auto& member : members) {
            // The parts are no longer activated on their own; the combination made below takes
            // their place in the list.
            std::erase(group, member);
            std::erase(currentWorldDrawings, member);
        }
        auto combination = NewComboDrawingOfType(type);
        if (!combination) continue;
        combination->drawingsInCombination = members;
        combination->comboDrawingType = type;
        combination->ApplyCombinationDetails();
        made++;
    }
    LOG_INFO("Combo 3 : {0}", made);
}

// The order matters: dead entries go first because the steps after dereference every drawing,
// overlaps must be noted before a group can be chosen, and combining must be over before anything
// is activated.
void DrawingManager::ActivateCurrentWorldDrawings() {
    std::erase_if(currentWorldDrawings, IsGone);
    Group begun;  // with a pencil that was taken up within this step
    for (auto& drawing : currentWorldDrawings)
        if (!drawing->completed) begun.push_back(drawing);
    // Drawings still being drawn are set aside in begun, so they are neither combined nor
    // activated with this batch.
    std::erase_if(currentWorldDrawings, [](auto& drawing) { return !drawing->completed; });
    for (auto& drawing : currentWorldDrawings)
        if (auto collider = drawing->pencilEffect ? drawing->pencilEffect->GetComponent<Collider>() : nullptr)
            collider->SetEnabled(false);
    FindOverlaps();
    if (Group group = GroupToCombine(); !group.empty()) Combine(group);
    // The list already holds just the open drawings when Activate() runs, so whatever Activate()
    // does to it cannot disturb this loop.
    for (auto& drawing : std::exchange(currentWorldDrawings, begun))
        if (!IsGone(drawing)) drawing->Activate();
    if (!begun.empty()) {
        // Combining may have left currentDrawing on a combination, so it is set back to the newest
        // open drawing. The game's UI stays away while one is open.
        currentDrawing = begun.back();
        return;
    }
    currentDrawing = nullptr;
    if (auto game = GamePlayController::Instance()) game->ShowGameUI();
}

// Joins currentWorldDrawings, so the activation that called for the combination reaches it too.
// Gives nothing if the type does not make a ComboDrawing.
Ref<ComboDrawing> DrawingManager::NewComboDrawingOfType(DrawingType type) {
    auto made = WorldDrawing::Create(type, WorldDrawing::Origin::Combination);
    auto* combination = dynamic_cast<ComboDrawing*>(made.Get());
    if (!combination) return {};
    combination->object.SetParent(&object);
    currentDrawing = made;
    currentWorldDrawings.push_back(made);
    return combination;
}

// Restores a wire from its stored mesh. It is listed in wires but not in currentWorldDrawings, so
// it takes no part in completing, combining or activating, and currentDrawing stays as it was.
Ref<Drawing> DrawingManager::CreateWireDrawing(DrawingType type, const DrawnMesh& stored) {
    if (type != DrawingType::Wire) return {};
    auto made = WorldDrawing::Create(type);
    auto* wire = dynamic_cast<WireDrawing*>(made.Get());
    if (!wire) return {};
    wire->SetupDrawnWire(stored, &object);
    wires.push_back(wire);
    return wire;
}
