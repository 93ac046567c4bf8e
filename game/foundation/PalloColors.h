/*
 * Builds the enum and the colour constants from a single list of names and bytes, so that they
 * cannot drift apart. The source file expands the same list again into a table indexed by member,
 * which makes the order of the entries the numbering of both. Each name therefore exists twice:
 * PalloColor::Blue is a member, PalloColors::Blue a plain Color. Palettes hold members, and the
 * functions at the end lead from names to members to colours and back.
 */
#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "engine/core/Maths.h"

// Every colour with a name: what the player can draw with, the look of pencil lines, the user interface.
// Drawings are saved with these names. Red, green, blue, alpha.
// clang-format off
#define PALLO_COLORS(COLOR) \
    COLOR(DamageRed, 0xD20000FF) COLOR(RararadiGray, 0x5D4944FF) COLOR(Brown, 0xC37649FF)                  \
    COLOR(Peach, 0xEBA86CFF) COLOR(LightPeach, 0xFFD4AEFF) COLOR(AirForceBlue, 0x588DA1FF)                 \
    COLOR(BlizzardBlue, 0x9CD9F0FF) COLOR(NeutralBlue, 0x7393DDFF) COLOR(PowerBlue, 0x2299DDFF)            \
    COLOR(PowerGreen, 0x55FF00FF) COLOR(PowerOrange, 0xFF9900FF) COLOR(Purple, 0x602A93FF)                 \
    COLOR(LightPurple, 0x8D33E2FF) COLOR(MidnightPurple, 0x400077FF) COLOR(HunterGreen, 0x75BF12FF)        \
    COLOR(LightHunterGreen, 0xCEEB95FF) COLOR(DarkTurqoise, 0x589089FF) COLOR(LightTurqoise, 0x8FDBD1FF)   \
    COLOR(DarkRed, 0xAB4E4DFF) COLOR(LightRed, 0xE24541FF) COLOR(Terracotta, 0xA90C0CFF)                   \
    COLOR(Pink, 0xDC50A3FF) COLOR(LightPink, 0xFF92D3FF) COLOR(Orange, 0xE16A23FF)                         \
    COLOR(OrangeYellow, 0xFFC556FF) COLOR(Yellow, 0xFFE972FF) COLOR(LightYellow, 0xFFFD72FF)               \
    COLOR(DarkGray, 0x5C5C5CFF) COLOR(Gray, 0x7A7A7AFF) COLOR(LightGray, 0xABABABFF)                       \
    COLOR(White, 0xF3F2E3FF) COLOR(BaseWhite, 0xEEEEEEFF) COLOR(DarkBlue, 0x5875A1FF)                      \
    COLOR(Blue, 0x88ACE3FF) COLOR(Green, 0x469440FF) COLOR(LightGreen, 0x83E17CFF)                         \
    COLOR(RainLine, 0x48BCE1FF) COLOR(RainLineDecay, 0x95CCE100) COLOR(WindLine, 0x768A9FFF)               \
    COLOR(WindLineDecay, 0x96A4B300) COLOR(LeafLine, 0x90BD41FF) COLOR(LeafFill, 0xACD147FF)               \
    COLOR(LeafLineDecay, 0xB1D96CFF) COLOR(LeafFillDecay, 0xB1D96CFF) COLOR(BubbleLine, 0xB993BEFF)        \
    COLOR(BubbleFill, 0x83E3FDFF) COLOR(BubbleLineDecay, 0xD3BCD6FF) COLOR(BubbleFillDecay, 0xC0EFFCFF)    \
    COLOR(FireLine, 0xEE7452FF) COLOR(FireLineDecay, 0xFA987DFF) COLOR(LodestoneLine, 0x6B735BFF)          \
    COLOR(LodestoneFill, 0x7E7666FF) COLOR(LodestoneLineDecay, 0x878C7EFF)                                 \
    COLOR(LodestoneFillDecay, 0x99958DFF) COLOR(EggLine, 0xDECAA0FF) COLOR(EggFill, 0xEEEEEEFF)            \
    COLOR(EggFillDecay, 0xFAFAFAFF) COLOR(EggLineDecay, 0xF0E4CCFF) COLOR(WireLine, 0x4B4A48FF)            \
    COLOR(WireLineDecay, 0x666564FF) COLOR(IceLine, 0x53AFEDFF) COLOR(IceLineDecay, 0x7DC8FAFF)            \
    COLOR(Cardboard, 0x885F07FF) COLOR(ButcherPaper, 0xD6BD5CFF) COLOR(Ocean, 0x00D9C2FF)                  \
    COLOR(MintGreen, 0xABFF8AFF) COLOR(PaletteYellow, 0xFFD42DFF) COLOR(PaletteBlue, 0x00BAFAFF)           \
    COLOR(PaletteRed, 0xFB1436FF) COLOR(PaletteOrange, 0xFFA146FF) COLOR(PaletteGreen, 0x0AFF56FF)         \
    COLOR(PaletteViolet, 0xF05CFFFF) COLOR(PaletteBlackAndWhite, 0xFFFFFFFF)                               \
    COLOR(PaletteBlack, 0x25272AFF) COLOR(PaletteSpecial, 0xFFFFFFFF) COLOR(WaterBombLine, 0xB993BEFF)     \
    COLOR(WaterBombFill, 0x88ACE3FF) COLOR(WaterBombLineDecay, 0xD5B8D9FF)                                 \
    COLOR(WaterBombFillDecay, 0xAAC7F2FF) COLOR(IceShellLine, 0x53AFEDFF) COLOR(IceShellFill, 0x7DC8FAFF)  \
    COLOR(IceShellLineDecay, 0x7DC8FAFF) COLOR(IceShellFillDecay, 0x99D6FFFF)                              \
    COLOR(FriedEggLine, 0xFFC556FF) COLOR(FriedEggFill, 0xFFFEAEFF) COLOR(FriedEggLineDecay, 0xFFCE73FF)   \
    COLOR(FriedEggFillDecay, 0xFFFEC9FF) COLOR(StormLine, 0xFFE972FF) COLOR(StormLineDecay, 0xFFF066FF)    \
    COLOR(FuseLine, 0xFF4A45FF) COLOR(FuseLineDecay, 0x972926FF) COLOR(IceSpikeLine, 0xB2E0FFFF)           \
    COLOR(IceSpikeLineDecay, 0xCCEBFFFF) COLOR(FireBombLine, 0xEE7452FF) COLOR(FireBombFill, 0xFF9900FF)   \
    COLOR(FireBombLineDecay, 0xFF9173FF) COLOR(FireBombFillDecay, 0xFFAD33FF) COLOR(SteamLine, 0xADB8CCFF) \
    COLOR(SteamFill, 0xE3DED9FF) COLOR(SteamLineDecay, 0xDCE0E5FF) COLOR(SteamFillDecay, 0xFAF0F0FF)       \
    COLOR(GiantEggLine, 0xDECAA0FF) COLOR(GiantEggFill, 0xB1D96CFF) COLOR(GiantEggLineDecay, 0xF0E4CCFF)   \
    COLOR(GiantEggFillDecay, 0xCFF28EFF) COLOR(EggBombLine, 0xB993BEFF) COLOR(EggBombFill, 0xEEEEEEFF)     \
    COLOR(EggBombLineDecay, 0xD6BFD9FF) COLOR(EggBombFillDecay, 0xFAFAFAFF) COLOR(BloodOrange, 0xC85000FF) \
    COLOR(GrapePurple, 0xBA00FFFF) COLOR(Burgundy, 0x813C3CFF) COLOR(PaletteMagenta, 0xFF00A8FF)           \
    COLOR(Seafoam, 0x00FA9FFF) COLOR(MidnightBlue, 0x060626FF) COLOR(MasterGold, 0xFBEE62FF)               \
    COLOR(MasterBronze, 0xC6774CFF) COLOR(MasterRuby, 0xF43B43FF) COLOR(FireBrick, 0xBB0A21FF)             \
    COLOR(Amethyst, 0x9368B7FF) COLOR(Bleutiful, 0x3B60E4FF) COLOR(BloodRed, 0x69140EFF)                   \
    COLOR(BlueMint, 0xA1FCDFFF) COLOR(Burlywood, 0xDAB790FF) COLOR(Byzantium, 0x7A3B69FF)                  \
    COLOR(Catawba, 0x753742FF) COLOR(Cedar, 0xC75146FF) COLOR(CoffeeLight, 0x3C3744FF)                     \
    COLOR(Copper, 0xE88D67FF) COLOR(Coquilcot, 0xFC450FFF) COLOR(Cornflower, 0x8E94F2FF)                   \
    COLOR(Cream, 0xF3FFC6FF) COLOR(Crimson, 0xD7263DFF) COLOR(DeepTeal, 0x093A3EFF)                        \
    COLOR(DriedRose, 0xC98686FF) COLOR(DukeBlue, 0x090C9BFF) COLOR(FadedApricot, 0xF2B880FF)               \
    COLOR(FadedGold, 0x75704EFF) COLOR(FaluRed, 0x81171BFF) COLOR(GrassGreen, 0x6BF178FF)                  \
    COLOR(JuneBud, 0xC5D86DFF) COLOR(Khaki, 0xE6E18FFF) COLOR(LemonGlacier, 0xFBFF12FF)                    \
    COLOR(MetalSeaweed, 0x1F7A8CFF) COLOR(MinionYellow, 0xFFE74CFF) COLOR(MunsellBlue, 0x448FA3FF)         \
    COLOR(Olive, 0x6F7C12FF) COLOR(OrangeRedCrayola, 0xFE5F55FF) COLOR(PineGreen, 0x70A288FF)              \
    COLOR(PthaloGreen, 0x19381FFF) COLOR(Pumpkin, 0xF17105FF) COLOR(SaffronYellow, 0xE3B505FF)             \
    COLOR(SpanishCarmine, 0xD11149FF) COLOR(SunsetSky, 0xFF206EFF) COLOR(TuftsBlue, 0x0197F6FF)            \
    COLOR(Verdigis, 0x3AAFB9FF) COLOR(WoodsGreen, 0x306B34FF) COLOR(Xiketic, 0x1C0F13FF)
