// The drawing on the desk: how it is begun, named, kept and taken back.

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/core/Text.h"
#include "engine/core/Unicode.h"
#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/GlitterDrawing.h"
#include "game/drawing/TexturePainter.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/Validation.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/hero/Player.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/ToolDrawing.h"
#include "game/menus/widgets/HighlightUI.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/UnfinishedHero.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/DrawingSharer.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/guides/SketchbookGuidePanel.h"

using FtueStep = Constants::Analytics_FTUE_Step;

Ref<SketchbookDrawing> SketchbookController::DrawingInProgress() {
    auto manager = DrawingManager::instance;
    // The cast also gives null when the manager holds a drawing of another kind, so callers need a
    // single test for both cases.
    return manager ? dynamic_cast<SketchbookDrawing*>(manager->currentDrawing.Get()) : nullptr;
}

const RararadiProDraw* SketchbookController::ReadyMadeHero() const {
    if (!currentSketchbookGridEntry || !rararadiProDraws) return nullptr;
    const DrawingData& record = *currentSketchbookGridEntry->drawing;
    // A record without a stored instance has no id to look up. Callers use the null result as the
    // answer that no ready-made hero is being drawn.
    if (record.type != DrawingType::RararadiPro || !record.instanceReference) return nullptr;
    return rararadiProDraws->GetRararadiByIInstanceId(record.instanceReference->ItemInstanceId);
}

static Ref<SketchbookDrawing> MakeDrawingOf(SketchbookDrawingType type) {
    // Heroes are sorted out first. A type for which there is no tool drawing, such as a
    // decoration, ends as a plain SketchbookDrawing.
    if (IsHeroDrawing(Constants::GetDrawingType(type)))
        return SceneObject::Create()->AddComponent<RararadiDrawing>();
    if (auto tool = Constants::GetToolDrawingFromType(type)) return tool;
    return SceneObject::Create()->AddComponent<SketchbookDrawing>();
}

void SketchbookController::NewSketchbookDrawing(SketchbookDrawingType type) {
    constexpr Vector3 SCALE_ON_CANVAS{84.5f, 84.5f, 1};
    bool isHero = IsHeroDrawing(Constants::GetDrawingType(type));
    auto manager = DrawingManager::instance;
    if (!manager) return;
    // While drawing mode is closed, the request takes the way through the book, which opens it.
    // Cancelling is forbidden only for a hero when the player has none: needed is then true and
    // allowCancel false.
    if (!visible) {
        bool needed = isHero && !PlayerData::Instance().HasADrawingOfType(type);
        return CreateNewDrawing(type, !needed, true);
    }
    // Destroyed before the manager's reference is overwritten, since the old drawing is reached
    // through that reference.
    if (auto before = DrawingInProgress()) before->DestroyDrawingObject();

    auto drawing = MakeDrawingOf(type);
    manager->currentDrawing = drawing;
    drawing->useDistortion = false;
    drawing->drawingType = Constants::GetDrawingType(type);
    drawing->object.name.clear();
    drawing->object.layer = LayerConstants::SketchbookDrawing;
    drawing->object.SetParent(drawingHolder, false);
    // Position and scale are local, so they are set after the parent and measured from the holder.
    drawing->transform.SetLocalPosition({});
    drawing->transform.SetLocalScale(SCALE_ON_CANVAS);

    // Made for the first hero and left with the manager, so that the next one finds it there.
    if (isHero && !manager->glitterDrawing && glitterDrawTemplate)
        manager->glitterDrawing = glitterDrawTemplate->Instantiate(sheet)->GetComponent<GlitterDrawing>();
    SetShown(glitterButton, isHero);
    if (guidePanel) {
        auto* original = ReadyMadeHero();
        // An empty id tells the panel that no ready-made hero is being drawn.
        guidePanel->SetupType(type, original ? original->itemInstanceId : "");
        OnToggleGuide(false);
        // A hero is traced from the controller's own figure, anything else from the panel's
        // default guide. EditSketchbookDrawing and GoOnWithFirstHero take the figure away again
        // when the page is not empty.
        invitation->sprite = isHero ? heroInvitation : guidePanel->DefaultGuide();
    }
    // Needs a drawing in progress, so it has to follow the assignment to the manager.
    InitializeThickness();
}

