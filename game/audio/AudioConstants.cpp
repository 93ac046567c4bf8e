/*
 * Turns sound references, or their names as text, into the paths of audio events. A table groups
 * the references by folder; the first lookup flattens it into one map from reference to full path,
 * which later lookups share and leave unchanged. Lookup by text parses the name into a reference
 * and then uses the same map. Failure is handled in two ways: both path lookups return an empty
 * optional without a log, while GetReference logs an error and gives a debug sound in place of the
 * one asked for.
 */
#include "game/audio/AudioConstants.h"

#include <map>
#include <vector>

#include "game/foundation/ChannelLogger.h"

namespace {
// Its event has its own name unless it says otherwise.
struct Sound {
    // Left implicit so that the table can name a bare reference, as it does with CreaturePoof,
    // beside a braced pair such as PuzzleSolve with PuzzleSuccessGuitar2. Were it explicit, the
    // bare names could not convert and the table would not compile. The null default is the mark
    // by which the loop that builds the map knows to use the reference's own name.
    Sound(AudioReference reference, const char* event = nullptr) : reference(reference), event(event) {}

    // Becomes the key in the finished map. Several references may lead to one event:
    // DrawingJumpsOut, DrawingJumpsIn and Jump_1 all give event:/CutScene_SFX/Jump. The reverse is
    // not possible, since the map holds one path for a reference.
    AudioReference reference;
    // Null where the event is called like its reference. The pointer owns nothing: the table fills
    // it with string literals, which last for the whole run, so the text of a temporary
    // std::string must not be put here. A name is needed where the two differ, as Checkpoint does
    // from CaptureCheckpoint, and where references share an event, as Hamster_CreatureHit and
    // HamsterHurt share GiantHamster_Hurt.
    const char* event;
};

// Spares each entry from repeating its folder, and lets an event name recur: Regular stands under
// Music/Hub and under Music/MenuMusic and gives two different paths. The nested braces of the
// table rely on this being a plain aggregate, filled in the order of its members. The loop that
// builds the map takes both structs apart by position, so a member added to either has to be added
// there as well.
struct EventFolder {
    // Written without the event:/ prefix and without a slash at either end, because the prefix and
    // the slash before the event are added when the path is built. Slashes inside name nested
    // folders, as in Creatures/BullyGoat/Corrupted. Nothing is inherited between rows:
    // Creatures/BullyGoat is a row of its own, and its sounds are not looked for in the folder
    // below it.
    const char* path;
    // The row in which a sound stands decides its path, whatever its name suggests.
    // BabyPuddyOoze_PushedByWind is listed under Creatures/PuddyOoze and not with the other
    // BabyPuddyOoze sounds, because the event that it borrows, PuddyOoze_PushedByWind, is in that
    // folder. Moving an entry to another row therefore asks for a different event, and must go
    // together with a move of the event itself.
    std::vector<Sound> sounds;
};
}  // namespace

