#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Stream.h"
#include "engine/services/HostedRecords.h"
#include "game/backend/IPlayFabNotify.h"
#include "game/foundation/DrawingAttributes.h"
#include "game/foundation/DrawingTypes.h"

class EnhancementData;
class Image;
class Sprite;
class Texture;
enum class PalloColor : int;

// One drawing: what it is, how it is called, who owns it and where its picture lies. Shared, since lists,
// grid entries and wrappers mean the same one. Its picture is a PNG file, loaded when it is first shown.
class DrawingData : public IPlayFabNotify, public std::enable_shared_from_this<DrawingData> {
public:
    DrawingType type = DrawingType::None;
    std::string name;
    DateTime lastModified;
    std::string creator;
    PalloColor lastLineColor{};
    float lastLineThickness = 0;
    std::shared_ptr<CatalogItem> catalogReference;
    std::shared_ptr<ItemInstance> instanceReference;  // the item that owns the drawing
    std::string enhancementInstanceId;
    std::string pngFileName;  // below the drawings folder, or a resource's path
    Property<std::shared_ptr<Sprite>> sprite;
    bool forceRefreshSprite = false;  // the next SetSprite reads the file again
    bool uploadInProgress = false;
    bool useCatalogData = false;  // the picture is the catalog's, not the player's
    bool hasChanges = false;
    bool fromResource = false;
    std::string itemClass, customData;  // of the catalog item
    std::string textureResourcesPath;

    DrawingData();
    DrawingData(std::string creator, DrawingType type, DateTime lastModified, std::string name,
                PalloColor lastLineColor, std::shared_ptr<CatalogItem> catalogReference,
                std::shared_ptr<ItemInstance> instanceReference, float lastLineThickness,
                std::string enhancementInstanceId, std::string pngFileName, std::shared_ptr<Sprite> sprite,
                bool useCatalogData, bool hasChanges);
    ~DrawingData();
    // The record as an item carries it to other devices, and back.
    TextMap ToCustomData() const;
    static std::shared_ptr<DrawingData> FromCustomData(SketchbookDrawingType type,
                                                       const std::shared_ptr<ItemInstance>& item);

    void SetDefaultDrawingData(SketchbookDrawingType type);  // the built-in portal key

    // The names of the game's own drawings are stored in English, and shown in the player's language.
    static std::string TranslateGivenName(const std::string& name);
    std::string ShownName() const;
    void ChangeName(const std::string& newName);  // and that of its picture file

    SketchbookDrawingType GetSketchbookDrawingType() const;
    void SetSketchbookDrawingType(SketchbookDrawingType type);

    // The earliest date when unknown.
    static DateTime GetLastModified(const std::optional<TextMap>& customData);
    static std::string GetDrawingCustomData(const std::optional<TextMap>& customData, std::string_view key);
    static float GetThickness(std::string_view text);
    static std::string GetCurrentLastModifiedAsString();

    const std::string& InstanceId() const;  // of the item that owns it; empty when none does
    std::string GetKey() const;
    bool Equals(const DrawingData* other) const;
    int CompareTo(const DrawingData* other) const;

    // Where the picture lies in content storage, and below the drawings folder.
    std::string GetCDNPathAndFileName() const;
    std::string GetCatalogCDNPathAndFileName(bool force) const;
    static std::string GetDefaultCDNPathAndFileName(std::string_view name);
    std::string GetDefaultCDNPathAndFileName() const { return GetDefaultCDNPathAndFileName(name); }
    static std::string GetValidFilename(std::string_view name);
    void SetFileName() { pngFileName = GetCDNPathAndFileName(); }
    static std::string GetPersistentFilePath(std::string_view fileName);
    std::string GetPersistentFilePath();

    bool FindExistingFile();  // in the folder of its item, whatever the record says
    // Nothing old goes before the new is on the disk: after a failure the files are as they were.
    [[nodiscard]] bool SavePNGFile(const std::string& bytes);
    [[nodiscard]] bool SaveWithPicture();  // the record, and the picture under its item and its present name

    bool CopyCatalogFileToLocal();  // from now on the picture is the player's own

    void DeletePicture();
    void DeletePicture(const std::string& fileName) const;  // unless another drawing shows it
    std::optional<std::string> GetPNGByte();
    void StorePNGString(std::string bytes) { storedPng = std::move(bytes); }
    const std::string& GetPNGString() const { return storedPng; }
    bool MoveLocalFile(const std::string& oldName);

    bool CDNDataExist() const;
    bool CatalogCDNDataExist();
    bool ShouldLoadCDNSprite();
    bool ShouldLoadCDNSpriteFromCatalog() { return CatalogCDNDataExist(); }
    bool ShouldUploadSpriteToCDN();
    void SyncLocalFileToCDN();
    void DeleteCDNFile();

    void SetSprite(Ref<Image> image, bool force = false);
    bool SetSpriteFromLocal();
    void SetSpriteFromCatalog();
    std::shared_ptr<Sprite> GetSprite();
    bool GetDrawingSprite(Ref<Image> image);
    bool GetDrawingSpriteFromCDN(Ref<Image> image);
    void LoadSpriteFromCDN();
    bool SetAndSynchSprites();
    void RefreshSprite(const std::shared_ptr<Sprite>& newSprite, Ref<Image> image);
    std::shared_ptr<Sprite> GetLocalSprite();
    std::shared_ptr<Texture> LoadTexture();  // in its full size
    std::shared_ptr<Texture> LoadTextureFromFile();
    static std::shared_ptr<Texture> ScaleTexture(const Texture& source, int width, int height);
    void SyncCDNFileToLocal(const std::shared_ptr<Texture>& texture);

    void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) override;
    void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) override;
    void LogError() override;

    std::string AddEnhancement(const std::string& enhancementInstanceId);
    std::shared_ptr<EnhancementData> GetEnhancement(BlueprintType type = BlueprintType::None) const;
    DrawingAttributes::Map GetAttributesFromCatalog() const;
    static std::shared_ptr<DrawingData> Copy(const DrawingData& drawing);
    static std::shared_ptr<DrawingData> CopyCatalogDrawing(const DrawingData& drawing);

private:
    bool ChangePictureFile(const std::string& fileName);
    bool LoadPictureFile(const std::function<bool(std::string_view bytes)>& accept);
    void ShowIn(Ref<Image> image);

    std::string storedPng;
    Subscriptions updateSubscriptions;  // of the images that wait for its picture
    bool fetchingURL = false;
};