void SketchbookController::EditSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing) {
    NewSketchbookDrawing(drawing->GetSketchbookDrawingType());
    auto inProgress = DrawingInProgress();
    // The call above can return without a drawing, for instance when there is no manager.
    if (!inProgress) return;
    if (invitation) invitation->sprite = nullptr;  // it has a figure of its own
    inProgress->LoadDrawing(drawing, true, true, false);
    // The pencil goes on in the colour of the last line that the record remembers.
    colorPicker->GoOnWith(drawing->lastLineColor);
    InitializeThickness();
}

// Whom the window was closed on.
void SketchbookController::GoOnWithFirstHero() {
    auto drawing = DrawingInProgress();
    auto hero = drawing ? UnfinishedHero::Load() : std::nullopt;
    if (!hero) return;
    drawing->GoOnWithPage(hero->page);
    if (invitation) invitation->sprite = nullptr;
    // A name the player chose must not pass for a suggestion, which would be replaced by the first
    // letter typed. If the hero still bears the suggested name, it may be replaced as before.
    if (hero->name != suggestedName) suggestedName.clear();
    drawingName->SetValueSilently(hero->name);
    tickWaits = 1;  // a second tap on the story's "Skip" lands on it
}

// The name.

// One that is free, for those who cannot think of any, or cannot write yet.
static std::string ExampleName(DrawingType type) {
    // A ready-made hero shares the placeholder text of the drawn one, while the names already
    // taken are looked up under the type that was given.
    auto kind = IsHeroDrawing(type) ? DrawingType::Rararadi : type;
    return PlayerData::GetUniqueSketchbookDrawingName(
        Localization::Get("Drawing/Placeholder_My" + ToText(kind)),
        PlayerData::Instance().GetDrawingNames(type));
}

void SketchbookController::ShowNameAndTitle(const DrawingData& record, bool allowCancel) {
    // Only a nameless drawing that may not be cancelled has a name filled in. Any other shows its
    // own, and the example appears merely as the grey hint of the field.
    bool suggestsName = !allowCancel && record.name.empty();
    // The old subscription ends before the value is set and the new one begins after it, so the
    // name put in here is not checked as if the player had typed it.
    nameCheck.Dispose();
    drawingName->limit = Constants::DrawingName_Max_Length;
    exampleName = ExampleName(record.type);
    suggestedName = suggestsName ? exampleName : "";
    drawingName->SetValue(suggestsName ? suggestedName : record.ShownName());
    if (drawingName->hint) drawingName->hint->text = exampleName;
    drawingName->Activate();
    nameCheck =
        drawingName->changed.Subscribe(this, [this](const std::string& name) { CheckDrawingName(name); });
    drawingTitle->text = IsHeroDrawing(record.type) ? Localization::Get("Drawing/DrawLabel_Rararadi")
                                                    : Format(Localization::Get("Drawing/Title"),
                                                             Enumerations::GetLocalized(record.type));
}

bool SketchbookController::IsUniqueName(const std::string& name) const {
    auto drawing = DrawingInProgress();
    if (!drawing) return false;
    // A stored drawing may keep its own name. That name is among the taken ones, so without this
    // line the drawing would count as a duplicate of itself.
    if (auto own = drawing->GetDrawingData(); own && own->instanceReference && own->name == name) return true;
    auto taken = PlayerData::Instance().GetDrawingNames(drawing->drawingType);
    return std::ranges::find(taken, name) == taken.end();
}

SketchbookController::SetDrawingNameResult SketchbookController::SetDrawingName() {
    auto drawing = DrawingInProgress();
    if (!drawingName || !IsReadable(drawingName->Value()) || !drawing)
        return SetDrawingNameResult::MissingName;
    if (!IsUniqueName(drawingName->Value())) return SetDrawingNameResult::DuplicateName;
    auto own = drawing->GetDrawingData();
    // The name on display can differ from the stored one. If the player left it untouched, the
    // stored name is kept and not overwritten by the way it was shown.
    drawing->object.name = own && own->ShownName() == drawingName->Value() ? own->name : drawingName->Value();
    return SetDrawingNameResult::OK;
}

// Or else tells the player what is wrong with it.
bool SketchbookController::AcceptName(const std::string& label) {
    auto result = SetDrawingName();
    bool accepted = result == SetDrawingNameResult::OK;
    // The tap is refused, but the example is filled in, so the next one can succeed. It is
    // assigned to suggestedName before the field changes; CheckDrawingName then finds both equal
    // and lets it stand as a suggestion.
    if (result == SetDrawingNameResult::MissingName) drawingName->SetValue(suggestedName = exampleName);
    if (!accepted) drawingName->Activate();
    HighlightUIElement(drawingName->object, accepted);
    // Comes last, because setting the value above runs CheckDrawingName, which hides the hint.
    if (!accepted) ShowHint(Format(Localization::Get("Drawing/NamePanel_Hint_" + ToText(result)), label));
    return accepted;
}

