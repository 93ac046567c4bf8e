/*
 * Answers questions that many parts of the game share: what kind of scene a name stands for, which
 * level and stage it holds, how the enumerations for drawings, pencils and tools correspond, and
 * which icon, colour or text belongs to a value. Nearly all of it is lookup without state; only
 * the layer names are registered, once, while the program's static objects are set up. Lookups
 * that fail give None, an empty value or a neutral colour instead of throwing, so callers have to
 * test for these.
 */
#include "game/foundation/Constants.h"

#include <algorithm>
#include <bit>

#include "engine/core/Layers.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Text.h"
#include "engine/data/Localization.h"
#include "engine/data/Settings.h"
#include "engine/render/Texture.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/PalloColors.h"
#include "game/foundation/SketchbookTypes.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/QuestData.h"

// Content calls the layers as the code does.
[[maybe_unused]] static const bool LAYERS_ARE_NAMED = [] {
    using Mask = decltype(LayerMaskConstants::Default);
    const std::pair<unsigned, const char*> names[] = {{Mask::Default, "Default"},
                                                      {Mask::TransparentFX, "TransparentFX"},
                                                      {Mask::IgnoreRaycast, "IgnoreRaycast"},
                                                      {Mask::Water, "Water"},
                                                      {Mask::UI, "UI"},
                                                      {Mask::Background, "Background"},
                                                      {Mask::Terrain, "Terrain"},
                                                      {Mask::Lit, "Lit"},
                                                      {Mask::Trees, "Trees"},
                                                      {Mask::Choppable, "Choppable"},
                                                      {Mask::SketchbookDrawing, "SketchbookDrawing"},
                                                      {Mask::LiquidMask, "LiquidMask"},
                                                      {Mask::Wireable, "Wireable"},
                                                      {Mask::NoDraw, "NoDraw"},
                                                      {Mask::UI3D, "UI3D"},
                                                      {Mask::NoRararadiCollision, "NoRararadiCollision"},
                                                      {Mask::Rararadi, "Rararadi"},
                                                      {Mask::Interactable, "Interactable"},
                                                      {Mask::WorldDrawing, "WorldDrawing"},
                                                      {Mask::WorldCanvas, "WorldCanvas"},
                                                      {Mask::Nest, "Nest"}};
    // Each mask must have a single bit set, for the count of zeros below it is the layer's number:
    // 1 << 5 gives 5.
    for (auto [mask, name] : names) Layers::SetName(std::countr_zero(mask), name);
    return true;
}();

