/*
 * Holds the table that sets the drawing types apart: one row for each, with the component class
 * that carries it out and its times, sizes, colours and sounds. Nine rows are pencils and nine are
 * combinations. A row states only what departs from the defaults in the struct, so a changed
 * default reaches every row that leaves that value out. The table is built once, at the first
 * call, and from then on all callers share it.
 */
#include "game/pencils/PencilKind.h"

#include "game/foundation/Constants.h"
#include "game/pencils/BubbleDrawing.h"
#include "game/pencils/EggDrawing.h"
#include "game/pencils/FireDrawing.h"
#include "game/pencils/IceDrawing.h"
#include "game/pencils/LeafDrawing.h"
#include "game/pencils/LodestoneDrawing.h"
#include "game/pencils/RainDrawing.h"
#include "game/pencils/WindDrawing.h"
#include "game/pencils/WireDrawing.h"
#include "game/pencils/combinations/BombDrawings.h"
#include "game/pencils/combinations/ShellDrawings.h"
#include "game/pencils/combinations/SteamDrawing.h"
#include "game/pencils/combinations/StormDrawing.h"

// Turns a drawing type known at compile time into a pointer to its class description, so that a
// row can keep it as plain data and the drawing can be made later without naming the type. A new
// kind needs its header included above for this to compile.
template <class T>
static const ComponentClass* ClassOf() {
    // The row keeps the address and owns nothing; the description has to live as long as the
    // table, which lasts until the program ends.
    return &ComponentClass::Of<T>();
}

