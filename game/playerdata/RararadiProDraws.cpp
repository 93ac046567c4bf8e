/*
 * Makes the ready-made heroes readable through reflection, loads their table from a ".json"
 * resource and finds one of them by the id of the player's item.
 */
#include "game/playerdata/RararadiProDraws.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/render/Texture.h"

REFLECT(RararadiProDraw) {
    FIELD(name);
    FIELD(guideImage);
    FIELD(image);
    FIELD(itemInstanceId);
}
REFLECT(RararadiProDraws) { FIELD(newDraws); }

static const ResourceLoader<RararadiProDraws> LOADER(".json", [](const std::string& bytes,
                                                                 const std::string&) {
    auto draws = std::make_shared<RararadiProDraws>();
    bool readable = ReadRecordText(bytes, [&](const Json& json, Reading& reading) {
        TypeInfo::Of<RararadiProDraws>().Read(draws.get(), json, reading);
    });
    // A text that ReadRecordText turns down gives no resource at all, not a table filled in part.
    return readable ? draws : nullptr;
});

// Points into newDraws, so it holds only while the resource lives and the vector is unchanged.
// Null when no hero has the id.
const RararadiProDraw* RararadiProDraws::GetRararadiByIInstanceId(std::string_view instanceId) const {
    auto found = std::ranges::find(newDraws, instanceId, &RararadiProDraw::itemInstanceId);
    return found == newDraws.end() ? nullptr : &*found;
}