namespace Constants {

// Read in both directions, so a drawing type belongs in one group only; GetBlueprintType would
// stop at the first. Critter has no types, so no drawing type leads back to it.
const std::vector<BlueprintGroup> blueprintSketchbookTypes = {
    {BlueprintType::Critter, {}},
    {BlueprintType::Decoration,
     {SketchbookDrawingType::Tree, SketchbookDrawingType::Object, SketchbookDrawingType::Building,
      SketchbookDrawingType::NPC, SketchbookDrawingType::SkyObject, SketchbookDrawingType::MiscObject}},
    {BlueprintType::Rararadi, {SketchbookDrawingType::Rararadi}},
    {BlueprintType::Tool,
     {SketchbookDrawingType::Pickaxe, SketchbookDrawingType::Sword, SketchbookDrawingType::Wrench,
      SketchbookDrawingType::Axe}},
};

std::string GetActiveSceneName() { return Scenes::Active().name; }

bool IsActiveScene1X1() { return GetActiveSceneName() == Scene_Level_1x1; }

// Looks for the parts anywhere in the name, in exact case and in this order: a level's prefix wins
// over "Hub", and "Hub" over "Dungeon". A level whose name ends in 3 is a boss level, and a name
// with none of the parts counts as UI.
SceneType GetSceneType(std::string_view name) {
    auto has = [&](std::string_view part) { return name.find(part) != name.npos; };
    if (has(Scene_Level_Prefix)) return name.ends_with('3') ? SceneType::PlayableBoss : SceneType::Playable;
    if (has("Hub")) return SceneType::Hub;
    return has("Dungeon") ? SceneType::Dungeon : SceneType::UI;
}

// Dungeons count as playable here; use GetSceneType where the difference matters.
SceneType GetActiveSceneType() {
    SceneType type = GetSceneType(GetActiveSceneName());
    return type == SceneType::Dungeon ? SceneType::Playable : type;
}

static bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Both numbers of the first "Level_2x3" in the name, as digits.
static bool FindStageDigits(std::string_view name, std::string_view& level, std::string_view& stage) {
    static constexpr std::string_view PREFIX = "level_";
    auto digits = [&](size_t from) {
        size_t end = from;
        while (end < name.size() && IsDigit(name[end])) end++;
        return name.substr(from, end - from);
    };
    // The bound leaves at least one character after the prefix. A place that fails does not end
    // the search: in "Level_x Level_2x3" the second one is found. For "Level_12x3", level is "12",
    // between is 6 + 2 = 8, where the x stands, and stage is "3".
    for (size_t at = 0; at + PREFIX.size() < name.size(); at++) {
        if (!EqualsIgnoringCase(name.substr(at, PREFIX.size()), PREFIX)) continue;
        level = digits(at + PREFIX.size());
        size_t between = at + PREFIX.size() + level.size();
        // Setting the bit 0x20 turns 'X' into 'x' and leaves 'x' as it is, so both are accepted.
        if (level.empty() || between >= name.size() || (name[between] | 0x20) != 'x') continue;
        stage = digits(between + 1);
        if (!stage.empty()) return true;
    }
    return false;
}

// Gives nothing if either number is too large for an int, even though its digits were found.
std::optional<LevelAndStage> FindStage(std::string_view name) {
    std::string_view levelDigits, stageDigits;
    if (!FindStageDigits(name, levelDigits, stageDigits)) return {};
    auto level = ParseInteger(levelDigits), stage = ParseInteger(stageDigits);
    if (!level || !stage || !std::in_range<int>(*level) || !std::in_range<int>(*stage)) return {};
    return LevelAndStage{int(*level), int(*stage)};
}

// Both outputs are written in either case; they are 0 when the name holds no stage.
bool TryGetLevelAndStage(std::string_view name, int& level, int& stage) {
    auto found = FindStage(name);
    level = found ? found->level : 0;
    stage = found ? found->stage : 0;
    return found.has_value();
}

// Asks only whether the digits are there, not whether they fit into an int, so FindStage can still
// give nothing for a name that passes.
bool IsValidLevel(std::string_view name) {
    std::string_view level, stage;
    return FindStageDigits(name, level, stage);
}

// Gives 1, 0 or -1. The 0 also stands for a name without a stage, so it does not prove that two
// stages are equal.
int CompareStages(std::string_view a, std::string_view b) {
    auto first = FindStage(a), second = FindStage(b);
    if (!first || !second) return 0;
    return (first > second) - (first < second);
}

void SetCurrentAndFarthestStageReached(int level, int stage) {
    PlayerData::Instance().SaveCurrentStage(Format(Scene_Level, level, stage));
}

// Reads exactly three characters at the start, with a small x and one digit on each side, and
// ignores what follows: "2x3_b" gives 2 and 3, while "12x3" gives nothing because its second
// character is no x.
std::optional<LevelAndStage> MatchLevelPattern(std::string_view text) {
    if (text.size() < 3 || !IsDigit(text[0]) || text[1] != 'x' || !IsDigit(text[2])) return {};
    return LevelAndStage{text[0] - '0', text[2] - '0'};
}

// Stricter than FindStage: the prefix has to open the name, in its exact case.
std::optional<LevelAndStage> MatchSceneLevelPattern(std::string_view name) {
    if (!name.starts_with(Scene_Level_Prefix)) return {};
    return MatchLevelPattern(name.substr(std::string_view(Scene_Level_Prefix).size()));
}

const std::vector<SketchbookDrawingType>& GetSketchbookDrawingTypes(BlueprintType blueprint) {
    // Static because a reference is returned; a local list would be gone by the time the caller
    // reads it. A blueprint without a group and one with an empty group look the same to the
    // caller.
    static const std::vector<SketchbookDrawingType> NONE;
    for (auto& group : blueprintSketchbookTypes)
        if (group.blueprint == blueprint) return group.types;
    return NONE;
}

BlueprintType GetBlueprintType(SketchbookDrawingType type) {
    for (auto& group : blueprintSketchbookTypes)
        if (std::ranges::find(group.types, type) != group.types.end()) return group.blueprint;
    return BlueprintType::None;
}

SketchbookDrawingType GetDefaultDrawingType() { return SketchbookDrawingType::Rararadi; }

// The member of the other enumeration with the same name.
template <class To, class From>
static To FindNamesake(From value) {
    // The link between the enumerations is the spelling of their members alone. Renaming a member
    // in just one of them still compiles, but the lookup then ends in None with a warning in the
    // log.
    if (auto found = ParseEnum<To>(ToText(value))) return *found;
    ChannelLogger::LogChannel("info", LogSeverity::Warning,
                              "Get{0} can't find {0} for {1} {2}, setting to {3}", EnumOf<To>().Name(),
                              EnumOf<From>().Name(), value, To::None);
    return To::None;
}

DrawingType GetDrawingType(SketchbookDrawingType type) { return FindNamesake<DrawingType>(type); }

DrawingType GetDrawingType(PencilType type) {
    // Cloud and Rain belong together under different names, so the pair is handled before the
    // search by name, here and in the opposite direction below. Change both together.
    return type == PencilType::Cloud ? DrawingType::Rain : FindNamesake<DrawingType>(type);
}

PencilType GetPencilType(SketchbookDrawingType type) { return FindNamesake<PencilType>(type); }

PencilType GetPencilType(DrawingType type) {
    return type == DrawingType::Rain ? PencilType::Cloud : FindNamesake<PencilType>(type);
}

ToolType GetToolType(SketchbookDrawingType type) {
    // Unlike FindNamesake, this logs nothing when no tool has the name; None is the whole answer.
    return ParseEnum<ToolType>(ToText(type)).value_or(ToolType::None);
}
ToolType GetToolType(DrawingType type) { return ParseEnum<ToolType>(ToText(type)).value_or(ToolType::None); }

// For callers that know the enumeration only at run time: the value is turned into its name there,
// and the name is looked up among the drawing types.
SketchbookDrawingType GetSketchbookDrawingType(const EnumInfo& info, int value) {
    std::string name = info.NameOf(value);
    if (auto found = ParseEnum<SketchbookDrawingType>(name)) return *found;
    ChannelLogger::LogChannel(
        "info", LogSeverity::Warning,
        "GetSketchbookDrawingType can't find SketchbookDrawingType from {0} for {1}, setting to {2}",
        info.Name(), name, SketchbookDrawingType::None);
    return SketchbookDrawingType::None;
}

const char* GetFSMEventFromDrawingType(DrawingType type) {
    // Built at the first call and kept. Several types may share an event, as Egg and GiantEgg do;
    // a type without one gives an empty text, never null.
    static const std::map<DrawingType, const char*> EVENTS = {
        {DrawingType::Leaf, LeafInteractionEvent},
        {DrawingType::Egg, EggInteractionEvent},
        {DrawingType::GiantEgg, EggInteractionEvent},
        {DrawingType::Rain, RainInteractionEvent},
        {DrawingType::Ice, IceInteractionEvent},
        {DrawingType::Bubble, BubbleInteractionEvent},
        {DrawingType::Fire, FireInteractionEvent},
        {DrawingType::Wind, WindInteractionEvent},
        {DrawingType::Storm, StormInteractionEvent},
        {DrawingType::Lodestone, LodestoneInteractionEvent},
        {DrawingType::Waterbomb, WaterbombInteractionEvent},
        {DrawingType::Firebomb, FirebombInteractionEvent},
        {DrawingType::Eggbomb, EggbombInteractionEvent},
        {DrawingType::IceShell, IceShellInteractionEvent},
        {DrawingType::IceSpikes, IceSpikesInteractionEvent},
        {DrawingType::FriedEgg, EggAttractionInteractionEvent},
        {DrawingType::Steam, SteamInteractionEvent},
    };
    auto event = EVENTS.find(type);
    return event == EVENTS.end() ? "" : event->second;
}

std::shared_ptr<Sprite> GetSprite(std::string_view path) {
    // An empty path means that no picture is wanted, so it is not logged. A path that fails to
    // load is, and both give null.
    if (path.empty()) return {};
    auto sprite = Resources::Load<Sprite>(path);
    if (!sprite)
        ChannelLogger::LogChannel("info", LogSeverity::Error, "Constants.GetSprite for {0} not found", path);
    return sprite;
}

std::shared_ptr<Sprite> GetSprite(const EnumInfo& info, int value) {
    // The path is made from the names of the enumeration and its member, so renaming either one in
    // code also changes which sprite is loaded.
    return GetSprite(Format(FileLocation_SpriteDefault, info.Name(), info.NameOf(value)));
}

Color GetTypeBackgroundColor(SketchbookTabType tab) {
    // There is no default label, so a compiler can point out a tab added later; until it has a
    // case, it is white.
    switch (tab) {
        case SketchbookTabType::Paused: return Color32(0xFF, 0xE9, 0x72);
        case SketchbookTabType::Market: return PalloColors::GetColorFromEnum(PalloColor::LightRed);
        case SketchbookTabType::Sketches: return Color32(0x62, 0xB2, 0xBA);
        case SketchbookTabType::Settings: return PalloColors::GetColorFromEnum(PalloColor::Gray);
        case SketchbookTabType::Achievements: return Color32(0xFF, 0x6A, 0x5D);
    }
    return Color::White;
}

float GetTabTypeSize(SketchbookTabType tab) {
    if (tab == SketchbookTabType::Achievements) return 200;
    return tab == SketchbookTabType::Sketches ? 170 : 150;
}

Color GetDrawingActionBackgroundColor(DrawingActionType action) {
    return action == DrawingActionType::Delete ? Color{1, 0, 0, 1} : Color(Color32(0x15, 0xC8, 0xE2));
}

std::string GetAchievementTypeLocString(PlayerActionType type) {
    switch (type) {
        case PlayerActionType::Kill: return Localization::Get("Achievement/Achievement_Type_Combat");
        case PlayerActionType::Collection:
            return Localization::Get("Achievement/Achievement_Type_Collection");
        // These three kinds share one text, so the result cannot be used to tell them apart.
        case PlayerActionType::Interact:
        case PlayerActionType::Complete:
        case PlayerActionType::Drawing: return Localization::Get("Achievement/Achievement_Type_Completion");
        case PlayerActionType::None: break;
    }
    return "";
}

std::shared_ptr<Sprite> GetNPCDailogIcon() { return GetSprite("NPC_exclamation_icon"); }

Color GetNPCQuestColor(NPCQuestStatus status) {
    if (status == NPCQuestStatus::RewardCollected) return rewardCollectQuestColor;
    return status == NPCQuestStatus::Expired ? Color::White : activeQuestColor;
}

// The quest is read only while it is open or in progress, and it may be null: GetQuestTypeIcon
// then gives an empty path, for which GetSprite returns null without logging. An expired quest has
// no bubble icon either.
std::shared_ptr<Sprite> GetNPCQuestBubbleIcon(NPCQuestStatus status, const QuestData* quest) {
    switch (status) {
        case NPCQuestStatus::Completed: return GetSprite("NPC_checkmark_icon");
        case NPCQuestStatus::RewardCollected: return GetSprite("NPC_RewardCollected_icon");
        case NPCQuestStatus::Open:
        case NPCQuestStatus::InProgress: return GetSprite(GetQuestTypeIcon(quest));
        case NPCQuestStatus::Expired: break;
    }
    return {};
}

const char* GetQuestTypeIcon(const QuestData* quest) {
    // A missing quest is treated as one with the action None.
    switch (quest ? quest->ActionType : PlayerActionType::None) {
        case PlayerActionType::Kill: return "SketchbookDrawingTypeDefault_Sword";
        case PlayerActionType::Interact: return "NPC_pencil_pickaxe";
        case PlayerActionType::Complete: return "NPC_star_icon";
        case PlayerActionType::Collection: return "NPC_vial_icon";
        case PlayerActionType::Drawing: return "SketchbookTabTypeDefault_Sketches";
        case PlayerActionType::None: break;
    }
    return "";
}

std::string GetAdAppKey() { return Settings::GetText("AdAppKey", "10000001"); }

std::string EncodeTo64(std::string_view text) {
    std::string ascii;
    // Replaces each character beyond ASCII by one question mark, however many bytes it took, so
    // the original cannot be recovered. "aé" becomes "a?" and is encoded as "YT8=".
    for (char32_t c : ToCharacters(text)) ascii += c < 128 ? char(c) : '?';
    return EncodeBase64(ascii);
}

}  // namespace Constants