// A sound in no folder has no event: it is not heard.
static std::map<AudioReference, std::string> MakeEventDictionary() {
    using enum AudioConstants::AudioReference;
    // clang-format off
    const EventFolder FOLDERS[] = {
        {"AmbientEmitters", {
            FlagFlapAmbience, Campfire_Play, Campfire_Out, {DragonStatue_Fire, "EMIT_DragonStatueFire_Loop"},
            {DragonStatue_Laser, "EMIT_DragonStatueLaser_Loop"},
            {DragonStatue_Lava, "EMIT_DragonStatueLava_Loop"}}},
        {"Bosses/GiantHamster", {
            {Hamster_CreatureMove, "GiantHamster_MoveLoop"},
            {Hamster_CreatureAttack, "GiantHamster_BiteAttack"}, {Hamster_CreatureHit, "GiantHamster_Hurt"},
            {Hamster_CreatureDeath, "GiantHamster_Defeated"},
            {Hamster_CreatureOnAlert, "GiantHamster_OnAlert"}, Hamster_CreatureIdle, Hamster_CreatureFlee,
            GiantHamster_DigIntoFlowers, GiantHamster_Stunned, GiantHamster_ChargeIntoGoat,
            GiantHamster_LaunchSlimeAttack, GiantHamster_ChargeLoop, GiantHamster_ChargeIntoPlayer,
            GiantHamster_ChargeIntoRock, {HamsterHurt, "GiantHamster_Hurt"}, Level1_Boss_BattleBegin,
            {Level1_Boss_WindAttackHit, "GiantHamster_WindAttack"},
            {Level1_Boss_HamsterRun, "GiantHamster_MoveLoop"},
            {Level1_Boss_HamsterCharge, "GiantHamster_ChargeLoop"}, Level1_Boss_ChargeHit,
            Level1_Boss_WindAttackPrep, {Level1_Boss_BiteAttack, "GiantHamster_BiteAttack"},
            {Level1_Boss_Defeated, "GiantHamster_Defeated"},
            {Level1_Boss_HamsterSpinning, "GiantHamster_WheelMovementLoop"},
            {HamsterWheelMovement, "GiantHamster_WheelMovementLoop"},
            {HamsterOnAlert, "GiantHamster_OnAlert"}, {HamsterWindAttack, "GiantHamster_WindAttack"},
            HamsterLeafAttack, Level1_Boss_LeafAttackHit, Level1_Boss_LeafAttackPrep, Level1_Boss_Cleansed,
            GiantHamster_Eat}},
        {"Bosses/GiantHamster/Corrupted", {
            GiantHamsterCorrupted_BattleBegin, GiantHamsterCorrupted_BiteAttack,
            GiantHamsterCorrupted_ChargeIntoGoat, GiantHamsterCorrupted_ChargeIntoPlayer,
            GiantHamsterCorrupted_ChargeIntoRock, GiantHamsterCorrupted_Defeated, GiantHamsterCorrupted_Hurt,
            GiantHamsterCorrupted_OnAlert, GiantHamsterCorrupted_Stunned, GiantHamsterCorrupted_WindAttack}},
        {"Bosses/SlimeBoss", {
            SlimeBossL2x3_Defeated, SlimeBossL2x3_GeneralAttackTell, SlimeBossL2x3_GrabAttempt,
            SlimeBossL2x3_IdleLoop, SlimeBossL2x3_InitialLaugh_TrapsPlayer, SlimeBossL2x3_SpitAttack,
            SlimeBossL2x3_ArmAttack, SlimeBossL2x3_TakeDamage, SlimeBossL2x3_KnockAwayArms,
            SlimeBossL2x3_Electrocuted, SlimeBossL2x3_TendrilKnockedDown, SlimeBossL2x3_HeadFalling,
            SlimeBossL2x3_SpawnOooze}},
        {"Bosses/TreeBoss", {
            TreeBossL3x3_BubbleBlowLoop, TreeBossL3x3_BubbleSpawn, TreeBossL3x3_Defeated,
            TreeBossL3x3_GroundPound, TreeBossL3x3_GroundPoundTell, TreeBossL3x3_IdleMovement,
            TreeBossL3x3_TakeDamage, TreeBossL3x3_WindAttack}},
        {"Creatures", {CreaturePoof}},
        {"Creatures/Abomination", {
            Abomination_CreatureMove, Abomination_CreatureAttack, Abomination_CreatureHit,
            Abomination_CreatureDeath, Abomination_CreatureOnAlert, Abomination_CreatureIdle,
            Abomination_CreatureOnFire, Abomination_PushedByWind}},
        {"Creatures/BabyDragon", {
            BabyDragon_CreatureMove, BabyDragon_CreatureAttack, BabyDragon_CreatureDeath,
            BabyDragon_CreatureOnAlert, BabyDragon_CreatureIdle}},
        {"Creatures/BabyPuddyOoze", {
            BabyPuddyOoze_CreatureMove, BabyPuddyOoze_CreatureAttack, BabyPuddyOoze_CreatureHit,
            BabyPuddyOoze_CreatureDeath, BabyPuddyOoze_CreatureOnAlert, BabyPuddyOoze_CreatureBloated,
            BabyPuddyOoze_CreatureIdle, BabyPuddyOoze_Hit}},
        {"Creatures/Bees", {
            Bee_CreatureMove, Bee_CreatureFlee, Bee_CreatureHit, Bee_CreatureDeath,
            {Bee_CreatureOnAlert, "Bee_Alert"}, Bee_CreatureIdle, {Bee_PushedByWind, "Bee_Alert"}}},
        {"Creatures/Beetle", {
            Beetle_CreatureMove, Beetle_CreatureFlee, Beetle_CreatureHit, Beetle_CreatureDeath,
            {Beetle_CreatureOnAlert, "Beetle_Alert"}, Beetle_CreatureIdle,
            {Beetle_PushedByWind, "Beetle_Alert"}}},
        {"Creatures/Bird", {
            Bird_CreatureMove, {Bird_CreatureFlee, "Bird_Flee"}, Bird_CreatureHit, Bird_CreatureDeath,
            {Bird_CreatureOnAlert, "Bird_Alert"}, Bird_CreatureIdle, {Bird_CreatureAttack, "Bird_Flee"},
            {Bird_PushedByWind, "Bird_Alert"}}},
        {"Creatures/BullyGoat", {
            {BullyGoat_CreatureMove, "BullyGoat_Move"}, {BullyGoat_CreatureAttack, "BullyGoat_Attacks"},
            BullyGoat_CreatureHit, BullyGoat_CreatureDeath, BullyGoat_CreatureOnAlert,
            BullyGoat_CreatureSmashRocks, BullyGoat_CreatureEat, BullyGoat_CreatureIdle,
            BullyGoat_CreatureCleansed, BullyGoat_CreatureStunned, BullyGoat_ChargeHamster,
            BullyGoat_PushedByWind}},
        {"Creatures/BullyGoat/Corrupted", {
            BullyGoatCorrupted_Attacks, BullyGoatCorrupted_ChargeHamster, BullyGoatCorrupted_Death,
            BullyGoatCorrupted_Eat, BullyGoatCorrupted_Hit, BullyGoatCorrupted_OnAlert,
            BullyGoatCorrupted_PushedByWind, BullyGoatCorrupted_RockSmash, BullyGoatCorrupted_Stunned}},
        {"Creatures/BushWhacker", {
            BushMonster_CreatureMove, BushMonster_CreatureAttack, BushMonster_CreatureHit,
            BushMonster_CreatureDeath, BushMonster_CreatureOnAlert, BushMonster_CreatureIdle}},
        {"Creatures/Butterfly", {
            Butterfly_CreatureMove, Butterfly_CreatureFlee, Butterfly_CreatureHit, Butterfly_CreatureDeath,
            {Butterfly_CreatureOnAlert, "Butterfly_Alert"}, Butterfly_CreatureIdle,
            {Butterfly_PushedByWind, "Butterfly_Alert"}}},
        {"Creatures/PuddyOoze", {
            PuddyOoze_CreatureMove, PuddyOoze_CreatureAttack, PuddyOoze_CreatureHit, PuddyOoze_CreatureDeath,
            PuddyOoze_CreatureOnAlert, PuddyOoze_CreatureBloated, PuddyOoze_CreatureIdle,
            PuddyOoze_CreatureOnFire, PuddyOoze_CreatureStunned, PuddyOoze_PushedByWind,
            PoisonSlime_Transition, PoisonSlime_OnAlert, PoisonSlime_Angry, PuddyOoze_Hit,
            {BabyPuddyOoze_PushedByWind, "PuddyOoze_PushedByWind"}}},
        {"Creatures/Snake", {
            Snake_CreatureMove, Snake_CreatureFlee, Snake_CreatureHit, Snake_CreatureDeath,
            {Snake_CreatureOnAlert, "Snake_Alert"}, Snake_CreatureIdle, {Snake_PushedByWind, "Snake_Alert"}}},
        {"Creatures/Troll", {
            Troll_CreatureAttack, Troll_CreatureHit, Troll_CreatureDeath, Troll_CreatureOnAlert,
            Troll_CreatureIdle, {Troll_CreatureMove, "Troll_Move"}, TrollTurnToStone, Troll_StonedHit,
            Troll_CreatureOnFire, Troll_PushedByWind, Troll_Move, Troll_Explode}},
        {"CutScene_SFX", {
            Fireworks_Boom, Hub_Earthquake, HUB_ground_split, {DrawingJumpsOut, "Jump"},
            {DrawingJumpsIn, "Jump"}, {Jump_1, "Jump"}, Jump_2, LandingThud, Splash, BookFly, BookOpen,
            BookLanding, BookZoom, MagicBookSynth, MagicBookSparkles, MagicBookChimes, UnderwaterGurgle,
            ShortSparkle, SingleSparkle, DiscoverSecret, EnemyImpactGround, Kids_Cheer}},
        {"CutScene_SFX/FlyOvers", {Start1x1, Start1x2, Start2x1}},
        {"CutScene_SFX/MagicBookIntro", {MagicBookIntro_BookOpen, MagicBookIntro_BookClose}},
        {"CutScene_SFX/Reconstruction", {
            Reconstruction_FarmerHouse, Reconstruction_FishmanHouse, Reconstruction_GafferHouse,
            Reconstruction_GuardHouse, Reconstruction_HunterHouse, Reconstruction_MayorHouse,
            Reconstruction_MinerHouse, Reconstruction_ScientistHouse, Reconstruction_ClownJukeBox}},
        {"Dialogue", {{NPC_HubCrowdGreeting, "Crowd_Greeting"}, Crowd_Cheering}},
        {"Dialogue/Adventurer", {
            Adventurer_AskQuestion, Adventurer_AskQuestion_1, Adventurer_AskQuestion_2,
            Adventurer_AskQuestionSarcastically, Adventurer_AskQuestionSarcastically_1,
            Adventurer_AskQuestionSarcastically_2, Adventurer_AskQuestionSarcasticallyShort, Adventurer_Cheer,
            Adventurer_Cheer_OhYeah, Adventurer_Cheer_Victorious, Adventurer_Cheer_Victorious_1,
            Adventurer_Cheer_Victorious_2, Adventurer_CheerDishonest, Adventurer_CheerDishonest_1,
            Adventurer_CheerDishonest_2, Adventurer_Explain, Adventurer_Explain_1, Adventurer_Explain_2,
            Adventurer_Explain_3, Adventurer_Explain_Quest, Adventurer_Goodbye_ByeBye, Adventurer_Greeting,
            Adventurer_LaughingEvil, Adventurer_LaughingEvil_NaNaNaNeeNa, Adventurer_LaughingManiac,
            Adventurer_LaughingSarcastically, Adventurer_PortalJump_WooHoo, Adventurer_Relief, Adventurer_Sad,
            Adventurer_Sad_1, Adventurer_Sad_2, Adventurer_Sad_3, Adventurer_Sick, Adventurer_Sorry,
            Adventurer_Sorry_1, Adventurer_Sorry_2, Adventurer_SpeakEvil, Adventurer_SpeakEvil_1,
            Adventurer_SpeakEvil_2, Adventurer_SpeakEvil_3, Adventurer_SpeakPassionately,
            Adventurer_SpeakPassionately_1, Adventurer_SpeakPassionately_2, Adventurer_SpeakPassionately_3,
            Adventurer_Surprise, Adventurer_SurprisedScared_Generic, Adventurer_SurprisedScared_OhNo,
            Adventurer_SurprisedScared_UhOh}},
        {"Dialogue/Adventurer/Corrupted", {
            AdventurerCorrupted_AskQuestion, AdventurerCorrupted_AskQuestion_1,
            AdventurerCorrupted_AskQuestion_2, AdventurerCorrupted_AskQuestionSarcastically,
            AdventurerCorrupted_AskQuestionSarcastically_1, AdventurerCorrupted_AskQuestionSarcastically_2,
            AdventurerCorrupted_Cheer, AdventurerCorrupted_Cheer_OhYeah, AdventurerCorrupted_Cheer_Victorious,
            AdventurerCorrupted_Cheer_Victorious_1, AdventurerCorrupted_Cheer_Victorious_2,
            AdventurerCorrupted_Explain, AdventurerCorrupted_Explain_1, AdventurerCorrupted_Explain_2,
            AdventurerCorrupted_Explain_3, AdventurerCorrupted_Goodbye_ByeBye,
            AdventurerCorrupted_Goodbye_ByeEvil, AdventurerCorrupted_LaughingEvil,
            AdventurerCorrupted_LaughingEvil_NaNaNaNeeNa, AdventurerCorrupted_LaughingManiac,
            AdventurerCorrupted_LaughingSarcastically, AdventurerCorrupted_PortalJump_WooHoo,
            AdventurerCorrupted_Relief, AdventurerCorrupted_Sick, AdventurerCorrupted_SpeakEvil,
            AdventurerCorrupted_SpeakEvil_1, AdventurerCorrupted_SpeakEvil_2, AdventurerCorrupted_SpeakEvil_3,
            AdventurerCorrupted_SpeakPassionately, AdventurerCorrupted_SpeakPassionately_1,
            AdventurerCorrupted_SpeakPassionately_2, AdventurerCorrupted_SpeakPassionately_3,
            AdventurerCorrupted_Surprise, AdventurerCorrupted_SurprisedScared_Generic,
            AdventurerCorrupted_SurprisedScared_OhNo, AdventurerCorrupted_SurprisedScared_UhOh}},
        {"Dialogue/Clown", {
            Clown_AskQuestion, Clown_AskQuestion_1, Clown_AskQuestion_2, Clown_Cheer, Clown_Explain,
            Clown_Explain_1, Clown_Explain_2, Clown_Explain_3, Clown_Explain_DeepMeaningful,
            Clown_Explain_DeepMeaningful_1, Clown_Explain_DeepMeaningful_2, Clown_Explain_Quest,
            Clown_Greeting, Clown_PortalJump_WooHoo, Clown_Scared_OhNo, Clown_Scared_Screaming,
            Clown_Scared_ScreamingTrolls}},
        {"Dialogue/Farmboy", {
            Farmboy_AskQuestion, Farmboy_AskQuestion_1, Farmboy_AskQuestion_2, Farmboy_AskQuestion_3,
            Farmboy_Cheer, Farmboy_Explain, Farmboy_Explain_1, Farmboy_Explain_2, Farmboy_Explain_3,
            Farmboy_Explain_4, Farmboy_Explain_Quest, Farmboy_Farewell, Farmboy_Greeting,
            Farmboy_PortalJump_WooHoo, Farmboy_Scared_OhNo, Farmboy_Scared_UhOh, Farmboy_SpeakSadly,
            Farmboy_SpeakSadly_1, Farmboy_SpeakSadly_2, Farmboy_SpeakSadly_3}},
        {"Dialogue/Fishman", {
            Fishman_ByeBye, Fishman_Cheer, Fishman_Explain, Fishman_Explain_1, Fishman_Explain_2,
            Fishman_Explain_3, Fishman_Explain_4, Fishman_Explain_Quest, Fishman_Greeting, Fishman_Laugh,
            Fishman_PortalJump_WooHoo, Fishman_Scared, Fishman_Scared_OhNo, Fishman_Scared_UhOh}},
        {"Dialogue/Gaffer", {
            Gaffer_Cheer, Gaffer_Explain, Gaffer_Explain_1, Gaffer_Explain_2, Gaffer_Explain_3,
            Gaffer_Explain_4, Gaffer_Explain_Quest, Gaffer_Greeting, Gaffer_PortalJump_WooHoo,
            Gaffer_Scared_Ahhhh, Gaffer_Scared_UhOh, Gaffer_Wow}},
        {"Dialogue/Guard", {
            Guard_Cheer, Guard_Confused, Guard_Excited_WooHoo, Guard_Explain, Guard_Explain_1,
            Guard_Explain_2, Guard_Explain_3, Guard_Explain_Quest, Guard_Greeting, Guard_GruntStern,
            Guard_PortalJump_WooHoo, Guard_Question, Guard_Sad, Guard_Stern}},
        {"Dialogue/Hunter", {
            Hunter_AskingQuestions, Hunter_AskingQuestions_1, Hunter_AskingQuestions_2,
            Hunter_AskingQuestions_3, Hunter_AskingQuestions_4, Hunter_AskingQuestions_ALT,
            Hunter_AskingQuestions_ALT_1, Hunter_AskingQuestions_ALT_2, Hunter_Cheer, Hunter_Cheer_WooHoo,
            Hunter_Explain, Hunter_Explain_1, Hunter_Explain_2, Hunter_Explain_3, Hunter_Explain_Quest,
            Hunter_GoodLuck, Hunter_Greeting, Hunter_Laughing, Hunter_PortalJump_WooHoo, Hunter_Scared_OhNo,
            Hunter_Scared_Scream, Hunter_SurprisedScared}},
        {"Dialogue/Mayor", {
            Mayor_Cheer, Mayor_Explain, Mayor_Explain_1, Mayor_Explain_2, Mayor_Explain_3, Mayor_Explain_4,
            Mayor_Explain_Quest, Mayor_Greeting, Mayor_PortalJump_WooHoo, Mayor_Wow}},
        {"Dialogue/OldMiner", {
            OldMiner_Cheer, OldMiner_Explain, OldMiner_Explain_1, OldMiner_Explain_2, OldMiner_Explain_3,
            OldMiner_Explain_4, OldMiner_Explain_Quest, OldMiner_Greeting, OldMiner_PortalJump_WooHoo}},
        {"Dialogue/PlayerCharacter", {
            {PlayerHurt, "Player_Hurt"}, {PlayerDie, "Player_Die"}, {PlayerSurprise, "Player_Surprise"},
            Player_CoughSick, Player_Die, Player_FallingEffort, Player_FallingEffort_ALT, Player_Hurt,
            Player_JumpEffort, {Player_JumpEffort_Yay, "Player_JumpEffort"}, Player_LandOnGround, Player_OhNo,
            Player_Ouch, Player_Portal_RiggertaOrtalpay, Player_PortalJump_WooHoo, Player_Scared_Scream,
            Player_ScaredOhNo, Player_Surprise, Player_UsePickAxe, Player_UseSword, Player_UseWrench,
            Player_Yay}},
        {"Dialogue/Rararadi", {
            Rararadi_Angry, Rararadi_Celebrate_Generic, Rararadi_Confused_Generic, Rararadi_Drowning,
            Rararadi_Excited_Generic, Rararadi_Excited_YeeHaa, Rararadi_Explain_Quest,
            Rararadi_ExplainLong_Generic, Rararadi_ExplainLong_Specific_1, Rararadi_ExplainLong_Specific_2,
            Rararadi_ExplainShort_Generic, Rararadi_ExplainShort_Specific_1, Rararadi_ExplainShort_Specific_2,
            Rararadi_ExplainShort_Specific_3, Rararadi_ExplainShort_Specific_4, Rararadi_GenericSurprise,
            Rararadi_Greeting_Generic, Rararadi_PortalJump_WooHoo, Rararadi_Question_Generic,
            Rararadi_Relieved, Rararadi_ScaredGeneric, Rararadi_Shocked_OhNo, Rararadi_SpeakFrantically,
            Rararadi_SpeakPassionately, Rararadi_SpeakSadly, Rararadi_WelcomeToVillage,
            Rararadi_YellFalling}},
        {"Dialogue/Scientist", {
            Scientist_Cheer, Scientist_Explain, Scientist_Explain_1, Scientist_Explain_2, Scientist_Explain_3,
            Scientist_Explain_Quest, Scientist_Goodbye, Scientist_Greeting, Scientist_OhNo,
            Scientist_PortalJump_WooHoo, Scientist_SpeakSadly, Scientist_UhOh}},
        {"Interactables", {
            {ChestOpen, "ChestOpenGeneric"}, ChestIceOpen, ChestOpenFancy, Chest_Electrocute_Player,
            VasePushedByWind, PotteryVinesGrow, {WrenchUseChest, "WheelTurn"}, BushGrow, LanternTurnOn,
            ChestOpenAhh, IceMelting, Signpost, HitBucket, BucketFillWater, {TreeBreakFall, "KnockDownTree"},
            SqueakyGateOpen, MetalGateOpen2x2, WheelTurn, ScrewTurn, GeneratorElectricOn,
            {StoneDoorMoveDown, "StoneDoorFinalMovementL3x2"}, MetalDoorClose, MetalDoorOpen,
            MetalDoorMoveDown_2x3, MetalDoorMoveUp_2x3, Grate_WalkOver, Grate_Closed, Grate_Open,
            MetalPlatformKnockedDown, RockHit, RockCrumble, ElevatorChains, MushroomBounce, MushroomGrow,
            Mushroom_AliveFromDead, Bridge_ImpactGround, Bridge_GearRotation, DoorLowers3x1, DiscoverWheel,
            BoltOffVent, ScoopDropOff, ScoopPickUp, SproutHitGround, SproutLaunch, BarrelExplodeL3,
            BarrelFuseBurnLoop, FireFurnaceOn, BlowAwayBush, {RustleBush, "BlowAwayBush"},
            ChestMechanicalOpen, WaterUsedOnLavaChest, WaterPutOutFire, DoorL3x1Movement,
            DragonEggHatch_pt1FirstCrack, DragonEggHatch_pt2HatchOpen, DragonEggJump, FlowerActivateLoop,
            FlowersGrow, FlowersDeadToHalfGrown, KnockDownGate, KnockDownTree, LeverMovement, LeverPulled,
            MetalPipeHatchOpen, MineCartRideLong, MineCartRideShort, MineCartCrashThroughFence,
            MineCartHitTrolley, ButtonTriggerReleased_Player, ButtonTriggerPressed_Player,
            ButtonTriggerPressed_Vase, RiverLogMovement, FireSpread, SmokeSmoldering,
            StonePlatformMoveSideToSide, StoneDoorFinalMovementL3x2, StonePlatformRaiseUp,
            PlatformSwitchPress}},
        {"Interactions_Foley", {{PuzzleSolve, "PuzzleSuccessGuitar2"}}},
        {"Music/Cutscene1_Music", {{Music_Cutscene1_Music, "Regular"}}},
        {"Music/GlobalMusic", {Victory, {Music_GlobalMusic_Victory, "Victory"}}},
        {"Music/Hub", {
            {JukeBoxMusic, "Jukebox"}, {Music_Hub_HubMix, "HubMix"}, {Music_Hub_Jukebox, "Jukebox"},
            {Music_Hub_Regular, "Regular"}}},
        {"Music/Level_1_Music", {
            {Music_Level_1_Music_Boss, "Boss"}, {Music_Level_1_Music_Regular, "Regular"},
            {Music_Level_1_Music_Regular2, "Regular2"}}},
        {"Music/Level_2_Music", {
            {Music_Level_2_Music_Boss, "Boss"}, {Music_Level_2_Music_Regular, "Regular"},
            {Music_Level_2_Music_Regular2, "Regular2"}}},
        {"Music/Level_3_Music", {
            {Music_Level_3_Music_Boss, "Boss"}, {Music_Level_3_Music_Regular, "Regular"},
            {Music_Level_3_Music_Regular2, "Regular2"}}},
        {"Music/MenuMusic", {{Music_MenuMusic_Regular, "Regular"}}},
        {"Notifications", {
            BasicHeal, EndOfLevelCongrats, SpawnIn, {Checkpoint, "CaptureCheckpoint"},
            {PlayerWalkTarget, "WalkTarget2d"}}},
        {"Pickups", {
            PickupHearts, HeartSpawn, {PickupInk, "Pickup_Ink"}, {PickupInk03, "PickupInk_C"},
            {PickupInk04, "PickupInk_B"}, {PickupInk09, "PickupInk_A"}, PickupColorBuddy, PickupPencil,
            PickupBlueprint, PickupBlueprintSpecial, Pickup_PremiumDrawing}},
        {"Player_Damage", {
            {PlayerOnFirePlay, "Player_OnFire_Start"}, {PlayerOnFireStop, "Player_OnFire_Stop"},
            PlayerCorrupted, PlayerCorruptedEnd, PlayerPoisoned, PlayerPoisonedEnd}},
        {"Player_Interactions_Drawing", {
            {CloudPencilDrawing, "RainDrawing"}, {CloudPencilEffect, "RainEffect"},
            {WindPencil, "WindDrawing"}, WindEffect, LifePencilDrawing, LifePencilEffect, BubblePencilPop,
            BubblePencilDrawing, BubblePencilEffect, FirePencilDrawing, FirePencilEffect,
            {WirePencilDrawing, "WireDrawing"}, WirePencilEffect, {WirePencilSuccess, "WireSuccess3d"},
            {WireSuccess3D, "WireSuccess3d"}, WirePuzzleDeactivated,
            {FreezePencilDrawing, "IcePencilDrawing"}, {FreezePencilEffect, "IcePencilEffect"},
            LodestonePencilDrawing, LodestonePencilEffect, EggPencilDrawing, EggPencilEffect, EggPencilHatch,
            FireBombPencilEffect, StormPencilEffect, WaterBombPencilEffect, SteamPencilEffect, StormCombo,
            {DrawingNoise, "Main_Drawing_Noise"}, Erasing}},
        {"Player_Interactions_Foley", {
            DebugPlayerSound, Player_FindSomethingNew, Player_LookAtSomethingMagical, PlayerClimbVines,
            PlayerClimbVaseVines, Player_Swing_Vine, HarvestInkTree, HarvestGemTree, HarvestHeartTree, AxeHit,
            SoccerBallKick, Player_Walk_Cave, Player_UseScientificObject, PlayerWalkLoop, Player_Walk_OneShot,
            NPC_Walk_OneShot, PlayerJump, PlayerLand, NPC_Run_Loop, NPC_Walk_Loop, NPC_Jump}},
        {"Player_Interactions_Foley/ChestHits", {
            HitIceChest, HitRegularChest, HitWrenchChest, HitVinesChest, HitLavaChest}},
        {"Player_Interactions_Foley/PickAxe", {
            PickaxeFailHit, PickaxeHitBolt, PickaxeHitChest, PickaxeHitCreature, PickaxeHitFoliage,
            PickaxeHitGate, PickaxeHitIce, PickaxeHitIceChest, PickaxeHitLavaChest, PickaxeHitMarble,
            PickaxeHitMechanicalChest, PickaxeHitNothing, PickaxeHitRock, PickaxeHitStatue,
            PickaxeHitVineChest, PickaxeHitWrenchChest, PickaxeHitZarpdrasil, PickaxeSwing}},
        {"Player_Interactions_Foley/Portal", {Portal_StartLoop, Portal_Stop}},
        {"Player_Interactions_Foley/Sword", {
            SwordFailHit, SwordHitBolt, SwordHitChest, SwordHitCreature, SwordHitFoliage, SwordHitGate,
            SwordHitIce, SwordHitIceChest, SwordHitLavaChest, SwordHitMarble, SwordHitMechanicalChest,
            SwordHitNothing, {SwordHitRock, "SwordHitNothing"}, SwordHitStatue, SwordHitWrenchChest,
            SwordSwing}},
        {"Player_Interactions_Foley/Wrench", {
            WrenchFailHit, WrenchHitGate, WrenchHitMarble, WrenchHitBolt, WrenchHitChest, WrenchHit_Rock}},
        {"SFX_Creatures", {DebugCreatureSound}},
        {"SFX_GeneralLevel", {
            GrassGrow, GrassGone, {CorruptionDestroyed, "Corruption"}, TreeGrow, OozeSplat, CleansedGeneric,
            VinesGrow, {Level3_TreeGrow, "TreeGrow"}, {LiquidCorruption, "Corruption"}, TreeComeToLife}},
        {"UI", {
            {UI_TurnPage, "UI_Turnpage"}, UI_GenericTap, OpenToolDrawer, CloseToolDrawer, EquipTool,
            UnequipTool, PencilCaseOpen, PencilCaseClose, {DebugUISound, "UIz_DebugUISound"},
            {CompleteDrawing, "UI_CompleteDrawing"}, OpenSketchbook, {CloseSketchbook, "UI_SketchbookClose"},
            WorldBookPageFlip, TutorialPageFlip, StartGame, Alert, ChangeColorBuddy, OpenPalette,
            {Confirmation, "UI_Confirm"}, UI_DialogIn, UI_DialogOut, {Cancel, "UI_Cancel"}, ClearDrawing,
            ChangeToEraser, {ExitGame, "UI_SketchbookClose"}, UI_Slider, UI_HoverOverMainMenu,
            ColorPickerThicknessChanged, {Error, "UI_Error"}, PaperRip, ComicFlip, NameNotEntered,
            NoDrawingAllowed, HoverOverPencil, HoverOverPickaxe, HoverOverWrench, HoverOverSword,
            HoverOverTorch, HoverOverShield, HoverOverAxe, HoverOverGeneric, SelectSword, SelectPickaxe,
            SelectWrench, TypeLetter, UI_ClickConfirm_AcceptBuildHouse, UI_ClickConfirm_UnableHouse}},
    };
    // clang-format on

    std::map<AudioReference, std::string> paths{{None, ""}};
    // Joins folder and event into full paths. Campfire_Play names no event, so its own name is
    // used and the path is event:/AmbientEmitters/Campfire_Play. UI_TurnPage does name one, which
    // gives event:/UI/UI_Turnpage with a small p. Assigning through the index means that a
    // reference listed twice silently keeps the path of its last entry, so the order of the rows
    // would then matter. None has its entry before the loop starts, although it belongs to no
    // folder.
    for (auto& [folder, sounds] : FOLDERS)
        for (auto& [reference, event] : sounds)
            paths[reference] = Format("event:/{0}/{1}", folder, event ? event : ToText(reference));
    // The strings in the map are its own, so it does not depend on FOLDERS, which is gone once
    // this function returns.
    return paths;
}

