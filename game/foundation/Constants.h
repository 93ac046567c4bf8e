/*
 * Declares the look-ups that turn scene names, drawing types and quest states into stages, related
 * types, pictures and colours, and defines the fixed texts, numbers and tables used with them. A
 * scene name such as "Level_2x3" is read into a LevelAndStage, which can be compared, stored as
 * the player's progress, or put back into the numbered placeholders of the text formats. The
 * look-ups on the active scene and on the player's progress depend on the state of the running
 * game; the constants are fixed at start-up. Changing a constant's name is a matter for the
 * compiler, but changing its text breaks the link to whatever stores or listens for that text.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/CurrencyType.h"

// A forward declaration is enough here, because std::shared_ptr<Sprite> can be named and returned
// with Sprite still incomplete. Code that looks inside a sprite must include its full definition
// itself.
class Sprite;
// The fixed underlying type makes this a complete type without its list of values, so the
// functions below can take it by value. The full definition must also say int, or the two
// declarations conflict and the program does not compile.
enum class DrawingActionType : int;
enum class NPCQuestStatus : int;
enum class PlayerActionType : int;
enum class SketchbookTabType : int;
// Passed below by pointer alone, so its layout is not needed here.
struct QuestData;

// The first argument names the type and the others its values. A new kind of scene also has to be
// considered in IsStage, which names the kinds it accepts and answers false for the rest.
ENUM(SceneType, UI, Hub, Playable, PlayableBoss, Dungeon)

struct LevelAndStage {
    // The order of these two members is the order of comparison: level decides first, and stage
    // only between equal levels. Swapping them would sort 1x3 after 2x1. The default 0x0 comes
    // before the first stage, 1x1.
    int level = 0, stage = 0;
    // Being defaulted, it also brings == with it, so the operators <, <=, >, >=, == and != work
    // without further code. For example {1, 3} < {2, 1}, because 1 < 2 settles it before the
    // stages are looked at.
    auto operator<=>(const LevelAndStage&) const = default;  // in the order of play
};

// The game's shared vocabulary: small look-ups first, then the tables, then the texts by subject. The texts
// stand in files, content and services, so they are used exactly as they are written, misspellings included.
// Some have no reader in the game yet.
namespace Constants {

// Scenes and stages. The name of a stage's scene is "Level_2x3": level 2, stage 3.
std::string GetActiveSceneName();
// Asks about the one stage whose scene is Scene_Level_1x1, in the running game and not for a name
// passed in.
bool IsActiveScene1X1();
// Works from the name alone, so it can be asked about a scene that is not loaded.
SceneType GetSceneType(std::string_view sceneName);
// Because of this, IsStage(GetActiveSceneType()) is true inside a dungeon, while
// IsStage(SceneType::Dungeon) is false. Code that must tell a dungeon from a stage cannot rely on
// this function.
SceneType GetActiveSceneType();  // a dungeon counts as Playable here
// True for ordinary and boss stages, false for UI, Hub and Dungeon. It is constexpr, so it can
// also be used in compile-time checks.
constexpr bool IsStage(SceneType type) {
    return type == SceneType::Playable || type == SceneType::PlayableBoss;
}
// An empty optional means that the name holds no stage, so test it before reading the value. This
// form keeps "no stage" apart from a real result, without a reserved number.
std::optional<LevelAndStage> FindStage(std::string_view sceneName);            // anywhere in the name
// For callers that keep level and stage in separate variables. Both are overwritten on failure
// too, so an earlier value does not survive a call that returns false.
bool TryGetLevelAndStage(std::string_view sceneName, int& level, int& stage);  // the same; both 0 without one
bool IsValidLevel(std::string_view sceneName);
// The result 0 has two meanings, the same stage or nothing to compare. Where the difference
// matters, call FindStage on both names first; two filled LevelAndStage values can then be
// compared directly.
int CompareStages(std::string_view a, std::string_view b);     // -1, 0 or 1; 0 also when one is no stage
// Both arguments are plain ints, so the compiler does not notice when they are swapped: (2, 3) is
// level 2, stage 3, the same order as in the scene names.
void SetCurrentAndFarthestStageReached(int level, int stage);  // remembered by the player's data
// Reads the short form that the format levelFound writes, without the scene prefix: "2x3" gives
// {2, 3}. With one digit for each number, levels and stages from 10 up do not fit this notation.
std::optional<LevelAndStage> MatchLevelPattern(std::string_view levelFound);      // "2x3…", a digit each
// The same reading behind the prefix "Level_", so a bare "2x3" is a case for MatchLevelPattern
// instead.
std::optional<LevelAndStage> MatchSceneLevelPattern(std::string_view sceneName);  // "Level_2x3…"

// From one enumeration to another, mostly by equal names. None when nothing fits.
const std::vector<SketchbookDrawingType>& GetSketchbookDrawingTypes(BlueprintType blueprint);
// The way back from a drawing type to its blueprint. A blueprint can own several drawing types, so
// going from a type to its blueprint and back gives a list that may hold more than the type
// started from.
BlueprintType GetBlueprintType(SketchbookDrawingType type);
SketchbookDrawingType GetDefaultDrawingType();
// The type of the argument chooses the overload, here and in the pairs below. A plain int does not
// convert to an enumeration, so a stored number must be cast to the right type first.
DrawingType GetDrawingType(SketchbookDrawingType type);
DrawingType GetDrawingType(PencilType type);
// Many drawing types are no pencil, so callers should expect None here and check for it before
// using the result.
PencilType GetPencilType(SketchbookDrawingType type);
PencilType GetPencilType(DrawingType type);
ToolType GetToolType(SketchbookDrawingType type);
ToolType GetToolType(DrawingType type);
// Takes the enumeration as a description plus a number, so that one compiled function can serve
// many enumerations. The value has to belong to the enumeration that info describes, since the int
// itself carries no type.
SketchbookDrawingType GetSketchbookDrawingType(const EnumInfo& info, int value);
// Saves callers from passing the description by hand, which also rules out pairing a value with
// the wrong one. The constraint admits types that have a description, as EnumOf<T>() needs it.
template <DescribedEnum T>
SketchbookDrawingType GetSketchbookDrawingType(T value) {
    // The conversion to int is written out because a scoped enumeration does not convert by
    // itself. Values must fit an int for the described number to be the same one.
    return GetSketchbookDrawingType(EnumOf<T>(), int(value));
}
// The result is the text of an event, so it has to match the spelling used in the state machines,
// like the event names further down.
const char* GetFSMEventFromDrawingType(DrawingType type);

// Pictures and colours of the user interface.
std::shared_ptr<Sprite> GetSprite(std::string_view path);
// The counterpart of the two-argument GetSketchbookDrawingType: description and number together
// pick the picture, and the template below fills in both.
std::shared_ptr<Sprite> GetSprite(const EnumInfo& info, int value);
// The constraint also matters for overload choice. Without it, a string literal would match this
// template exactly and win over the string_view overload, which needs a conversion, and
// GetSprite("portal_key") would end up here.
template <DescribedEnum T>
std::shared_ptr<Sprite> GetSprite(T value) {
    // Passes two arguments, so the call goes to the overload above and does not come back to this
    // template.
    return GetSprite(EnumOf<T>(), int(value));
}
Color GetTypeBackgroundColor(SketchbookTabType tab);
float GetTabTypeSize(SketchbookTabType tab);
Color GetDrawingActionBackgroundColor(DrawingActionType action);
// Gives a text by value, so the caller owns it and may keep it as long as it likes.
std::string GetAchievementTypeLocString(PlayerActionType type);
std::shared_ptr<Sprite> GetNPCDailogIcon();
Color GetNPCQuestColor(NPCQuestStatus status);
// Takes the quest as well as the status, while the colour above follows from the status alone. Two
// quests in the same state may therefore get different icons.
std::shared_ptr<Sprite> GetNPCQuestBubbleIcon(NPCQuestStatus status, const QuestData* quest);
const char* GetQuestTypeIcon(const QuestData* quest);

// Base64 writes four characters for each three bytes and fills up with "=": "abc" becomes "YWJj",
// and "Hi" becomes "SGk=". Since other characters are replaced before encoding, decoding does not
// bring them back. This is an encoding that anyone can reverse and hides nothing.
std::string EncodeTo64(std::string_view text);  // Base64; what is not ASCII becomes a question mark

// Tables.
inline const std::vector<ToolType> ExcludedTools = {ToolType::None, ToolType::Torch, ToolType::Shield};
// Color32 takes channels from 0 to 255, while a Color written in braces takes 0 to 1. Here 191 /
// 255 is about 0.75, which gives a light red.
inline const Color interactedColor = Color32(255, 191, 191);
// Has the same value as Highlight_Color, but the two are separate constants: changing one leaves
// the other as it is.
inline const Color DisabledButton_Color = {0.5f, 0.5f, 0.5f, 1};
inline const Color DrawingControl_Undo_Button_Color = {1, 0.9f, 0, 1};
// Not to be confused with TovanConsts::HighlightedColor, a pale yellow for selected buttons. This
// one is a half grey.
inline const Color Highlight_Color = {0.5f, 0.5f, 0.5f, 1};
// In decimal 255, 178, 45, an orange. The hexadecimal form lets it be compared directly with
// colour codes from a design tool.
inline const Color activeQuestColor = Color32(0xFF, 0xB2, 0x2D);
inline const Color rewardCollectQuestColor = Color32(0x8F, 0xDB, 0xD1);
inline constexpr Vector3 SpawnEulerAngles = {35, 50, 0};

// Holds a single entry, GM at 1. Other currencies have no entry, so a look-up must be ready to
// find nothing.
inline const CurrencyBalances ConversionRate_Default = {{CurrencyType::GM, 1}};

// One blueprint with the drawing types that belong to it. The look-ups from blueprint to types and
// from type to blueprint describe the same relation in its two directions.
struct BlueprintGroup {
    BlueprintType blueprint;
    std::vector<SketchbookDrawingType> types;
};
// Defined in a source file, unlike the inline tables above, so it is built when that file's
// globals are. A global in another source file must not read it while being initialised, because
// the order between files is not fixed and the vector may still be unbuilt.
extern const std::vector<BlueprintGroup> blueprintSketchbookTypes;

// What players do first, as it is reported. The numbers are fixed.
ENUM(Analytics_FTUE_FunnelType, main, splash)
ENUM(Analytics_FTUE_Startup_Step, startscene_loadasync, splash_end, startscene_showstart, startscene_shown)
ENUM(Analytics_FTUE_Step, launch, tos, tos_ok, start, draw_nis, draw_hero_start, draw_hero_ok, hub_nis,
     level_start, level_nis_ok, level_pencil_rain, level_tree_grow, level_npc_start, level_npc_ok,
     draw_pick_start = 16, draw_pick_ok, level_rock_start, level_rock_ok, level_results = 26, hub_start = 28,
     hub_map, hub_travel, draw_hero_draw, draw_hero_reject, level_log_land, level_pencil_life,
     level_shroom1_revive, level_shroom1_water, level_bucket1_fill, level_shroom2_jump, level_cart_jump,
     level_bucket2_fill, level_bucket3_fill, level_pencil_wind, level_bridge1_fall, level_bridge2_fall,
     level_cart_start, level_1x2_results, platform_logged_in = 50, playfab_logged_in, player_data_loaded,
     localization_loaded, level_receive_rain = 55, level_tutorial1_ok, level_player_control1,
     level_water_bush_tut, level_water_flower_tut, level_water_tree_tut, level_water_mushroom_tut,
     level_farmer_clay, level_farmer_slimes, level_treegrow, level_tutorial2_ok, level_water_tree,
     level_farmer_bridge, level_cleansegoat, level_tutorial3_ok, level_water_grass, level_corrupt_goat_fix,
     level_farmer_pickaxe, level_tutorial4_ok, level_axe_nis_ok, level_goat_rock_break, level_farmer_vinerock,
     level_vinerock_break, level_rescue_start_ok, level_tutorial5_ok, level_grow_vine, level_vine_cutscene,
     level_climb_vine, level_tutorial6_ok, level_mushroom_ok, level_monster_pickaxe, level_tutorial7_ok,
     level_moreexplore, level_tutorial8_ok, level_log_mushroom, water_rem, corruption_rem, grass_rem,
     pick_rem, hub_farmer_end, level_1x2_vine_climb, level_cart_exit, level_walk_past_goatbridge,
     level_goatbridge_walkback, level_water_draw_open_tut, level_1x3_shroom1_revive, level_1x3_shroom1_water,
     level_1x3_npc1_start, level_1x3_npc1_end, level_1x3_mushroom_camera_start, level_1x3_mushroom_camera_end,
     level_1x3_shroom2_water, level_1x3_shroom2_jump, level_1x3_npc2_start, level_1x3_pencil_fire,
     level_1x3_npc2_end, level_1x3_furnace_revive, level_1x3_furnace_fire, level_1x3_tree_revive,
     level_1x3_tree_destroy, level_1x3_boss_defeat, level_1x3_npc3_start, level_1x3_npc3_end,
     level_1x3_npc4_start, level_1x3_npc4_end, level_1x3_wheel_water_rock, level_1x3_wheel_water,
     level_1x3_hamster_eat_flowers, level_1x3_conveyor_activate, level_1x3_conveyor_ride,
     level_1x3_intro_cine, level_1x2_intro_cine, level_1x2_rescue_intro_cine, level_1x2_cart_cine_1,
     level_1x2_cart_cine_2, level_1x2_cart_cine_3, level_1x2_cart_exit, level_1x3_shroom1_jump)

struct FtueFunnelDef {
    // Each pointer needs its own star; without the second one, eventPrefix would be a single char.
    // The struct does not own the texts, so they must outlive it, as string literals do.
    const char *filePath, *eventPrefix;
};
// The entries stand in the order of Analytics_FTUE_FunnelType: main, with number 0, belongs to
// "ftue_m.json", and splash, with number 1, to "ftue_s.json". A new funnel needs its entry at the
// matching place. In the step list above, a name without a number counts on from the one before,
// so draw_pick_ok is 17; a name put in the middle would shift those behind it up to the next fixed
// number.
inline constexpr FtueFunnelDef Analytics_FTUE_Funnel_Defs[] = {{"ftue_m.json", "ftue_m"},
                                                               {"ftue_s.json", "ftue_s"}};

// The values repeat the name of the type, so a value's name is understandable on its own, without
// the type beside it.
ENUM(AdRewarded, AdRewarded_ResumeLevelv1_3, AdRewarded_Dungeon_Token, AdRewarded_Pages, AdRewarded_Health)
ENUM(AdInterstitial, AdInterstitial_StartLevelv1_3, AdInterstitial_SettingRestartv1_3,
     AdInterstitial_DeathRestartv1_3)

// Numbers and limits.
inline constexpr bool INTERNAL_BUILD = true;
inline constexpr float TABLET_ASPECT_RATIO = 0.9f;
// Levels are counted from 1 in the scene names, so these are levels 1 to 3. Zero is left free for
// "no level", as TryGetLevelAndStage uses it.
inline constexpr int NumberOfLevels = 3;  // that have an asset bundle of their own
inline constexpr int HeartCrystals_Max = 17;
inline constexpr float cameraOffset = 0.005f;
inline constexpr float LineThickness_Min = 0.2f, LineThickness_Max = 1;
// Not a value between the two limits above: 30 lies far outside 0.2 to 1, so do not clamp it with
// them or compare it with a thickness kept in that range.
inline constexpr float LineThickness = 30;
// One side of a picture. A square one has 1024 x 1024 = 1,048,576 pixels, about 4 MB at four bytes
// each, and doubling the side makes that four times as much.
inline constexpr int SketchbookDrawingDimension = 1024;  // pixels
inline constexpr int DrawingName_Max_Length = 15;
inline constexpr int HealthFactor = 10;
inline constexpr float RTOWaitingTime = 0.75f;            // seconds
// That is 1 / 0.02 = 50 steps per second. A smaller value makes physics finer but costs more steps
// for the same time.
inline constexpr float DefaultFixedTimeScale = 0.02f;     // seconds per physics step
// Two days: 2 x 24 x 3600 = 172800.
inline constexpr int NotificationReminder_Time = 172800;  // seconds
inline constexpr float Volume_Default_SFX = 1, Volume_Default_Music = 1;
inline constexpr int AdsPlacement_DeathScene_TimeInterval = 5;
inline constexpr int AdsDecay_Count = 3;
inline constexpr int Analytics_FTUE_Event_Steps_Max = 5;
// A fixed number, so the reminder can be addressed again later without storing an id when it is
// scheduled. Other local notifications need different numbers.
inline constexpr int Local_Notification_Inactive_Id = 10001;

// The application.
inline constexpr const char* build_version_file_path = "Assets/Resources/Version.csv";
inline constexpr const char* commit_id_file_path = "Assets/Resources/GitVersion.csv";
inline constexpr const char* localization_csv_cdnpath = "Localization.csv";
// The same text as the path on the content server, but for the local file. They are separate so
// that one can move without the other.
inline constexpr const char* localization_csv_filepath = "Localization.csv";
// The leading slash means that this is appended to a directory without one at its end. The frame's
// path below follows the same rule.
inline constexpr const char* sharedrawing_image_file_path = "/sharedrawing_bg.png";
inline constexpr const char* sharedrawing_frame_image_file_path = "/sharedrawing_frame.png";
inline constexpr const char* defaultVersion = "0.0.0";
// Written with a capital letter, so a comparison with "true" fails. C++ streams write "true" or 1
// for a bool; use these constants where this spelling is expected.
inline constexpr const char* True = "True";
inline constexpr const char* False = "False";

// Scenes.
inline constexpr const char* Scene_Level = "Level_{0}x{1}";
// Must stay equal to the beginning of the format above it, since names are built with one and may
// be recognised by the other.
inline constexpr const char* Scene_Level_Prefix = "Level_";
// Takes the level alone: 2 gives "Level_2", which names a whole level and no stage.
inline constexpr const char* Scene_Level_Naming = "Level_{0}";
// Takes level and stage like the scene format, but starts with another word: 2 and 3 give
// "Stage_2x3", which is not the name of a scene. Put into Localization_Title, it gives the same
// term as Localization_Title_Stage.
inline constexpr const char* Scene_Stage_Naming = "Stage_{0}x{1}";
inline constexpr const char* Scene_LevelSelect = "LevelMenu_test";
inline constexpr const char* Scene_Bookshelf_Menu = "BookshelfMenu";
inline constexpr const char* Scene_Bookshelf_Cutscene = "BookshelfCutscene";
inline constexpr const char* Scene_LastPage = "LastPage";
inline constexpr const char* Scene_Playground = "Playground";
inline constexpr const char* Scene_GameScreen = "GameScreen";
inline constexpr const char* Scene_Combat_Prototype = "Combat_Prototype";
inline constexpr const char* Scene_Level_1x1 = "Level_1x1";
inline constexpr const char* Scene_Level_1x3 = "Level_1x3";
inline constexpr const char* Scene_Level_2x3 = "Level_2x3";
inline constexpr const char* Scene_Level_3x3 = "Level_3x3";
inline constexpr const char* Scene_Startup = "Intro";
// The same scene as Scene_Startup, so a test on the name cannot tell the two apart. Compare such
// texts as strings: == between two const char* compares addresses, not characters.
inline constexpr const char* Scene_Intro = "Intro";
// Contains "Intro", so a search for part of a name would find this scene as well. Compare the
// whole name.
inline constexpr const char* Scene_PreIntro = "PreIntro";
inline constexpr const char* Scene_TestMapGeneration = "TestMapGeneration";
// Three other scene names end in this word, so searching for "Hub" inside a name also finds
// PlayerHub, FriendHub and RararadiHub.
inline constexpr const char* Scene_Hub = "Hub";
inline constexpr const char* Scene_PlayerHub = "PlayerHub";
// Names a role, not a scene of its own: to start the game elsewhere, change this and leave
// Scene_PlayerHub alone.
inline constexpr const char* Scene_StartingScene = "PlayerHub";
inline constexpr const char* Scene_FriendHub = "FriendHub";
inline constexpr const char* Scene_RararadiHub = "RararadiHub";
inline constexpr const char* Scene_Transition = "Transition";
// Together with the next constant this marks a stretch in the order of play. Level_2x3 lies inside
// it, since {2, 2} < {2, 3} < {3, 3}, and so does any stage of level 3 before the third.
// CompareStages accepts these names directly.
inline constexpr const char* Level_Rararadi_CorruptBegins = "Level_2x2";
inline constexpr const char* Level_Rararadi_CorruptEnds = "Level_3x3";
inline constexpr const char* Level_Rararadi_Saved = "Level_1x3";

// Keys of an item's custom data and of a drawing's record.
inline constexpr const char* CustomData_Key_LevelFound = "LevelFound";
inline constexpr const char* CustomData_Key_PalloColor = "PalloColor";
inline constexpr const char* CustomData_Key_InkPot = "InkPot";
inline constexpr const char* CustomData_Key_GemPile = "GemPile";
inline constexpr const char* CustomData_Key_Treasure = "Treasure";
inline constexpr const char* CustomData_Key_Version = "Version";
inline constexpr const char* CustomData_Key_SketchbookDrawingType = "SketchbookDrawingType";
inline constexpr const char* CustomData_Key_Attributes = "Attributes";
inline constexpr const char* CustomData_Key_FileLocation = "FileLocation";
inline constexpr const char* CustomData_Key_Enhancement = "Enhancement";
inline constexpr const char* CustomData_Key_Color = "Color";
inline constexpr const char* CustomData_Key_UseCatalogData = "UseCatalogData";
// Keys of a drawing's record mostly begin with a small letter, those of an item's custom data with
// a capital. "type" and "Type" would be two different keys, so keep the case.
inline constexpr const char* CustomData_Key_DrawingData_Type = "type";
inline constexpr const char* CustomData_Key_DrawingData_Name = "name";
inline constexpr const char* CustomData_Key_DrawingData_Lines = "lines";
inline constexpr const char* CustomData_Key_DrawingData_LastModified = "lastModified";
inline constexpr const char* CustomData_Key_DrawingData_lastColor = "lastColor";
inline constexpr const char* CustomData_Key_DrawingData_lastThickness = "lastThickness";
inline constexpr const char* CustomData_Key_DrawingData_PngFile = "pngFile";
inline constexpr const char* CustomData_Key_DrawingData_HasChanges = "hasChanges";
// A date pattern in .NET notation, which strftime does not understand: MM is the month, mm the
// minute, fff the milliseconds, and quoted characters are copied. The time part looks like
// 09:05:07.042. The closing Z stands for UTC but converts nothing, so the time has to be in UTC
// before it is written.
inline constexpr const char* CustomData_Key_DrawingData_DateFormat = "yyyy'-'MM'-'dd'T'HH':'mm':'ss'.'fffZ";
inline constexpr const char* CustomData_Key_DrawingData_CDNFile = "CDNFile";
// Minutes, seconds and milliseconds without separators: 5 min 7.042 s gives "0507042". The hour is
// left out, so the text comes round again every hour and does not sort by time beyond that.
inline constexpr const char* CustomData_Key_DrawingData_CDN_DateFormat = "mmssfff";
inline constexpr const char* CustomData_Key_AssetBundleVersion = "AssetBundleVersion";
inline constexpr const char* CustomData_Key_AssetBundleName = "AssetBundleName";
inline constexpr const char* AssetBundle_ItemID_Format = "AssetBundle_{0}";
// A format for a value, while CustomData_Key_LevelFound is the key it goes with. Level 2 and stage
// 3 give "2x3", which MatchLevelPattern reads back as long as both numbers have one digit.
inline constexpr const char* levelFound = "{0}x{1}";
inline constexpr const char* Purchase_LocalPurchase = "LocalPurchase";

// Files, resources and content paths.
inline constexpr const char* FileLocation_SpriteDefault = "{0}Default_{1}";
inline constexpr const char* FileLocation_EnhancementImageDefault = "Enhancement/{0}";
inline constexpr const char* FileLocation_SketchbookDrawings = "{0}/SketchbookDrawings/";
// The directory above with a file name added. {0} is a root without a slash at its end, because
// the format brings its own.
inline constexpr const char* FileLocation_SketchbookDrawings_File = "{0}/SketchbookDrawings/{1}";
// Here {1} is the player's own folder, not a file as in the format above, so the two cannot be
// exchanged although both take two arguments. The result ends with a slash, ready for a file name.
inline constexpr const char* FileLocation_SketchbookDrawings_PlayerDirectory =
    "{0}/SketchbookDrawings/user_data/{1}/";
inline constexpr const char* FileLocation_AssetBundles = "{0}/AssetBundles/{1}";
inline constexpr const char* CDNFileLocation_CatalogDataFolder = "catalog_data";
// Has no leading slash and no root, as it is a path within the content storage and not on the
// device.
inline constexpr const char* CDNFileLocation_SketchbookDrawings_Format = "user_data/{0}/{1}/{2}";
inline constexpr const char* CDNFileLocation_DefaultInstanceId = "default";
inline constexpr const char* CDNFileLocation_DefaultPlayerId = "defaultPlayerId";
inline constexpr const char* CDNFileLocation_FileName_Format = "{0}.png";
inline constexpr const char* CDNFileLocation_AssetBundle_Format = "";
inline constexpr const char* FileLocation_SketchbookDrawings_Material = "Material/SketchbookMaterial";
inline constexpr const char* FileLocation_SketchbookDrawings_MaterialTint =
    "Material/SketchbookMaterial_Tint";
inline constexpr const char* FileLocation_PortalKey_Texture = "portal_key";
// A prefix: the name of the picture is appended directly, as the slash is already there.
inline constexpr const char* FileLocation_GuideImage = "GuideImage/";
// Content paths like this one have no file extension, while files read and written on disk, such
// as "ftue.json", are named with theirs.
inline constexpr const char* Pencil_Effect_Path = "Prefabs/PencilEffect";
inline constexpr const char* Prefab_DialogBox = "Prefabs/DialogBox";
inline constexpr const char* BubbleWindTemplateFsm = "FsmTemplates/BubbleWindEffectTemplate";
inline constexpr const char* IceShellTemplateFsm = "FsmTemplates/IceShellEffectTemplate";
inline constexpr const char* LodeBubbleTemplateFsm = "FsmTemplates/LodeBubbleEffectTemplate";
inline constexpr const char* Drawings_WorldDrawings = "WorldDrawings";
inline constexpr const char* Drawings_Leaves = "Leaves";
inline constexpr const char* Drawings_Wires = "Wires";
inline constexpr const char* LevelState_WireFolderName = "wire";
// Five values joined by underscores, against three in the object's name below. A value that itself
// held an underscore would make the name impossible to split again without doubt.
inline constexpr const char* LevelState_WireFileName = "{0}_{1}_{2}_{3}_{4}.dat";
inline constexpr const char* LevelState_WireObjectName = "wire_{0}_{1}_{2}";
inline constexpr const char* Analytics_Editor_Log_FilePath = "analytics.log";
inline constexpr const char* Analytics_FTUE_Config_FilePath = "ftue.json";
inline constexpr const char* Share_Save_Filename = "VORK_Drawing";

// Events and variables of the levels' state machines.
inline constexpr const char* RainInteractionEvent = "RainInteractionEvent";
// The state machines find an event by its text, and the compiler cannot check that anyone listens.
// After changing a text here, change the content that uses it too.
inline constexpr const char* BubbleInteractionEvent = "BubbleInteractionEvent";
inline constexpr const char* EggInteractionEvent = "EggInteractionEvent";
inline constexpr const char* EggAttractionInteractionEvent = "EggAttractionInteractionEvent";
inline constexpr const char* FireInteractionEvent = "FireInteractionEvent";
inline constexpr const char* IceInteractionEvent = "IceInteractionEvent";
inline constexpr const char* LeafInteractionEvent = "LeafInteractionEvent";
inline constexpr const char* WindInteractionEvent = "WindInteractionEvent";
inline constexpr const char* LodestoneInteractionEvent = "LodestoneInteractionEvent";
inline constexpr const char* LodestoneMagnetInteractionEvent = "LodestoneMagnetInteractionEvent";
inline constexpr const char* StormInteractionEvent = "StormInteractionEvent";
inline constexpr const char* SteamInteractionEvent = "SteamInteractionEvent";
inline constexpr const char* IceSpikesInteractionEvent = "IceSpikesInteractionEvent";
inline constexpr const char* WaterbombInteractionEvent = "WaterbombInteractionEvent";
inline constexpr const char* FirebombInteractionEvent = "FirebombInteractionEvent";
inline constexpr const char* EggbombInteractionEvent = "EggbombInteractionEvent";
inline constexpr const char* IceShellInteractionEvent = "IceShellInteractionEvent";
inline constexpr const char* FuseInteractionEvent = "FuseInteractionEvent";
inline constexpr const char* HealInteractionEvent = "HealInteractionEvent";
inline constexpr const char* NoToolInteractionEvent = "NoToolInteractionEvent";
inline constexpr const char* ToolInteractionEvent = "ToolInteractionEvent";
inline constexpr const char* CreatureAttackEvent = "CreatureAttackEvent";
inline constexpr const char* HamsterChargeEvent = "HamsterChargeEvent";
inline constexpr const char* IceMothInteractionEvent = "IceMothInteractionEvent";
inline constexpr const char* WireablePoweredEvent = "WireablePoweredEvent";
inline constexpr const char* WireableUnpoweredEvent = "WireableUnpoweredEvent";
inline constexpr const char* TurnGreen = "TurnGreen";
inline constexpr const char* startSequenceEvent = "startSequence";
// The name of the behaviour goes into the middle, so each behaviour has an event of its own, and
// the state machine can react to one without reading a parameter.
inline constexpr const char* CreatureBehaviorChangeEvent = "CreatureBehavior{0}Event";
inline constexpr const char* HitByGoatEvent = "HitByGoat";
// The text has nothing in common with the constant's name. Search for "toHitRocks" when looking
// for the state machines that use it.
inline constexpr const char* GoatDizzyEvent = "toHitRocks";
inline constexpr const char* ToolAttributes = "toolAttributes";
inline constexpr const char* AcceptedToolAttributes = "acceptedToolAttributes";
inline constexpr const char* DrawingObject = "drawingObject";
inline constexpr const char* DrawingEffectObject = "drawingEffectObject";
// The beginning of "drawingEffectObject", so a variable has to be found by its whole name and not
// by its first letters.
inline constexpr const char* DrawingEffectComponent = "drawingEffect";
inline constexpr const char* LodestoneAttractionStrength = "lodestoneAttractionStrength";
// The number comes last here, but in the middle of the names below: 3 gives "Curve Point 3" and
// "Curve 3 Start". The spaces belong to the names.
inline constexpr const char* PM_CurvePoint = "Curve Point {0}";
inline constexpr const char* PM_CurveStart = "Curve {0} Start";
inline constexpr const char* PM_CurveStartControl = "Curve {0} Start Control";
inline constexpr const char* PM_CurveEnd = "Curve {0} End";
inline constexpr const char* PM_CurveEndControl = "Curve {0} End Control";
// Filled with one of the kinds below: SpoutFire gives "turnFireOn", and SpoutSteam in the next
// format gives "turnSteamOff". The capital letters of the kinds are therefore part of the event's
// name.
inline constexpr const char* SpoutTurnOn = "turn{0}On";
inline constexpr const char* SpoutTurnOff = "turn{0}Off";
inline constexpr const char* SpoutFire = "Fire";
inline constexpr const char* SpoutLava = "Lava";
inline constexpr const char* SpoutMiasma = "Miasma";
inline constexpr const char* SpoutSteam = "Steam";
inline constexpr const char* SpoutWater = "Water";
// Goes into the same two formats as a single kind, giving "turnAllVentsOn" and "turnAllVentsOff",
// so addressing the whole group needs no separate code path.
inline constexpr const char* SpoutAll = "AllVents";
inline constexpr const char* HouseRebuild_AnimationName = "animation";

// What the hero died of.
inline constexpr const char* DeathSource_Boss = "Boss_{0}";
// The word before the underscore tells the kind of cause and the rest names it, so causes can be
// grouped by prefix.
inline constexpr const char* DeathSource_Creature = "Creature_{0}";
inline constexpr const char* DeathSource_DOT = "DOT_{0}";
inline constexpr const char* DeathSource_Obstacle = "Obstacle_{0}";

// Keys of the per-player store.
inline constexpr const char* TitleDataKey_SeenHubFlythrough = "SeenHubFlythrough";
// Such keys are already stored for existing players. With a changed text the old entry is no
// longer found, and the player counts as one who has not seen the prologue.
inline constexpr const char* TitleDataKey_SeenPrologue = "SeenPrologue";
// One entry for each cutscene of each stage: 2, 3 and a name X give
// "SeenCutSceneFlyThrough_2x3_X". Scenes without a stage use the next format, which takes two
// arguments instead of three.
inline constexpr const char* TitleDataKey_SeenCutSceneFlyThrough = "SeenCutSceneFlyThrough_{0}x{1}_{2}";
inline constexpr const char* TitleDataKey_SeenCutSceneFlyThrough_NoLevel = "SeenCutSceneFlyThrough_{0}_{1}";
inline constexpr const char* TitleDataKey_SteamFirstTimeReward = "SteamFirstTimeReward";
inline constexpr const char* TitleDataKey_PageCollected = "PageCollected";
// Takes level and stage in spite of its name, so what was bought is remembered for each stage
// separately.
inline constexpr const char* TitleDataKey_PageBoughtLevel = "PageBoughtLevel_{0}x{1}";
inline constexpr const char* Versus_AcceptedCount = "VersusAcceptedCount";
inline constexpr const char* Versus_CompletedCount = "VersusCompletedCount";

// Functions of the server, and requests to the content storage.
inline constexpr const char* CloudScript_Function_RevokeInventoryItem = "revokeInventoryItem";
// Differs from the function above by its last letter alone. A wrong name still compiles and shows
// up when the server is called.
inline constexpr const char* CloudScript_Function_RevokeInventoryItems = "revokeInventoryItems";
inline constexpr const char* CloudScript_Function_UpdateUserInventoryItemAllCustomData =
    "updateUserInventoryItemAllCustomData";
inline constexpr const char* CloudScript_Function_GetTitleInternalData = "getTitleInternalData";
inline constexpr const char* CloudScript_Function_GetUserInternalData = "getUserInternalData";
inline constexpr const char* CloudScript_Function_RequestCdnOp = "requestCdnOp";
inline constexpr const char* CloudScript_Function_ResetGame = "resetGame";
inline constexpr const char* CloudScript_Function_EnterDungeon = "enterDungeon";
// The two requests to the content storage begin with a capital, unlike the server functions above,
// and are not names of such functions.
inline constexpr const char* WebRequest_UploadFileToCDN = "UploadFileToCDN";
inline constexpr const char* WebRequest_DeleteFileFromCDN = "DeleteFileFromCDN";

// Localization terms.
inline constexpr const char* Localization_Title_Level = "LevelDetails/Title_Level_{0}";
inline constexpr const char* Localization_Title_Stage = "LevelDetails/Title_Stage_{0}x{1}";
inline constexpr const char* Localization_Goal_Stage = "LevelDetails/Goal_Stage_{0}x{1}";
inline constexpr const char* Localization_Goal_Rescued = "LevelDetails/Goal_Rescued";
// The general form of the two title formats above: "Stage_2x3" gives
// "LevelDetails/Title_Stage_2x3" and "Level_2" gives "LevelDetails/Title_Level_2". This suits
// callers that already hold such a name.
inline constexpr const char* Localization_Title = "LevelDetails/Title_{0}";
inline constexpr const char* Localization_Goal = "LevelDetails/Goal_{0}";
inline constexpr const char* Localization_Support_URL = "SettingsPanel/SupportURL";
inline constexpr const char* Localization_HowToPlayInstruction = "SettingsPanel/HowToPlayInstruction{0}";
// An achievement has five terms that differ in their ending: name, description, completion, hint
// and reward description. They share the same {0}, so a new achievement needs five entries in the
// localization.
inline constexpr const char* Localization_Achievements_Name = "Achievements/Achievement_VORK2_STAT_{0}_Name";
inline constexpr const char* Localization_Achievements_Description =
    "Achievements/Achievement_VORK2_STAT_{0}_Description";
inline constexpr const char* Localization_Achievements_Completion =
    "Achievements/Achievement_VORK2_STAT_{0}_Completion";
inline constexpr const char* Localization_Achievements_Hint = "Achievements/Achievement_VORK2_STAT_{0}_Hint";
inline constexpr const char* Localization_Achievements_RewardDescription =
    "Achievements/Achievement_VORK2_STAT_{0}_RewardDescription";
inline constexpr const char* Localization_Share_Message = "ShareMessage/ShareMessage_";
inline constexpr const char* Localization_Share_SaveTitle = "ShareMessage/SaveFile";
inline constexpr const char* Localization_PlayfabError = "ConnectGame/PLAYFAB_ERR_{0}";
inline constexpr const char* Localization_PlayfabError_AlreadyLinked_Facebook =
    "ConnectGame/AlreadyLinkedToFacebook";
inline constexpr const char* Localization_PlayfabError_AlreadyLinked_Organic =
    "ConnectGame/AlreadyLinkedToPlayfab";
// A suffix that brings its own underscore, to be put behind another term. The next two constants
// are prefixes, with their separator at the end.
inline constexpr const char* Localization_Description = "_Description";
inline constexpr const char* Localization_Enhancements = "Enhancements/";
inline constexpr const char* Localization_LoginInput = "PlayerInfoPanel/LoginInput_";
inline constexpr const char* NPCDialogLoc = "NPCDialogs/{0}";
inline constexpr const char* NPCNameLoc = "NPCDialogs/NPCName_{0}";
inline constexpr const char* NPCIdle_Loc = "NPCDialogs/{0}_IDLE_{1}";
inline constexpr const char* NPCRebuildQuest_Loc = "NPCRescue/RESCUE_{0}_FIX_MY_HOUSE_{1}";
// There is no underscore before {1}, unlike in the format above: with 2 the term ends in
// "RARARADI2". The format below has no second placeholder at all.
inline constexpr const char* NPCRebuildQuestBefore_Loc = "NPCRescue/RESCUE_{0}_HOUSE_BEFORE_RARARADI{1}";
inline constexpr const char* NPCRebuildQuestSickRararadi_Loc = "NPCRescue/RESCUE_{0}_HOUSE_SICK_RARARADI";
inline constexpr const char* NPCRebuildQuest_Title = "NPCQuest/NPCQuestPanel_Title_Rebuild{0}";

// Sound, ads, notifications, pickups, buttons and rewards.
inline constexpr const char* BUS_MASTER = "bus:/";
// Paths in the form that FMOD Studio uses: the kind, a colon, then the place in the project.
// "bus:/" alone is the master bus, through which the whole mix runs, while a VCA scales the volume
// of what is assigned to it.
inline constexpr const char* VCA_SFX = "vca:/SFX";
// A function among constants because the value comes from a setting at run time, so it cannot be
// used where a compile-time text is needed.
std::string GetAdAppKey();  // eight digits by which the ad network knows the game; the setting "AdAppKey"
inline constexpr const char* Ad_TitleData_Key = "AdConfig";
inline constexpr const char* AdsPlacement_Bookshelf = "interstitial_bookshelf";
inline constexpr const char* AdsPlacement_DeathScene = "interstitial_deathscene";
// Android knows a channel by this id, and the user's choices for it are kept under the id. A
// changed id makes a new channel with default settings, while the name below is what the user
// reads.
inline constexpr const char* Local_Notification_Channel_Id = "local_notifications";
inline constexpr const char* Local_Notification_Channel_Name = "Local Notifications";
inline constexpr const char* Drop_HealthPickup = "HealthPickup";
inline constexpr const char* Drop_PagePickup = "PagePickup";
inline constexpr const char* Reward_Id_Ad_Pages = "AdPages";
inline constexpr const char* IntroButton_Start = "Start_Game_Button";
inline constexpr const char* IntroButton_Reset = "Reset_Player_Button";
inline constexpr const char* IntroButton_Connect = "Connect_Existing_Button";

// Remote settings.
inline constexpr const char* RemoteSettings_VersionKey_Android = "ANDROID_VERSION";
inline constexpr const char* RemoteSettings_VersionKey_IOS = "IOS_VERSION";
inline constexpr const char* RemoteSettings_VersionKey_Amazon = "AMAZON_VERSION";
inline constexpr const char* RemoteSettings_VersionKey_Steam = "STEAM_VERSION";
inline constexpr const char* RemoteSettings_VersionKey_Switch = "SWITCH_VERSION";
// The store keys do not follow the version keys: GP_URL goes with ANDROID_VERSION, and ITUNES_URL
// with IOS_VERSION. A key therefore cannot be put together from the platform's name.
inline constexpr const char* RemoteSettings_StoreUrl_Android = "GP_URL";
inline constexpr const char* RemoteSettings_StoreUrl_IOS = "ITUNES_URL";
inline constexpr const char* RemoteSettings_StoreUrl_Amazon = "AMAZON_URL";
inline constexpr const char* RemoteSettings_StoreUrl_Steam = "STEAM_URL";
inline constexpr const char* RemoteSettings_StoreUrl_Switch = "SWITCH_URL";
// Rating keys exist for Android and iOS, not for the five platforms that have version and store
// keys, so code for the others needs a path without them.
inline constexpr const char* RemoteSettings_RateAppLevelCompletion_Android = "ANDROID_RATING_LEVEL";
inline constexpr const char* RemoteSettings_RateAppLevelCompletion_IOS = "IOS_RATING_LEVEL";
inline constexpr const char* RemoteSettings_RateAppOpenInAppstore_IOS = "IOS_RATING_INSTORE";
inline constexpr const char* RemoteSettings_HangTimeOut = "HANG_TIME_OUT";
inline constexpr const char* RemoteSettings_DevConfig = "DEV_CONFIG";
// Written without an underscore between the words, as is the next key, while most keys here have
// one.
inline constexpr const char* RemoteSettings_PageUnlock = "PAGEUNLOCK";
inline constexpr const char* RemoteSettings_LoweredPage = "LOWEREDPAGE";
inline constexpr const char* RemoteSettings_ABTestingKey = "AB_TESTING_KEY";
inline constexpr const char* RemoteSettings_ABTestingKeepGroup = "AB_TESTING_KEEP_GROUP";
inline constexpr const char* RemoteSettings_LevelStates = "LEVEL_STATES";
inline constexpr const char* RemoteSettings_LevelStatesVersions = "LEVEL_STATES_VERSIONS";
inline constexpr const char* RemoteSettings_VersusSystem = "VERSUS_SYSTEM";
inline constexpr const char* RemoteSettings_BossLevelRespawn = "BOSS_LEVEL_RESPAWN";
inline constexpr const char* RemoteSettings_RewardAdPagesEnabled = "REWARD_AD_PAGES_ENABLED";
inline constexpr const char* RemoteSettings_RewardAdPagesCooldown = "REWARD_AD_PAGES_COOLDOWN";
inline constexpr const char* RemoteSettings_RewardAdHealthEnabled = "REWARD_AD_HEALTH_ENABLED";
inline constexpr const char* RemoteSettings_RewardAdHealthQty = "REWARD_AD_HEALTH_QUANTITY";
inline constexpr const char* RemoteSettings_RewardAdHealthCooldown = "REWARD_AD_HEALTH_COOLDOWN";
inline constexpr const char* RemoteSettings_InactiveNotificationOneTime =
    "LOCAL_NOTIFICATION_INACTIVE_ONETIME";
// The beginning of the one-time key above it, so the two must be told apart by the whole text.
inline constexpr const char* RemoteSettings_InactiveNotification = "LOCAL_NOTIFICATION_INACTIVE";
inline constexpr const char* RemoteSettings_AdUserSegment = "IRONSOURCE_SEGMENT_CUSTOM";
inline constexpr const char* RemoteSettings_AdMetadata = "IRONSOURCE_METADATA";

// Analytics: names, events and parameters.
inline constexpr const char* Analytics_Crash_Key_UserId = "userid";
inline constexpr const char* Analytics_Crash_Key_PlayfabId = "playfabid";
inline constexpr const char* Analytics_Crash_Key_Scene = "scene";
inline constexpr const char* Analytics_AB_Testing_Group_A = "{0}_A";
inline constexpr const char* Analytics_AB_Testing_Group_B = "{0}_B";
// Used in place of a group name. It ends in neither "_A" nor "_B", so it cannot be taken for a
// member of an experiment.
inline constexpr const char* Analytics_AB_Testing_None = "none";
inline constexpr const char* Analytics_FTUE_Version = "re_v1";
inline constexpr const char* Analytics_Transaction_Context_Collecting = "collection";

inline constexpr const char* Event_PlayerRevive = "PlayerRevive";
inline constexpr const char* Event_PlayerReviveTopUp = "PlayerReviveTopUp";
inline constexpr const char* Event_First_Interaction = "first_interaction";
inline constexpr const char* Event_First_Load_Time = "first_load_time";
inline constexpr const char* Event_Level_Load = "level_load";
inline constexpr const char* Event_Level_Begin = "level_begin";
inline constexpr const char* Event_Level_End = "level_end";
inline constexpr const char* Event_File_Download = "file_download";
inline constexpr const char* Event_User_Signup = "user_signup";
inline constexpr const char* Event_User_Login = "user_login";
inline constexpr const char* Event_Item_Acquired = "item_acquired";
inline constexpr const char* Event_Player_Settings = "player_setting";
inline constexpr const char* Event_Player_Draw = "player_draw";
inline constexpr const char* Event_Level_Quit = "level_quit";
inline constexpr const char* Event_Subsection_Completed = "subsection_completed";
inline constexpr const char* Event_Player_Spawn = "player_spawn_event";
inline constexpr const char* Event_Player_Death = "player_death_event";
inline constexpr const char* Event_Analytics_Error = "analytic_error";
inline constexpr const char* Event_Playfab_Error = "playfab_error";
inline constexpr const char* Event_Player_Interact_Tool = "player_interact_tool";
inline constexpr const char* Event_Player_Interact_Draw = "player_interact_drawing";
inline constexpr const char* Event_Ads_Interstitial = "interstitial_ads";
inline constexpr const char* Event_Ads_Rewarded = "rewarded_ads";
inline constexpr const char* Event_App_Rating = "app_rating";
inline constexpr const char* Event_Reconnected_Retry = "reconnected_retry";
inline constexpr const char* Event_Reconnected_Restart = "reconnected_restart";
inline constexpr const char* Event_Forced_Achievement_Signin = "forced_achievement_signin";
inline constexpr const char* Event_Loading_Progress_Hang = "loading_progress_hang";
inline constexpr const char* Event_Page_Unlock = "page_unlock";
inline constexpr const char* Event_AB_Testing = "ab_testing";
inline constexpr const char* Event_Versus_Button_Press = "versus_button_press";
inline constexpr const char* Event_Versus_Register = "versus_register";
inline constexpr const char* Event_Versus_Fetch = "versus_fetch";
inline constexpr const char* Event_Versus_Challenge_Accept = "versus_challenge_accept";
inline constexpr const char* Event_Versus_Challenge_Complete = "versus_challenge_complete";
// The spelling is part of the event's name. A changed spelling would count as a new event, cut off
// from the numbers gathered so far.
inline constexpr const char* Event_Versus_Accepted_Challenge_Count = "versus_accpeted_challenge_count";
inline constexpr const char* Event_Versus_Completed_Challenge_Count = "versus_completed_challenge_count";
inline constexpr const char* Event_NPCRescueStatus_Updated = "rescued_npc";
inline constexpr const char* Event_NPCBuildingStatus_Updated = "rebuilt_npc_building";
// Completing a quest and claiming its reward are two events, as with achievements below, so a
// quest that is done but not yet claimed can be seen in the data.
inline constexpr const char* Event_NPC_Quest_Completed = "npc_quest_completed";
inline constexpr const char* Event_NPC_Quest_Claimed = "npc_quest_claimed";
inline constexpr const char* Event_Achievement_Completed = "achievement_completed";
inline constexpr const char* Event_Achievement_Claimed = "achievement_claimed";
inline constexpr const char* Event_Ad_Pages_Button_Press = "ad_pages_button_press";
inline constexpr const char* Event_Ad_Health_Button_Press = "ad_health_button_press";

inline constexpr const char* Analytics_Parameter_Revive = "revive";
inline constexpr const char* Analytics_Parameter_Count = "count";
inline constexpr const char* Analytics_Parameter_Health = "health";
// Parameter names mix two styles, "resultCode" here and "last_event" in the next line. Use the
// constants instead of typing the names, since a different style makes a different parameter.
inline constexpr const char* Analytics_Parameter_ResultCode = "resultCode";
inline constexpr const char* Analytics_Parameter_Last_Event = "last_event";
inline constexpr const char* Analytics_Parameter_Scene_Name = "sceneName";
inline constexpr const char* Analytics_Parameter_Time = "time";
inline constexpr const char* Analytics_Parameter_Lifetime = "lifetime";
inline constexpr const char* Analytics_Parameter_Source = "source";
inline constexpr const char* Analytics_Parameter_First_Time = "firstTime";
inline constexpr const char* Analytics_Parameter_File_Name = "fileType";
inline constexpr const char* Analytics_Parameter_File_Type = "fileType";
inline constexpr const char* Analytics_Parameter_SubsectionId = "subsectionId";
// Works as a pair with the next one: the first says which setting is meant, the second what it is
// set to.
inline constexpr const char* Analytics_Parameter_SettingKey = "key";
inline constexpr const char* Analytics_Parameter_SettingValue = "value";
inline constexpr const char* Analytics_Parameter_ToolType = "tool_type";
inline constexpr const char* Analytics_Parameter_DrawingType = "drawing_type";
inline constexpr const char* Analytics_Parameter_Error = "error_type";
inline constexpr const char* Analytics_Parameter_ObjectType = "object_type";
inline constexpr const char* Analytics_Parameter_AuthMethod = "auth_method";
inline constexpr const char* Analytics_Parameter_AdPlacement = "ad_placement";
inline constexpr const char* Analytics_Parameter_AdsResult = "ads_result";
inline constexpr const char* Analytics_Parameter_Context = "context";
inline constexpr const char* Analytics_Parameter_ItemId = "itemId";
inline constexpr const char* Analytics_Parameter_Step = "step";
inline constexpr const char* Analytics_Parameter_StepId = "step_id";
inline constexpr const char* Analytics_Parameter_StepName = "step_name";
inline constexpr const char* Analytics_Parameter_EndPoint = "endPoint";
inline constexpr const char* Analytics_Parameter_Platform = "platform";
inline constexpr const char* Analytics_Parameter_PageUnlockStage = "stage";
inline constexpr const char* Analytics_Parameter_Group = "group";
inline constexpr const char* Analytics_Parameter_FurthestStage = "furthest";
inline constexpr const char* Analytics_Parameter_TotalPageConsumption = "pages";
inline constexpr const char* Analytics_Parameter_PageUnlockPlayTime = "page_unlock_play_time";
inline constexpr const char* Analytics_Parameter_Quest_ID = "quest_id";
inline constexpr const char* Analytics_Parameter_Achievement_ID = "achievement_id";
inline constexpr const char* Analytics_Parameter_Status = "status";

}  // namespace Constants

// What all buttons share: the colour of a selected one, and how much it grows when it is pointed at.
namespace TovanConsts {
inline constexpr Color HighlightedColor = {1, 0.94f, 0.5f, 1};
// Equal on the three axes, so a button keeps its proportions. Added to a scale of 1, it gives 1.1,
// a tenth larger.
inline constexpr Vector3 SharedPunchScale = {0.1f, 0.1f, 0.1f};
}  // namespace TovanConsts

// The layers of scene objects, and their bits in masks.
namespace LayerConstants {
// Unnamed and unscoped, so the values convert to int and can be passed as layer numbers. That also
// lets a number be passed where a mask is wanted: Terrain, 9, is binary 1001 and as a mask would
// mean layers 0 and 3. Numbers 3, 6 and 7 have no name here.
enum : int {
    Default = 0,
    TransparentFX = 1,
    IgnoreRaycast = 2,
    Water = 4,
    UI = 5,
    Background = 8,
    Terrain = 9,
    Lit = 10,
    Trees = 11,
    Choppable = 12,
    SketchbookDrawing = 13,
    LiquidMask = 14,
    Wireable = 15,
    NoDraw = 16,
    UI3D = 17,
    NoRararadiCollision = 18,
    Rararadi = 19,
    Interactable = 20,
    WorldDrawing = 21
};
}
namespace LayerMaskConstants {
// Each mask is 1 shifted by the layer's number: Terrain is 1 << 9 = 512. Masks are joined with |,
// so Terrain | Water is 512 + 16 = 528. The names repeat those of LayerConstants, so write the
// namespace out; with both opened by using, Terrain would be ambiguous.
enum : int {
    // The mask of layer 0 is 1, not 0. A mask of 0 selects no layer.
    Default = 1 << 0,
    TransparentFX = 1 << 1,
    IgnoreRaycast = 1 << 2,
    // Bit 4 has the value 16, and 16 as a layer number is NoDraw, so a mask used as a layer
    // silently means another one.
    Water = 1 << 4,
    UI = 1 << 5,
    Background = 1 << 8,
    Terrain = 1 << 9,
    Lit = 1 << 10,
    Trees = 1 << 11,
    Choppable = 1 << 12,
    SketchbookDrawing = 1 << 13,
    LiquidMask = 1 << 14,
    Wireable = 1 << 15,
    NoDraw = 1 << 16,
    UI3D = 1 << 17,
    NoRararadiCollision = 1 << 18,
    Rararadi = 1 << 19,
    Interactable = 1 << 20,
    WorldDrawing = 1 << 21,
    // This bit and the next stand for layers 22 and 23, which have no names in LayerConstants,
    // where the list ends at 21. To move a layer, change its number there and its shift here
    // together.
    WorldCanvas = 1 << 22,
    Nest = 1 << 23
};
}