// clang-format on

#define PALLO_ENUM(...) ENUM(__VA_ARGS__)
// The comma comes before the name, since the list follows None directly: None, DamageRed,
// RararadiGray and so on, with no comma left over at the end.
#define PALLO_NAME(name, rgba) , name
// The detour through PALLO_ENUM expands the list before ENUM receives it. Called directly, ENUM
// would get the whole unexpanded list together with None as a single argument. None must stay
// first, because the table keeps its first place for it.
PALLO_ENUM(PalloColor, None PALLO_COLORS(PALLO_NAME))
#undef PALLO_NAME
#undef PALLO_ENUM

ENUM(ColorPaletteType, None, Blue, Yellow, Red, Orange, Green, Violet, BlackAndWhite, ColorWheel, Special)

namespace PalloColors {

// Takes eight hex digits, red in the highest byte: 0xD20000FF gives 210 / 255, about 0.82, for
// red, 0 for green and blue, and 1 for alpha. The alpha digits cannot be left out: 0xD20000 would
// be read as red 0, green 210, blue 0 and alpha 0.
constexpr Color FromBytes(uint32_t rgba) {
    // Shifts bind tighter than &, so each byte is moved down first and masked afterwards. The top
    // byte needs no mask, as an unsigned shift fills up with zeros.
    return {(rgba >> 24) / 255.0f, (rgba >> 16 & 255) / 255.0f, (rgba >> 8 & 255) / 255.0f,
            (rgba & 255) / 255.0f};
}

// PalloColors::DamageRed and all the others as plain colours.
#define PALLO_VALUE(name, rgba) inline constexpr Color name = FromBytes(rgba);
// Turns each entry into a constant. Being inline, they can be defined in a header that many files
// include.
PALLO_COLORS(PALLO_VALUE)
#undef PALLO_VALUE
inline constexpr Color LightTurquoise = LightTurqoise;
// The bytes of LeafLine and FireLine with an alpha of 127 / 255, about half. They are written out,
// not derived, so a change to either entry in the list must be repeated here. Like LightTurquoise,
// they are constants only: no member of PalloColor and no name to look up belongs to them.
inline constexpr Color LeafLineTransparent = FromBytes(0x90BD417F),
                       FireLineTransparent = FromBytes(0xEE74527F);

// What a new player owns, and how the colours are laid out to choose from.
inline constexpr ColorPaletteType defaultRararadiPalette = ColorPaletteType::BlackAndWhite;
// This and the other extern containers are filled during start-up, in no fixed order relative to
// globals of other files, so initialisers elsewhere must not read them.
extern const std::vector<PalloColor> StartingColors;
// Not the order of palettes: this one begins with Yellow, that one with BlackAndWhite. ColorWheel
// is in neither.
extern const std::vector<ColorPaletteType> paletteOrder;
// Has no entry for None or ColorWheel, so at() throws for those. A swatch need not belong to its
// palette: PaletteBlackAndWhite and PaletteSpecial are listed in none, and GetPaletteByColor
// answers None for them.
extern const std::map<ColorPaletteType, PalloColor> paletteColor;  // the swatch of a palette

// Holds members, not colour values, so two members that look the same remain different entries.
// The list may be empty, as it is for Special.
struct Palette {
    ColorPaletteType type;
    std::vector<PalloColor> colors;
};
// A member listed in two palettes counts for the earlier one, so moving a palette can change what
// GetPaletteByColor answers.
extern const std::vector<Palette> palettes;  // look-ups go through them in this order

// Gives the other colour for None and for numbers beyond the list. The default is the engine's
// Color::White, not the White of the list, which is 0xF3F2E3FF.
Color GetColorFromEnum(PalloColor color, Color otherwise = Color::White);
// An unknown name raises an Error; an empty one and "None" give the other colour.
PalloColor GetPalloColor(std::string_view name, PalloColor otherwise = PalloColor::None);
// Looks the name up through GetPalloColor, so an unknown one raises the same Error here.
Color GetColor(std::string_view name, Color otherwise = Color::White);
// The first with this value.
PalloColor GetEnumFromColor(Color color, PalloColor otherwise = PalloColor::None);
// Compares values, not identity: EggFill matches the colour of BaseWhite, since both are
// 0xEEEEEEFF. None matches nothing.
bool FindColor(PalloColor member, Color color);
// None when no palette lists the member, which is the case for line and fill colours such as
// RainLine or EggFill.
ColorPaletteType GetPaletteByColor(PalloColor color);
// Comes out as (1, 0.8, 0, 1). No entry in the list has these bytes, so there is no member for it.
inline constexpr Color GetSelectedColor() { return FromBytes(0xFFCC00FF); }

}  // namespace PalloColors
