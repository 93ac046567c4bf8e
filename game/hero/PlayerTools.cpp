/*
 * Gives the hero its body and its tools out of the drawings in the player data. LoadRararadi picks
 * a drawing, builds the figure if need be, and then makes the tools again, since they are fixed to
 * the figure's hand. ToolDrawingDictionary keeps one built tool for a type, so that changing tools
 * seldom means building. toolInHand follows what the hero holds, and toolInHandBackup remembers
 * what the portal key has replaced.
 */
#include "engine/data/Localization.h"
#include "engine/data/Settings.h"
#include "engine/physics/Collider.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/hero/Player.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/ToolDrawing.h"
#include "game/pencils/things/Interactable.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookController.h"

static std::shared_ptr<DrawingData> SelectedDrawing(SketchbookDrawingType type) {
    std::shared_ptr<DrawingData> data;
    bool found = type != SketchbookDrawingType::None && PlayerData::Instance().GetSelectedData(type, data);
    return found ? data : nullptr;
}

// Null for a missing drawing or a type that has no tool. The caller has to keep what it gets or
// destroy it.
static Ref<ToolDrawing> BuildTool(const std::shared_ptr<DrawingData>& data) {
    auto tool = data ? Constants::GetToolDrawingFromType(data->GetSketchbookDrawingType()) : nullptr;
    if (tool) tool->LoadDrawing(data, false, false, false);
    return tool;
}

SketchbookDrawingType Player::GetLastSketchbookDrawingType() {
    // Anything else in the setting, even nothing at all, means the plain Rararadi.
    return Settings::GetText("SelectedRararadiType") == "RararadiPro" ? SketchbookDrawingType::RararadiPro
                                                                      : SketchbookDrawingType::Rararadi;
}

SketchbookDrawingType Player::GetSketchbookDrawingTypeFromToolType(ToolType type) {
    return Constants::GetSketchbookDrawingType(type);
}

// True only if a new figure was built. False covers the rest: the old one was woken, a load is
// under way, or the player has yet to draw a hero.
bool Player::LoadRararadi(bool inSketchbook, SketchbookDrawingType type) {
    if (loadingRararadi) return false;
    auto data = SelectedDrawing(type);
    if (!data)
        data = SelectedDrawing(SketchbookDrawingType::Rararadi);  // the setting may be another player's
    if (!data) {
        auto sketchbook = SketchbookController::Instance();
        if (!sketchbook) return false;
        // Stays set until FinishedAddingRararadi, so that calls in between don't ask for a second
        // drawing.
        loadingRararadi = true;
        sketchbook->CreateNewDrawing(SketchbookDrawingType::Rararadi, false, false,
                                     [self = Ref<Player>(this)] {
                                         if (self) self->FinishedAddingRararadi();
                                     });
        return false;
    }
    // The figure is used again only if deathTimer is still the 0 that BuildRararadi set and the
    // drawing is the same. An edit under the old name shows in lastModified and leads to a new
    // figure.
    bool whole = rararadiDrawing && deathTimer == 0;
    if (whole && data->name == currDrawingName && data->lastModified == currDrawingLastUpdate) {
        rararadiDrawing->object.SetActive(true);
        return false;
    }
    loadingRararadi = true;
    BuildRararadi(data, inSketchbook);
    loadingRararadi = false;
    // The order counts: the old tools belong to the old figure, and TakeCurrentTool looks for its
    // tool among those just preloaded.
    DestroyToolDrawings();
    PreloadToolDrawings();
    TakeCurrentTool();
    return true;
}

void Player::FinishedAddingRararadi() {
    // Cleared first, or LoadRararadi would turn the call away.
    loadingRararadi = false;
    LoadRararadi(false, SketchbookDrawingType::Rararadi);
}

void Player::BuildRararadi(const std::shared_ptr<DrawingData>& data, bool inSketchbook) {
    ChannelLogger::LogChannel("player", LogSeverity::Message, "LoadRararadi from drawing");
    currDrawingName = data->name;
    currDrawingLastUpdate = data->lastModified;
    deathTimer = 0;
    activeHand = Hand::Right;
    auto drawing = SceneObject::Create()->AddComponent<RararadiDrawing>();
    drawing->LoadDrawing(data, true, inSketchbook, !inSketchbook);
    // Named before SetRararadiDrawing, which takes the player's name from the object.
    drawing->object.name = data->name.empty() ? Localization::Get("Drawing/DefaultName") : data->ShownName();
    SetRararadiDrawing(drawing);
    drawing->Complete();
}

void Player::TakeCurrentTool() {
    toolInHand = PlayerData::Instance().CurrentTool();
    if (toolInHand == ToolType::Portal_Key) toolInHand = ToolType::None;  // only its portal hands it out
    if (toolInHand == ToolType::None) return;
    // A preloaded tool is at hand already; otherwise, as for a type that isn't preloaded,
    // SetActiveTool builds it.
    if (auto cached = ToolDrawingDictionary.find(toolInHand); cached != ToolDrawingDictionary.end())
        Equip(cached->second, false, false);
    else if (auto data = SelectedDrawing(GetSketchbookDrawingTypeFromToolType(toolInHand)))
        SetActiveTool(data);
    // Comes last, since equipping sets toolInHand from the tool itself.
    if (auto game = GamePlayController::Instance(); game && game->toolBar) game->toolBar->SetTool(toolInHand);
}

