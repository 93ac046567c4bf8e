/*
 * Finds an achievement's pictures, first among the game's own resources and then in content
 * storage. Load either sets the sprite at once or asks the loader for an address. The answer
 * arrives in ReceivedCDNPath, which starts the download, and DownloadComplete fills the sprite
 * that ShowOn waits for.
 */
#include "game/progress/Achievement.h"

#include "engine/render/Texture.h"
#include "engine/ui/Image.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Utilities.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"

AchievementPicture::AchievementPicture(std::string achievementID, std::string key)
    : achievementID(std::move(achievementID)), key(std::move(key)) {}

void AchievementPicture::Load() {
    if (key.empty()) return;
    if (auto own = Resources::Load<Sprite>(Utilities::WithoutExtension(key))) return sprite.Set(own);
    // shared_from_this needs an owner, so a picture must be made with make_shared, as Achievement
    // does.
    if (auto* loader = PlayerData::Loader()) loader->GetCDNFileURLFromPlayFab(key, shared_from_this());
}

void AchievementPicture::ShowOn(Ref<Image> image) const {
    if (image) sprite.OnceTrue(image, [image](auto& loaded) { image->sprite = loaded; });
}

void AchievementPicture::ReceivedCDNPath(const DownloadEvent& event, const std::string& address) {
    if (event.Success() && !address.empty()) PlayFabWrapper::Instance().DownloadSpriteFromCDN(event);
}

void AchievementPicture::DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) {
    // Null is no picture to ShowOn, so waiting images keep their own.
    if (!event.Success() || !downloaded.picture) return sprite.Set(nullptr);
    ChannelLogger::LogChannel("[Achievement icon]", LogSeverity::Message, "Icon downloaded: {0}", key);
    sprite = Sprite::Create(downloaded.picture);
}

void AchievementPicture::LogError() {
    ChannelLogger::LogChannel("Notify Error", LogSeverity::Error,
                              " Error Object Details: Achievement data image not found (ID: {0})",
                              achievementID);
}

// The AchData base is built first, so ID, icon and icon_bg are ready for the pictures.
Achievement::Achievement(const AchData& definition)
    : AchData(definition),
      sprite(std::make_shared<AchievementPicture>(ID, icon)),
      spriteBg(std::make_shared<AchievementPicture>(ID, icon_bg)) {}

void Achievement::PopulateFromData() {
    sprite->Load();
    spriteBg->Load();
}

// Takes what lies between the first underscore and the second, if there is one: "Achievement_7_2"
// also gives "7".
std::string Achievement::Number() const {
    size_t underscore = ID.find('_');
    if (underscore == ID.npos) return ID;
    std::string rest = ID.substr(underscore + 1);
    return rest.substr(0, rest.find('_'));
}
