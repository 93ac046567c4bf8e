#pragma once

#include <memory>
#include <string>

#include "engine/core/Stream.h"
#include "game/backend/IPlayFabNotify.h"
#include "game/progress/QuestData.h"

class Image;
class Sprite;

// A picture that title data names, as "Folder/Name.png": the game's own, or else one from content storage.
class AchievementPicture : public IPlayFabNotify, public std::enable_shared_from_this<AchievementPicture> {
public:
    Value<std::shared_ptr<Sprite>> sprite;

    AchievementPicture(std::string achievementID, std::string key);

    void Load();
    void ShowOn(Ref<Image> image) const;  // as soon as it is there; until then the image keeps its own

    void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) override;
    void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) override;
    void LogError() override;

private:
    std::string achievementID, key;
};

// An achievement's definition, with its pictures.
struct Achievement : AchData {
    std::shared_ptr<AchievementPicture> sprite, spriteBg;

    explicit Achievement(const AchData& definition);

    void PopulateFromData();
    std::string Number() const;  // names its terms: the "7" of "Achievement_7", or else the whole id
};
