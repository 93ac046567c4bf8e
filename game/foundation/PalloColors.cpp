/*
 * Holds the palettes and the table of colour values, and answers look-ups between names, members,
 * colours and palettes. A name becomes a member in GetPalloColor and then a colour in
 * GetColorFromEnum, while the way back from a colour is a search by value. Nothing here changes
 * after start-up.
 */
#include "game/foundation/PalloColors.h"

#include <algorithm>
#include <array>

#include "engine/core/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Enumerations.h"

namespace {
using enum PalloColor;

// Written out here because the short names mean enum members in this place. Inside PalloColors the
// same names are Color constants, which would not fit these lists.
const std::vector<PalloColor> STARTING = {RararadiGray, BaseWhite,      Yellow,      LightRed,
                                          Orange,       Blue,           Green,       LightPurple,
                                          Terracotta,   MidnightPurple, NeutralBlue, PaletteBlack};

// The order matters to GetPaletteByColor: Cardboard stands under both Yellow and Orange, and
// Yellow is found first.
const std::vector<PalloColors::Palette> PALETTES = {
    {ColorPaletteType::BlackAndWhite,
     {PaletteBlack, Xiketic, DarkGray, Gray, LightGray, CoffeeLight, BaseWhite, White, Cream}},
    {ColorPaletteType::Special, {}},
    {ColorPaletteType::Blue,
     {PaletteBlue,  BlizzardBlue, Blue,         NeutralBlue, PowerBlue,     Bleutiful,    TuftsBlue,
      AirForceBlue, DarkBlue,     DukeBlue,     BlueMint,    LightTurqoise, DarkTurqoise, Verdigis,
      DeepTeal,     Seafoam,      MetalSeaweed, MunsellBlue, Ocean,         MidnightBlue}},
    {ColorPaletteType::Yellow,
     {PaletteYellow, LightPeach, Peach, LightYellow, Yellow, OrangeYellow, PowerOrange, Cardboard, Khaki,
      Burlywood, FadedGold, ButcherPaper, SaffronYellow, MasterGold, LemonGlacier}},
    {ColorPaletteType::Red,
     {PaletteRed, DarkRed, BloodRed, Catawba, Cedar, LightRed, Terracotta, Crimson, FaluRed, Burgundy,
      FireBrick, MasterRuby, SpanishCarmine, OrangeRedCrayola}},
    {ColorPaletteType::Violet,
     {PaletteViolet, Pink, LightPurple, Purple, Cornflower, MidnightPurple, GrapePurple, Amethyst, Byzantium,
      PaletteMagenta, SunsetSky}},
    {ColorPaletteType::Orange,
     {PaletteOrange, Orange, Pumpkin, Coquilcot, Brown, RararadiGray, Copper, Cardboard, FadedApricot,
      BloodOrange, MasterBronze}},
    {ColorPaletteType::Green,
     {PaletteGreen, LightGreen, GrassGreen, LightHunterGreen, HunterGreen, PthaloGreen, Green, MintGreen,
      PineGreen, WoodsGreen, JuneBud, PowerGreen, Olive}}};

// By member; None has no colour.
constexpr std::array TABLE = {Color{},
#define PALLO_VALUE(name, rgba) PalloColors::FromBytes(rgba),
                              PALLO_COLORS(PALLO_VALUE)
#undef PALLO_VALUE
};

// Must hold before TABLE is indexed with a member from outside; it turns away None and numbers
// past the end.
bool HasColor(PalloColor color) { return color > None && size_t(color) < TABLE.size(); }
}  // namespace

namespace PalloColors {

// Copied from the lists above, which must stay defined before these lines so that they are filled
// first.
const std::vector<PalloColor> StartingColors = STARTING;
const std::vector<Palette> palettes = PALETTES;

const std::vector<ColorPaletteType> paletteOrder = {
    ColorPaletteType::Yellow,        ColorPaletteType::Red,    ColorPaletteType::Blue,
    ColorPaletteType::Orange,        ColorPaletteType::Green,  ColorPaletteType::Violet,
    ColorPaletteType::BlackAndWhite, ColorPaletteType::Special};

const std::map<ColorPaletteType, PalloColor> paletteColor = {
    {ColorPaletteType::Blue, PalloColor::PaletteBlue},
    {ColorPaletteType::Yellow, PalloColor::PaletteYellow},
    {ColorPaletteType::Red, PalloColor::PaletteRed},
    {ColorPaletteType::Orange, PalloColor::PaletteOrange},
    {ColorPaletteType::Green, PalloColor::PaletteGreen},
    {ColorPaletteType::Violet, PalloColor::PaletteViolet},
    {ColorPaletteType::BlackAndWhite, PalloColor::PaletteBlackAndWhite},
    {ColorPaletteType::Special, PalloColor::PaletteSpecial},
};

Color GetColorFromEnum(PalloColor color, Color otherwise) {
    return HasColor(color) ? TABLE[size_t(color)] : otherwise;
}

PalloColor GetPalloColor(std::string_view name, PalloColor otherwise) {
    if (name.empty()) return otherwise;
    // A name that reads as None is treated like an empty one, so the caller's choice comes back
    // for both.
    PalloColor color = Enumerations::Parse<PalloColor>(name);
    return color == PalloColor::None ? otherwise : color;
}

Color GetColor(std::string_view name, Color otherwise) {
    // GetPalloColor falls back to None here, and None has no colour, so an empty name ends at
    // otherwise.
    return GetColorFromEnum(GetPalloColor(name), otherwise);
}

PalloColor GetEnumFromColor(Color color, PalloColor otherwise) {
    // Starts at 1 because place 0 belongs to None. Several members share a value: 0xEEEEEEFF is
    // BaseWhite, EggFill and EggBombFill, and the answer is BaseWhite, so a member does not always
    // survive the trip to a colour and back.
    for (size_t i = 1; i < TABLE.size(); i++)
        if (TABLE[i] == color) return PalloColor(i);
    ChannelLogger::LogChannel("info", LogSeverity::Warning, "Color not found");
    return otherwise;
}

bool FindColor(PalloColor member, Color color) { return HasColor(member) && TABLE[size_t(member)] == color; }

ColorPaletteType GetPaletteByColor(PalloColor color) {
    for (auto& palette : palettes)
        if (std::ranges::find(palette.colors, color) != palette.colors.end()) return palette.type;
    // Reached by members that no palette lists, such as DamageRed.
    return ColorPaletteType::None;
}

}  // namespace PalloColors