// Finds the path for a reference: Victory gives event:/Music/GlobalMusic/Victory, and so does
// Music_GlobalMusic_Victory. An empty optional means that the table has no entry for the
// reference, not that the event failed to load, since the audio engine is not asked here. None has
// an entry of its own and so counts as found; a caller that wants to treat it as silence has to
// test for it rather than for a lack of value.
std::optional<std::string> AudioConstants::TryGetEventPath(AudioReference reference) {
    // Built at the first call and kept to the end of the program, so the cost of going through the
    // table is paid once, by whichever sound is looked up first. If a second thread arrives during
    // the building, the language makes it wait. Afterwards the map is const and is just read, so
    // lookups need no lock. That also means that no sound can be added while the game runs: a new
    // one needs a line in the table.
    static const auto eventDictionary = MakeEventDictionary();
    // Uses find because the index operator would insert an entry for an unknown reference, and so
    // cannot be used on a const map at all.
    auto found = eventDictionary.find(reference);
    // Applies to a member of the enum that stands in no row of the table. Nothing is logged, so
    // after adding a member without a row, the mistake shows just in the caller's handling of the
    // empty result.
    if (found == eventDictionary.end()) return {};
    // Copies the text out, so the caller may keep or change it without touching the shared map.
    return found->second;
}