// The map is returned by a reference that can be written, so a change made by one caller is seen
// by all others. Look kinds up with find or at: the index operator would add a row of defaults for
// a type that is missing, with a null drawingClass. Within a row the values must stand in the
// order in which the struct declares them, as designated initializers demand. So effectTime comes
// after fadeTime, and look and lookWidth come last.
std::map<DrawingType, PencilKind>& PencilKind::All() {
    using namespace PalloColors;
    using enum LineDrawMode;
    using Sound = AudioReference;
    using Split = DrawingSplitMode;
    // Combination rows must name this origin, as the default is Pencil. None of them sets a
    // drawing sound or interaction layers, and of their looks only the storm's is given. Defaults
    // fill the gaps: the lodestone states no times, so it fades in 1 second and acts for 4. Since
    // lookWidth counts in thicknesses, rain's finished line is 0.28 * 2.2 = 0.616 wide, and
    // wind's, with the default thickness, 0.2 * 5 = 1. WET goes 45% of the way to DarkBlue, so a
    // channel that is 0 there still keeps 0.55. It must be set before the table that reads it.
    constexpr auto COMBINATION = WorldDrawing::Origin::Combination;
    // A tint multiplies, and all of the blue would be nearly black.
    static const Color WET = Lerp(Color::White, DarkBlue, 0.45f);

    // clang-format off
    static std::map<DrawingType, PencilKind> kinds{
        {DrawingType::Rain, {
            .drawingClass = ClassOf<RainDrawing>(), .drawMode = Angled, .thickness = 0.28f, .death = LineDeaths::Implode,
            .line = RainLine, .lineDecay = RainLineDecay, .effectTint = WET,
            .drawingSound = Sound::CloudPencilDrawing, .effectSound = Sound::CloudPencilEffect,
            .look = "Cloud", .lookWidth = 2.2f}},
        {DrawingType::Wind, {
            .drawingClass = ClassOf<WindDrawing>(), .drawMode = Angled, .splitMode = Split::None,
            .fadeTime = 1.75f, .effectTime = 0.25f, .heightOffset = 1,
            .line = WindLine, .lineDecay = WindLineDecay,
            .drawingSound = Sound::WindPencil, .effectSound = Sound::WindEffect,
            .look = "Wind", .lookWidth = 5}},
        {DrawingType::Leaf, {
            .drawingClass = ClassOf<LeafDrawing>(), .splitMode = Split::ByDistance, .splitDistance = 0.01f,
            .fadeTime = 2, .effectTime = 2, .heightOffset = 0.01f,
            .line = LeafLineTransparent, .lineDecay = LeafLineDecay,
            .drawingSound = Sound::LifePencilDrawing, .effectSound = Sound::LifePencilEffect,
            .look = "Vine", .lookWidth = 3.5f}},
        {DrawingType::Fire, {
            .drawingClass = ClassOf<FireDrawing>(), .fadeTime = 2, .effectTime = 2, .thickness = 0.325f,
            .line = FireLineTransparent, .lineDecay = FireLineDecay, .landsOn = "",
            .drawingSound = Sound::FirePencilDrawing, .effectSound = Sound::FirePencilEffect,
            .look = "Embers", .lookWidth = 3.4f}},
        {DrawingType::Ice, {
            .drawingClass = ClassOf<IceDrawing>(), .splitMode = Split::ByInteractable,
            .effectTime = 5, .thickness = 0.4f, .heightOffset = 0.1f,
            .line = IceLine, .lineDecay = IceLineDecay,
            .drawingSound = Sound::FreezePencilDrawing, .effectSound = Sound::FreezePencilEffect,
            .interactionLayers = LayerMaskConstants::Water, .look = "Ice", .lookWidth = 2.6f}},
        {DrawingType::Bubble, {
            .drawingClass = ClassOf<BubbleDrawing>(), .drawMode = Angled,
            .effectTime = 5, .thickness = 0.3f, .death = LineDeaths::Pop,
            .line = BubbleLine, .lineDecay = BubbleLineDecay, .fill = BubbleFill, .fillDecay = BubbleFillDecay,
            .drawingSound = Sound::BubblePencilDrawing, .effectSound = Sound::BubblePencilEffect,
            .castShadows = true, .look = "Bubble", .lookWidth = 0.8f}},
        {DrawingType::Egg, {
            .drawingClass = ClassOf<EggDrawing>(), .drawMode = Standing, .splitMode = Split::None,
            .effectTime = 2, .rayOffset = 2,
            .line = EggLine, .lineDecay = EggLineDecay, .fill = EggFill, .fillDecay = EggFillDecay,
            .drawingSound = Sound::EggPencilDrawing, .effectSound = Sound::EggPencilEffect,
            .interactionLayers = LayerMaskConstants::Nest, .castShadows = true, .look = "Egg", .lookWidth = 0.7f}},
        {DrawingType::Lodestone, {
            .drawingClass = ClassOf<LodestoneDrawing>(), .heightOffset = 1,
            .line = LodestoneLine, .lineDecay = LodestoneLineDecay,
            .fill = LodestoneFill, .fillDecay = LodestoneFillDecay,
            .drawingSound = Sound::LodestonePencilDrawing, .effectSound = Sound::LodestonePencilEffect,
            .look = "Magnet", .lookWidth = 1.3f}},
        {DrawingType::Wire, {
            .drawingClass = ClassOf<WireDrawing>(), .splitMode = Split::ByDistance, .splitDistance = 0.4f,
            .effectTime = 1,
            .line = WireLine, .lineDecay = WireLineDecay,
            .drawingSound = Sound::WirePencilDrawing, .effectSound = Sound::WirePencilSuccess,
            .interactionLayers = LayerMaskConstants::Wireable, .permanent = true,
            .look = "Wire", .lookWidth = 3.4f}},

        {DrawingType::Storm, {
            .drawingClass = ClassOf<StormDrawing>(), .origin = COMBINATION, .drawMode = Standing, .effectTime = 2,
            .line = StormLine, .lineDecay = StormLineDecay, .effectScale = {5, 5, 10},
            .effectSound = Sound::StormPencilEffect, .look = "Lightning"}},
        {DrawingType::Steam, {
            .drawingClass = ClassOf<SteamDrawing>(), .origin = COMBINATION, .effectTime = 5,
            .line = SteamLine, .lineDecay = SteamLineDecay, .fill = SteamFill, .fillDecay = SteamFillDecay,
            .effectSound = Sound::SteamPencilEffect}},
        {DrawingType::Waterbomb, {
            .drawingClass = ClassOf<WaterBombDrawing>(), .origin = COMBINATION, .fadeTime = 2,
            .line = WaterBombLine, .lineDecay = WaterBombLineDecay,
            .fill = WaterBombFill, .fillDecay = WaterBombFillDecay,
            .effectSound = Sound::WaterBombPencilEffect, .castShadows = true}},
        {DrawingType::Firebomb, {
            .drawingClass = ClassOf<FireBombDrawing>(), .origin = COMBINATION, .fadeTime = 2,
            .line = FireBombLine, .lineDecay = FireBombLineDecay, .fill = FireBombFill, .fillDecay = FireBombFillDecay,
            .effectSound = Sound::FireBombPencilEffect, .castShadows = true}},
        {DrawingType::Eggbomb, {
            .drawingClass = ClassOf<EggBombDrawing>(), .origin = COMBINATION, .fadeTime = 2,
            .line = EggBombLine, .lineDecay = EggBombLineDecay, .fill = EggBombFill, .fillDecay = EggBombFillDecay,
            .castShadows = true}},
        {DrawingType::FriedEgg, {
            .drawingClass = ClassOf<FriedEggDrawing>(), .origin = COMBINATION, .fadeTime = 2, .effectTime = 5,
            .line = FriedEggLine, .lineDecay = FriedEggLineDecay, .fill = FriedEggFill, .fillDecay = FriedEggFillDecay,
            .landsOn = Constants::FireInteractionEvent, .castShadows = true}},
        {DrawingType::GiantEgg, {
            .drawingClass = ClassOf<GiantEggDrawing>(), .origin = COMBINATION, .fadeTime = 2, .effectTime = 5,
            .line = GiantEggLine, .lineDecay = GiantEggLineDecay, .fill = GiantEggFill, .fillDecay = GiantEggFillDecay,
            .castShadows = true}},
        {DrawingType::IceShell, {
            .drawingClass = ClassOf<IceShellDrawing>(), .origin = COMBINATION, .fadeTime = 2, .effectTime = 5,
            .line = IceShellLine, .lineDecay = IceShellLineDecay, .fill = IceShellFill, .fillDecay = IceShellFillDecay,
            .castShadows = true}},
        {DrawingType::IceSpikes, {
            .drawingClass = ClassOf<IceSpikesDrawing>(), .origin = COMBINATION, .fadeTime = 2, .effectTime = 5,
            .line = IceSpikeLine, .lineDecay = IceSpikeLineDecay}},
    };
    // clang-format on
    return kinds;
}