// Only what was typed, wherever the caret stood; after any other change, all of it.
static std::string TypedInto(const std::string& before, const std::string& after) {
    // Compared by characters and not by bytes, so that a letter of several bytes is not cut in
    // two.
    std::u32string old = ToCharacters(before), now = ToCharacters(after);
    if (now.size() <= old.size()) return after;
    // "Cat 1" turned into "CaBt 1" first differs at place 2 and is 1 longer; what follows the new
    // letter, "t 1", equals the old text from place 2, so "B" is returned. If the rest does not
    // match, more than an insertion has happened and the whole text is kept.
    size_t place = size_t(std::ranges::mismatch(old, now).in1 - old.begin()), typed = now.size() - old.size();
    if (now.substr(place + typed) != old.substr(place)) return after;
    return FromCharacters(now.substr(place, typed));
}

void SketchbookController::CheckDrawingName(const std::string& name) {
    // Setting the value further down raises the change event again; the flag ends that inner call
    // at once.
    if (checkingName) return;
    std::string cleaned = Validation::VerifyDrawingName(name);
    HighlightUIElement(drawingName->object, true);
    if (cleaned == name) {
        HideHint();
    } else {
        ShowHint(Localization::Get("Drawing/NamePanel_Hint_BadCharacter"));
        PlaySound(AudioReference::NameNotEntered);
    }
    // The first text that differs from the suggestion uses it up: only the typed part stays, and
    // suggestedName is emptied. From then on TypedInto compares with an empty text and returns
    // everything, so later edits lose nothing.
    if (cleaned != suggestedName) {
        std::string typed = TypedInto(suggestedName, cleaned);
        if (typed != cleaned) drawingName->SetValueSilently("");  // the caret stood in the middle of it
        cleaned = typed;
        suggestedName.clear();
    }
    checkingName = true;
    drawingName->SetValue(cleaned);
    checkingName = false;
}

void SketchbookController::ShowHint(const std::string& hint) {
    drawingNameHint->text = hint;
    drawingNameHintContainer->Show();
}

void SketchbookController::HideHint() { drawingNameHintContainer->Hide(); }

void SketchbookController::HighlightUIElement(SceneObject& uiElement, bool finish) {
    // The flag is turned round: finish means that the highlight goes out. An element without one
    // is left alone.
    if (auto highlight = uiElement.GetComponent<HighlightUI>()) highlight->Highlight(!finish);
}

// Keeping it.

// What the hints call a drawing.
static std::string LabelOf(DrawingType type) {
    return IsHeroDrawing(type) ? Localization::Get("Drawing/StickFigureReference")
                               : Enumerations::GetLocalized(type);
}

static std::string EmptyDrawingHint(const std::string& label) {
    return Format(Localization::Get("Drawing/NamePanel_Hint_EmptyDrawing"), label);
}

// A page on which everything was erased has none.
bool SketchbookController::HasPaint() const {
    auto picture = sketchbookRenderTexture->Read();
    // Transparent pixels and white ones both count as bare paper; the search ends at the first
    // pixel that is neither.
    return std::ranges::any_of(picture->Pixels(),
                               [](Color32 pixel) { return pixel.a > 0 && pixel != Color32(Color::White); });
}

// Gives the saved record. When the disk refuses it there is none, and all is as before.
std::shared_ptr<DrawingData> SketchbookController::Keep(SketchbookDrawing& drawing,
                                                        const std::function<void()>& store) {
    // The record is changed before it is stored, so that the new name and flag are written along
    // with the picture. The old values are noted here for the case that storing fails.
    auto before = drawing.GetDrawingData();
    std::string oldName = before ? before->name : "";
    bool hadChanges = before && before->hasChanges;
    if (before) {
        before->hasChanges = IsReadyMadeHeroPaintedOn();
        before->ChangeName(drawing.object.name);
    }
    store();
    auto saved = drawing.GetDrawingData();
    // Success shows in the drawing holding another record than before, one with an instance
    // reference. If the record is still the old one, nothing was stored and the lines below put
    // its name and flag back.
    if (saved != before && saved->instanceReference) {
        // Once a hero is stored, the page put aside on quitting must not come up again.
        if (saved->type == DrawingType::Rararadi) UnfinishedHero::Forget();
        return saved;
    }
    if (before) {
        before->ChangeName(oldName);
        before->hasChanges = hadChanges;
    }
    return nullptr;
}