void Player::SetRararadiDrawing(Ref<RararadiDrawing> stickFigure) {
    Rararadi::SetRararadiDrawing(stickFigure);
    auto& player = PlayerData::Instance();
    player.playerName = stickFigure->object.name;
    if (auto data = stickFigure->GetDrawingData()) player.SelectDrawing(data);
    player.SavePlayerData();
    rararadiLoaded = true;
}

void Player::SetColliderSize(Vector3 scale) {
    Rararadi::SetColliderSize(scale);
    if (auto felt = interactable ? interactable->GetComponent<CapsuleCollider>() : nullptr) {
        // The radius grows with the figure's width but stays between 1.5 and 2.5: a scale.x of 0.4
        // gives 2, while 1 would give 5 and is held at 2.5.
        felt->SetRadius(std::clamp(5 * scale.x, 1.5f, 2.5f));
        felt->SetHeight(scale.y * 12.5f);
    }
}

void Player::AdaptToRararadi() {
    Rararadi::AdaptToRararadi();
    // A collider 4 high gives 2.1. If the offset was 1.6 before, the hero is lifted by 0.5. Before
    // the first spawn nothing is moved, as Respawn sets the place.
    float before = std::exchange(walkTargetOffset, myCollider->Height() / 2 + 0.1f);
    if (playerSpawned) transform.Translate(Vector3::Up * (walkTargetOffset - before));  // its feet stay
    if (auto particles = object.FindChild("Particles"))
        particles->transform.SetLocalPosition(Vector3::Down * walkTargetOffset);
}

// False means that the hero still holds what it held before.
bool Player::SetActiveTool(std::shared_ptr<DrawingData> data) {
    if (!data || !Rig()) return false;
    ToolType type = Constants::GetToolType(data->GetSketchbookDrawingType());
    // Asked with contains first, because the brackets alone would add an empty entry.
    auto cached = ToolDrawingDictionary.contains(type) ? ToolDrawingDictionary[type] : nullptr;
    if (cached && cached->object.name == data->name && cached->LastModified() == data->lastModified) {
        Equip(cached, false, true);
        return true;
    }
    auto tool = BuildTool(data);
    if (!tool) return false;
    Equip(tool, false, true);
    if (type != ToolType::Portal_Key) ToolDrawingDictionary[type] = tool;
    // Destroyed only now, as it may have been in the hero's hand until the new tool was equipped.
    if (cached) cached->DestroyDrawingObject();
    return true;
}

void Player::Equip(Ref<ITool> tool, bool playSound, bool removeOld) {
    Rararadi::Equip(tool, playSound, removeOld);
    // The base class may not have taken the tool, and then toolInHand must stay as it is.
    if (activeTool != tool) return;
    toolInHand = tool->GetToolType();
    if (toolInHand == ToolType::None)
        ChannelLogger::LogChannel("gameplay", LogSeverity::Error,
                                  "Tool Drawing's tool type not set, can't equip");
}

void Player::Unequip(bool remove) {
    PlaySoundAt(AudioReference::UnequipTool, &object);
    Rararadi::Unequip(remove);
    toolInHand = ToolType::None;
}

void Player::PreloadToolDrawings() {
    for (ToolType type : {ToolType::Pickaxe, ToolType::Wrench, ToolType::Sword}) PreloadToolDrawing(type);
}

void Player::PreloadToolDrawing(ToolType type) {
    if (!Rig()) return;
    if (type != ToolType::Portal_Key && PlayerData::Instance().HasTool(type) == LoadoutState::None) return;
    auto tool = BuildTool(SelectedDrawing(GetSketchbookDrawingTypeFromToolType(type)));
    if (!tool) return;
    tool->object.SetActive(false);
    // Fixed to the hand while hidden. This is the tool's own Equip, not the hero's, so activeTool
    // and toolInHand don't change.
    tool->Equip(activeHand, Rig()->toolSpot);
    // The new tool is in the dictionary before the old one goes, so no entry is left pointing to a
    // destroyed tool.
    if (auto old = std::exchange(ToolDrawingDictionary[type], tool)) old->DestroyDrawingObject();
}

void Player::DestroyToolDrawings() {
    for (auto& [type, tool] : ToolDrawingDictionary)
        if (tool) tool->DestroyDrawingObject();
    ToolDrawingDictionary.clear();
    // It may have been one of those just destroyed.
    activeTool = nullptr;
}

static bool TakeTool(ToolType type) {
    return DrawingManager::instance && DrawingManager::instance->EquipTool(type);
}

void Player::UsePortalKey() {
    // Noted before Unequip, which sets toolInHand to None. Taking the key twice doesn't lose the
    // first tool: after sword, key and key the backup is still the sword.
    if (toolInHand != ToolType::Portal_Key) toolInHandBackup = toolInHand;
    Unequip(true);
    if (!TakeTool(ToolType::Portal_Key)) LOG_INFO("Unable to equip portal key");
}

void Player::UseCurrentTool() {
    // The hand was empty before the key, so putting the key away is enough.
    if (toolInHandBackup == ToolType::None) return Unequip(true);
    if (!TakeTool(toolInHandBackup)) LOG_INFO("Unable to equip previous tool");
}

void Player::PlayAnimation(int animTrack, std::string animName, bool loop) {
    if (auto rig = Rig()) rig->SetAnimation(animTrack, animName, loop);
}