// Expects the name of a reference, not that of an event: it is Checkpoint that leads to
// event:/Notifications/CaptureCheckpoint. Text that names no member and a member without a row
// both end in an empty optional, so the caller cannot tell the two apart. Where an unknown name
// should be noticed, GetReference is the one that logs it.
std::optional<std::string> AudioConstants::TryGetEventPath(std::string_view reference) {
    // Ties the accepted text to the members of the enum. Renaming a member therefore changes the
    // text that is understood here, and names that are kept as text elsewhere have to follow.
    auto member = ParseEnum<AudioReference>(reference);
    // Calls the overload for a reference, as the parsed member is no longer text; this is no
    // recursion. The test must come first, because an optional without a value may not be
    // dereferenced.
    return member ? TryGetEventPath(*member) : std::nullopt;
}

// Gives a reference for whatever text comes in, so the caller needs no test for failure. In
// return, the result does not show that the name was wrong, since DebugPlayerSound is also the
// proper answer to its own name. The table is not consulted either: a member that stands in no row
// is returned without an error, and the lack of a path comes out later, in TryGetEventPath.
AudioReference AudioConstants::GetReference(std::string_view referenceName) {
    if (auto member = ParseEnum<AudioReference>(referenceName)) return *member;
    // The text as it was given goes into the log, because the substitute returned below no longer
    // tells which name was asked for.
    ChannelLogger::LogChannel("AudioConstants", LogSeverity::Error, "Cannot find Reference {0}",
                              referenceName);
    // The substitute has its own entry in the table, so an unknown name leads on to
    // event:/Player_Interactions_Foley/DebugPlayerSound and not to an empty result. That entry has
    // to stay for as long as this fallback does; without it, a misspelt name would have no path.
    return AudioReference::DebugPlayerSound;
}