void SketchbookController::OnClick_CompleteButton() {
    // GoOnWithFirstHero sets this to 1, so completing is refused for the first second after an
    // unfinished hero has been brought back.
    if (tickWaits > 0) return;
    auto drawing = DrawingInProgress();
    // Without a drawing there is nothing to check or store, so only the screen is closed.
    if (!drawing) return Close();
    std::string label = LabelOf(drawing->drawingType);
    bool painted = HasPaint();
    if (!painted) ShowHint(EmptyDrawingHint(label));
    // On an empty page the name is not even looked at, so its hint cannot replace the one about
    // the page.
    if (!painted || !AcceptName(label)) {
        // A refusal is reported only as long as the step of the first accepted hero has not been
        // passed.
        if (drawing->drawingType == DrawingType::Rararadi &&
            !AnalyticsManager::StaticHasPassedMainFtueEvent(FtueStep::draw_hero_ok))
            AnalyticsManager::StaticMainFtueEvent(FtueStep::draw_hero_reject);
        return;
    }
    AnalyticsManager::PlayerDrawEvent(label);
    auto manager = DrawingManager::instance;
    auto saved = Keep(*drawing, [&] { manager->CompleteCurrentDrawing(); });
    // When storing failed, the screen stays open with the drawing on it, and the player can try
    // again.
    if (!saved) return;
    // The drawing is finished. If the manager still held it, the next Show would cancel it.
    manager->currentDrawing = nullptr;
    auto entry = currentSketchbookGridEntry;
    // Taken out of the entry before the book and the screen are touched, so it can run only once.
    auto waiting = entry ? std::exchange(entry->drawingCompletedCallback, {}) : nullptr;
    HandToBook(saved);
    Close();
    if (waiting) waiting(saved);  // last: it may ask for the next drawing, or leave the scene
}

// Nobody can be asked any more, so nothing that is stored changes: what lies on the desk becomes a drawing of
// its own. The first hero waits until he is asked for again, but the first drawing of a tool is completed.
void SketchbookController::OnApplicationQuit() {
    auto drawing = DrawingInProgress();
    if (!visible || !drawing || !IsChanged() || !HasPaint()) return;
    if (!IsReadable(drawingName->Value())) drawingName->SetValue(suggestedName = exampleName);
    auto& player = PlayerData::Instance();
    bool isHero = IsHeroDrawing(drawing->drawingType);
    // The first hero is put aside in the form that GoOnWithFirstHero reads. A first decoration has
    // no tool type, so it passes both tests and is stored as a copy below.
    if (!player.HasADrawingOfType(drawing->GetSketchbookDrawingType())) {
        if (isHero) return UnfinishedHero{drawingName->Value(), sketchbookRenderTexture->Read()}.Save();
        if (Constants::GetToolType(drawing->drawingType) != ToolType::None) return OnClick_CompleteButton();
    }
    if (isHero) drawing->drawingType = DrawingType::Rararadi;  // a ready-made one stays as it is
    drawing->object.name = drawingName->Value();
    drawing->SetDrawingData();  // which finds a name that is free
    // The copy is entered in the player's data only if its picture could be written.
    if (drawing->SaveDrawingToPng(sketchbookRenderTexture)) player.SaveCopyDrawing(drawing->GetDrawingData());
}

void SketchbookController::HandToBook(const std::shared_ptr<DrawingData>& saved) {
    auto entry = currentSketchbookGridEntry;
    if (!entry) return;
    auto& player = PlayerData::Instance();
    entry->SetupDrawing(saved);
    player.AddSketchbookDrawing(saved, true);
    // Only a tool that is owned but not carried moves into the loadout; one that is not owned, or
    // is carried or equipped already, keeps its state.
    if (ToolType tool = Constants::GetToolType(saved->type);
        tool != ToolType::None && player.HasTool(tool) == LoadoutState::Has)
        player.HasTool(tool, LoadoutState::InLoadout);
    entry->SelectDrawing();
}

void SketchbookController::HandleDrawingSelectionType(const DrawingData& drawing) {
    auto hero = Player::instance;
    // Where there is no hero, nobody can put the drawing on or take it in hand.
    if (!hero) return;
    if (IsHeroDrawing(drawing.type)) {
        hero->LoadRararadi(false, drawing.GetSketchbookDrawingType());
        return;
    }
    ToolType tool = Constants::GetToolType(drawing.GetSketchbookDrawingType());
    if (tool == ToolType::None || !DrawingManager::instance) return;
    LoadoutState state = PlayerData::Instance().HasTool(tool);
    // Choosing a picture for a tool does not put the tool into the loadout: one left at home stays
    // there and is not equipped.
    if (state != LoadoutState::InLoadout && state != LoadoutState::Equipped) return;
    DrawingManager::instance->EquipTool(tool);
    if (auto level = GamePlayController::Instance(); level && level->toolBar) level->toolBar->SetTool(tool);
}

void SketchbookController::OnClick_ShareButton() {
    auto drawing = DrawingInProgress();
    if (!drawing) return;
    if (!HasPaint()) return ShowHint(EmptyDrawingHint(Enumerations::GetLocalized(drawing->drawingType)));
    if (!AcceptName(LabelOf(drawing->drawingType))) return;
    auto picture = sketchbookRenderTexture->Read();
    // Stores the page but, unlike the complete button, leaves the drawing on the desk, so the
    // player can go on with it.
    auto saved = Keep(*drawing, [] { DrawingManager::instance->SaveCurrentSketchbookDrawing(); });
    auto entry = currentSketchbookGridEntry;
    if (!saved || !entry) return;
    // From here on IsChanged measures against this page and this name, so leaving right after
    // sharing asks nothing.
    sharedPicture = picture;
    nameBefore = drawingName->Value();
    entry->SetDrawing(saved);
    if (entry->selected) entry->SelectDrawing();  // the hero in the level changes, too
    drawingSharerTemplate->Instantiate()->GetComponent<DrawingSharer>()->ShareDrawing(saved->type, saved);
}

// Taking it back.

void SketchbookController::OnClick_UndoButton() { DrawingManager::instance->UndoCurrentDrawing(false); }

void SketchbookController::OnClick_ClearButton() {
    auto clear = [] {
        // Looked up when the answer comes and not when the question is put, since the manager may
        // be gone by then.
        if (auto manager = DrawingManager::instance) manager->ClearCurrentDrawing();
    };
    GamePlayController::ConfirmAction(Localization::Get("Dialogs/ConfirmMenu_Message_ClearButton"), clear,
                                      [] {});
}

void SketchbookController::ShowRevertButton(const DrawingData& record) {
    SetShown(revertButton, record.type == DrawingType::RararadiPro);
    auto* original = ReadyMadeHero();
    // The button itself depends on the record's type alone; its picture is replaced only when the
    // original is found and has an image.
    if (original && original->image && revertButtonSprite)
        revertButtonSprite->sprite = Sprite::Create(original->image);
}

void SketchbookController::RestoreSketchbookDrawing() {
    // Runs after the player has agreed. Controller, drawing and ready-made hero are therefore
    // looked up afresh, and if one of them is missing nothing happens.
    auto revert = [self = Ref<SketchbookController>(this)] {
        auto drawing = DrawingInProgress();
        auto* original = self && drawing ? self->ReadyMadeHero() : nullptr;
        if (!original) return;
        auto record = self->currentSketchbookGridEntry->drawing;
        // The page is emptied first, so that no stroke of the player's remains on the original.
        DrawingManager::instance->ClearCurrentDrawing();
        drawing->LoadDrawingOriginal(record, true, true, false);
        self->colorPicker->GoOnWith(record->lastLineColor);
        self->drawingName->SetValue(DrawingData::TranslateGivenName(original->name));
        // Makes IsChanged see the return to the original, which takes no stroke and would
        // otherwise be left without a question.
        self->reverted = true;
    };
    GamePlayController::ConfirmAction(Localization::Get("Dialogs/ConfirmMenu_Message_RevertButton"), revert,
                                      [] {});
}

void SketchbookController::CancelDrawing() {
    if (auto entry = currentSketchbookGridEntry) {
        // Only the record of a default entry is removed from the player's data; a drawing that was
        // stored earlier stays there.
        if (entry->defaultEntry) PlayerData::Instance().RemoveSketchbookDrawing(entry->drawing);
        entry->DrawingCancelled();
    }
    if (auto manager = DrawingManager::instance) manager->CancelCurrentDrawing();
    texturePainter->Clear();
}
