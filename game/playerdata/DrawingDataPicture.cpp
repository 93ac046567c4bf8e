// A drawing's picture: its file, its copy in content storage, and what the screen shows of it.

#include <algorithm>
#include <cmath>

#include "engine/data/Files.h"
#include "engine/render/Texture.h"
#include "engine/ui/Image.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Utilities.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"

static constexpr int SHOWN_SIZE = 256;  // every picture on screen, whatever its file holds
static const std::string DRAWINGS_FOLDER = "SketchbookDrawings/";
// The slashes on both sides make a search for it match a whole folder name and not a part of a
// longer one.
static const std::string DEFAULT_FOLDER =
    std::string("/") + Constants::CDNFileLocation_DefaultInstanceId + "/";

// Where the picture lies.

std::string DrawingData::GetValidFilename(std::string_view name) {
    // Forbidden characters are dropped, not replaced, so "a?b" and "ab" give the same file name.
    // The cast to uint8_t keeps the bytes of UTF-8 letters, which would be negative as a signed
    // char and fail the comparison with 0x20.
    static constexpr std::string_view FORBIDDEN = "/\\:*?\"<>|\x7F";
    std::string valid;
    for (char c : name)
        if (uint8_t(c) >= 0x20 && FORBIDDEN.find(c) == FORBIDDEN.npos) valid += c;
    // A name of which nothing usable is left still gets a file, under a fixed name.
    return Files::IsPlainName(valid) ? valid : "default";
}

// The path is built from the account logged in at the time of the call, so the same drawing gets
// another path after a change of account. An instance id has to come in already cleaned, while the
// name is cleaned here.
static std::string ContentPath(std::string_view instanceId, std::string_view name) {
    return Format(Constants::CDNFileLocation_SketchbookDrawings_Format,
                  DrawingData::GetValidFilename(PlayFabWrapper::Instance().PlayFabId.Get()), instanceId,
                  Format(Constants::CDNFileLocation_FileName_Format, DrawingData::GetValidFilename(name)));
}

std::string DrawingData::GetDefaultCDNPathAndFileName(std::string_view name) {
    return ContentPath(Constants::CDNFileLocation_DefaultInstanceId, name);
}

std::string DrawingData::GetCDNPathAndFileName() const {
    // The two path methods call each other, but each hands over only in the case the other one
    // answers itself, so this cannot go round in circles.
    if (useCatalogData) return GetCatalogCDNPathAndFileName(false);
    std::string id = InstanceId();
    return id.empty() ? GetDefaultCDNPathAndFileName(name) : ContentPath(GetValidFilename(id), name);
}

std::string DrawingData::GetCatalogCDNPathAndFileName(bool force) const {
    // With force, the catalog's path is given even for a drawing that has a picture of its own.
    if (!useCatalogData && !force) return GetCDNPathAndFileName();
    auto data = CatalogData::GetDrawingCustomData(catalogReference.get());
    return data ? data->CDNFile : "";
}

std::string DrawingData::GetPersistentFilePath(std::string_view fileName) {
    return Format(Constants::FileLocation_SketchbookDrawings_File, Files::Folder(), fileName);
}

// A name out of a file may be anything; one that leads elsewhere names no picture.
static bool IsPicturePath(const std::string& fileName) {
    return !fileName.empty() && std::ranges::all_of(Split(fileName, '/'), &Files::IsPlainName);
}

// The path is checked before it is joined to the folder, so a name that is no picture path counts
// as a missing file.
static bool PictureExists(const std::string& fileName) {
    return IsPicturePath(fileName) && Files::Exists(DRAWINGS_FOLDER + fileName);
}

// The spare written along with the file is what LoadPictureFile falls back on.
static bool WritePictureFile(const std::string& fileName, std::string_view bytes) {
    return Files::WriteWithSpare(DRAWINGS_FOLDER + fileName, bytes);
}

// The source stays where it is. Callers delete it themselves, once nothing names it any more.
static bool CopyPictureFile(const std::string& from, const std::string& to) {
    auto bytes = Files::Read(DRAWINGS_FOLDER + from);
    return bytes && WritePictureFile(to, *bytes);
}

// It may have been drawn before the first login, or for another account. The one of its own name counts
// first.
bool DrawingData::FindExistingFile() {
    static const std::string PLAYERS = "user_data/";
    if (InstanceId().empty()) return false;
    std::string found;
    for (auto& player : Files::List(DRAWINGS_FOLDER + PLAYERS)) {
        // The player entry is joined to the id without a slash, so this counts on List giving
        // folders with one at their end.
        std::string folder = PLAYERS + player + GetValidFilename(InstanceId()) + "/";
        for (auto& file : Files::List(DRAWINGS_FOLDER + folder))
            if (file == GetValidFilename(name) + ".png" || (found.empty() && file.ends_with(".png")))
                found = folder + file;
    }
    // Without a find the old name stays, so a caller cannot tell from pngFileName alone whether
    // the file is there.
    if (!found.empty()) pngFileName = found;
    return !found.empty();
}

std::string DrawingData::GetPersistentFilePath() {
    if (fromResource) return pngFileName;
    // This lookup can change pngFileName, which is why other methods call it before they use that
    // field. A catalog picture is not searched for, and the path given back may still name a file
    // that does not exist.
    bool there = pngFileName.ends_with(".png") && PictureExists(pngFileName);
    if (!there && !useCatalogData) FindExistingFile();
    return IsPicturePath(pngFileName) ? GetPersistentFilePath(pngFileName) : "";
}

// The drawing itself, or another state of it.
static bool BelongTogether(const DrawingData& a, const DrawingData& b) {
    // Empty ids do not match each other: two drawings without an item are different ones, even
    // under the same name.
    return &a == &b || (!a.InstanceId().empty() && a.InstanceId() == b.InstanceId());
}

// Pictures of drawings that were never owned lie together under one folder, so a name can meet an older one.
static std::vector<std::shared_ptr<DrawingData>> OthersWithPicture(const DrawingData& drawing,
                                                                   const std::string& fileName) {
    std::vector<std::shared_ptr<DrawingData>> others;
    if (!PlayerData::Exists()) return others;
    // All types are searched, since the path of a picture says nothing about the type of its
    // drawing. Drawings that show the catalog's picture are passed over, as their pngFileName is
    // no file of the player's.
    for (auto type : EnumValues<SketchbookDrawingType>())
        for (auto& other : PlayerData::Instance().GetSketchbookDrawings(type))
            if (!other->useCatalogData && other->pngFileName == fileName && !BelongTogether(*other, drawing))
                others.push_back(other);
    return others;
}

// To a file that is on the disk. The record has to name it before the old one goes.
bool DrawingData::ChangePictureFile(const std::string& fileName) {
    // SaveCustomDataLocal writes the drawing as it stands, so the new name must be set first. When
    // the record cannot be written, the old name returns and the new file is removed, unless
    // another drawing shows it.
    std::string before = std::exchange(pngFileName, fileName);
    if (!DrawingItemInstance(shared_from_this()).SaveCustomDataLocal()) {
        pngFileName = before;
        DeletePicture(fileName);
        return false;
    }
    // A copy leaves the picture of its original alone.
    std::string ownFolder = "/" + GetValidFilename(InstanceId()) + "/";
    // Say a copy with item B still names a picture in the folder of item A: "/B/" is not in that
    // path, so the picture stays. One in the default folder or in B's own folder is deleted, if no
    // other drawing shows it.
    if (before.find(DEFAULT_FOLDER) != before.npos || before.find(ownFolder) != before.npos)
        DeletePicture(before);
    return true;
}

bool DrawingData::SaveWithPicture() {
    GetPersistentFilePath();  // finds out where it is
    std::string fileName = GetCDNPathAndFileName();
    // Only the record is written when there is nothing to move, which includes a picture that is
    // missing from the disk.
    bool stays = useCatalogData || fromResource || fileName == pngFileName || !PictureExists(pngFileName);
    if (stays) return DrawingItemInstance(shared_from_this()).SaveCustomDataLocal();
    // After a change of name from "Cat" to "Dog", Cat.png is copied to Dog.png, then the record
    // names Dog.png, and only then Cat.png goes. A failed copy ends it before the record is
    // touched.
    return CopyPictureFile(pngFileName, fileName) && ChangePictureFile(fileName);
}

bool DrawingData::SavePNGFile(const std::string& bytes) {
    auto refuse = [&](const char* problem) {
        ChannelLogger::LogChannel("drawing", LogSeverity::Error, problem, type);
        return false;
    };
    if (bytes.empty()) return refuse("SavePNGFile tried to save a empty image for {0}");
    std::string fileName = GetCDNPathAndFileName();
    if (!IsPicturePath(fileName)) return refuse("SavePNGFile tried to save a blank filename for {0}");
    // Another drawing may still show the file about to be overwritten. One that has an item first
    // takes its picture along into that item's folder; if this fails, nothing is written here.
    for (auto& other : OthersWithPicture(*this, fileName))
        if (!other->InstanceId().empty() && !other->SaveWithPicture()) return false;
    if (!WritePictureFile(fileName, bytes)) return false;
    // The record has to follow only when the name changed. A drawing without an item has no
    // record, so setting the field is enough.
    if (fileName != pngFileName && !InstanceId().empty()) return ChangePictureFile(fileName);
    pngFileName = fileName;
    return true;
}

bool DrawingData::CopyCatalogFileToLocal() {
    // The picture must be loaded before the two fields below change, since LoadTexture chooses its
    // source by them. The sprite on screen stands in when that source gives nothing.
    auto picture = LoadTexture();
    if (!picture && sprite.Get()) picture = sprite.Get()->texture;
    useCatalogData = false;
    // With an empty name, the path SavePNGFile writes to counts as new, so the record of an owned
    // drawing is written too, and there is no old file to delete.
    pngFileName.clear();
    return !picture || SavePNGFile(picture->EncodePng());
}

void DrawingData::DeletePicture() {
    GetPersistentFilePath();  // finds out where it is
    DeletePicture(pngFileName);
}

void DrawingData::DeletePicture(const std::string& fileName) const {
    // Pictures of the catalog and of the game's resources are not the player's files, so they are
    // left alone.
    if (useCatalogData || fromResource || !PictureExists(fileName)) return;
    if (OthersWithPicture(*this, fileName).empty()) Files::Delete(DRAWINGS_FOLDER + fileName);
}

std::optional<std::string> DrawingData::GetPNGByte() {
    std::optional<std::string> png;
    // The bytes are taken without decoding them. Refusing an empty file gives the spare copy its
    // turn.
    LoadPictureFile([&](std::string_view bytes) {
        png = bytes;
        return !bytes.empty();
    });
    return png;
}

// From its spare copy when the file is not accepted.
bool DrawingData::LoadPictureFile(const std::function<bool(std::string_view)>& accept) {
    // The call also settles pngFileName, so it must come before the load that uses it. The accept
    // function can run twice, for the file and for its spare, and has to overwrite what it kept
    // the first time.
    bool hasFile = !fromResource && !GetPersistentFilePath().empty();
    return hasFile && Files::Load(DRAWINGS_FOLDER + pngFileName, accept);
}

bool DrawingData::MoveLocalFile(const std::string& oldName) {
    // The drawing must carry its new name already: the target is built from it, the source from
    // the old one. This concerns only pictures in the default folder, where the path depends on
    // the name alone.
    std::string source = GetDefaultCDNPathAndFileName(oldName), target = GetDefaultCDNPathAndFileName();
    if (pngFileName != source || !PictureExists(source)) return false;
    if (!InstanceId().empty()) return SaveWithPicture();  // its record names the old file
    if (PictureExists(target) || !CopyPictureFile(source, target)) {
        ChannelLogger::LogChannel("DrawingData", LogSeverity::Error,
                                  "MoveLocalFile: Unable To Move File {0}: {1}: Details {2}", source, target,
                                  "the target is taken or cannot be written");
        return false;
    }
    // The field changes before the deletion, so that the drawing no longer names the file that
    // goes.
    pngFileName = target;
    DeletePicture(source);
    return true;
}

// The copy of the picture in content storage.

bool DrawingData::CDNDataExist() const {
    // Only the presence of the key counts. Its value may still be empty, which DeleteCDNFile
    // checks for itself.
    return instanceReference && instanceReference->CustomData &&
           instanceReference->CustomData->contains(Constants::CustomData_Key_DrawingData_CDNFile);
}

bool DrawingData::CatalogCDNDataExist() {
    auto data = CatalogData::GetDrawingCustomData(catalogReference.get());
    if (!data || data->CDNFile.empty()) return false;
    // More than a question: a drawing for which the catalog has a file is switched to the
    // catalog's picture from here on.
    useCatalogData = true;
    return true;
}

bool DrawingData::ShouldLoadCDNSprite() {
    if (useCatalogData) return CatalogCDNDataExist();
    if (!CDNDataExist()) return false;
    // The newer side wins. With a local change at 12:00 and a stored one at 11:00, the local file
    // is uploaded and false keeps the caller on the local picture. Equal times load the stored
    // one.
    if (lastModified <= GetLastModified(instanceReference->CustomData)) return true;
    SyncLocalFileToCDN();
    return false;
}

bool DrawingData::ShouldUploadSpriteToCDN() {
    if (!CDNDataExist()) return false;
    // DateTime::Min means that no upload is on record. In that case the upload is started right
    // here, and false tells the caller that nothing is left to do.
    if (GetLastModified(instanceReference->CustomData) != DateTime::Min) return true;
    SyncLocalFileToCDN();
    return false;
}

void DrawingData::SyncLocalFileToCDN() {
    if (useCatalogData) return;
    auto self = shared_from_this();
    // The lambda holds the drawing, which keeps it alive until the upload ends. The path and date
    // are passed on only then, so they are not announced for a file still under way.
    DrawingItemInstance(self).SavePNGToCDN(self, [self](const std::string& path) {
        if (auto* loader = PlayerData::Loader())
            loader->UpdateCustomData(
                self->instanceReference, CustomDataType::Drawing,
                {{Constants::CustomData_Key_DrawingData_CDNFile, path},
                 {Constants::CustomData_Key_DrawingData_LastModified, GetCurrentLastModifiedAsString()}});
    });
}

void DrawingData::DeleteCDNFile() {
    if (useCatalogData || !CDNDataExist()) return;
    auto key =
        GetDrawingCustomData(instanceReference->CustomData, Constants::CustomData_Key_DrawingData_CDNFile);
    if (!key.empty()) PlayFabWrapper::Instance().DeleteFileFromCDN(key);
}

// The picture on screen.

// What the last page lay in, for the next one: a book shows a dozen as it opens, and fetching 4 MB from the
// system for each would take nearly as long as reading it.
static std::vector<Color32> spareMemory;

// Mixed by how much paint there is: clear pixels are black, and would darken every edge.
static Color SamplePaint(const Texture& source, Vector2 uv) {
    // Pixel centres lie at halves, hence the 0.5. For a width of 512, a uv.x of 0.5 gives 255.5,
    // so columns 255 and 256 count half each. At uv.x 0 the left column is -1, so GetPixel must
    // cope with positions just outside.
    float x = uv.x * float(source.Width()) - 0.5f, y = uv.y * float(source.Height()) - 0.5f;
    int left = int(std::floor(x)), bottom = int(std::floor(y));
    Color paint = Color::Clear;
    for (int i : {0, 1, 2, 3}) {
        int column = left + i % 2, row = bottom + i / 2;
        Color pixel = source.GetPixel(column, row);
        // The colour is a running average weighted by share, and the sum of the shares is the
        // alpha. With shares 0.5 and then 0.25, the second colour is mixed in by 0.25 / 0.75, a
        // third. Giving the pixel the alpha of the sum keeps Lerp from changing it, and the test
        // for a share above 0 avoids dividing by zero.
        float share = pixel.a * (1 - std::abs(x - float(column))) * (1 - std::abs(y - float(row)));
        paint.a += share;
        if (share > 0) paint = Lerp(paint, WithAlpha(pixel, paint.a), share / paint.a);
    }
    return paint;
}

std::shared_ptr<Texture> DrawingData::ScaleTexture(const Texture& source, int width, int height) {
    auto scaled = std::make_shared<Texture>(width, height);
    auto& pixels = scaled->EditPixels();
    // The pixels lie row by row: for a width of 256, pixel 300 is column 44 of row 1.
    for (int i = 0; i < width * height; i++)
        pixels[i] = SamplePaint(source, {float(i % width) / width, float(i / width) / height});
    scaled->Changed();
    return scaled;
}

std::shared_ptr<Texture> DrawingData::LoadTextureFromFile() {
    std::shared_ptr<Texture> texture;
    LoadPictureFile([&](std::string_view bytes) {
        // The spare memory is handed over and left empty, so two textures cannot share it. A
        // second try, with the spare copy of the file, starts without it. A null result refuses
        // the bytes.
        texture = Texture::DecodePng(bytes, std::exchange(spareMemory, {}));
        return texture != nullptr;
    });
    return texture;
}

std::shared_ptr<Texture> DrawingData::LoadTexture() {
    if (useCatalogData && pngFileName.empty()) SetFileName();
    if (!useCatalogData && !fromResource) return LoadTextureFromFile();
    // Resources are looked up without their file extension, so it is removed before the path is
    // checked.
    std::string path(Utilities::WithoutExtension(pngFileName));
    return IsPicturePath(path) ? Resources::Load<Texture>(path) : nullptr;
}

std::shared_ptr<Sprite> DrawingData::GetLocalSprite() {
    auto texture = LoadTexture();
    if (!texture) return nullptr;
    // Both sides are set to the same size, so a picture that is not square is stretched.
    auto shown = Sprite::Create(ScaleTexture(*texture, SHOWN_SIZE, SHOWN_SIZE));
    bool isOnlyHere = texture.use_count() == 1;  // and no resource
    // The pixels may be taken only when no one else holds the texture, and only after ScaleTexture
    // has read them. Taking them from a shared resource would empty it for its other users.
    if (isOnlyHere) spareMemory = std::move(texture->EditPixels());
    return shown;
}

bool DrawingData::SetSpriteFromLocal() {
    auto local = GetLocalSprite();
    // A failed load leaves the sprite that is already shown in place.
    if (local) sprite = local;
    return local != nullptr;
}

std::shared_ptr<Sprite> DrawingData::GetSprite() {
    if (!sprite.Get()) SetSpriteFromLocal();
    return sprite;
}

void DrawingData::SetSprite(Ref<Image> image, bool force) {
    if (sprite.Get()) {
        // The flag is used up by this call, even when the caller asked for a fresh read anyway.
        bool readAgain = force || forceRefreshSprite;
        forceRefreshSprite = false;
        if (readAgain) SetSpriteFromLocal();
    } else {
        // Nothing is put into the image on this path. It is filled later, through the subscription
        // made in GetDrawingSpriteFromCDN.
        if (ShouldLoadCDNSprite()) {
            GetDrawingSpriteFromCDN(image);
            return;
        }
        SetSpriteFromLocal();
    }
    if (image) image->sprite = sprite.Get();
}

void DrawingData::ShowIn(Ref<Image> image) {
    // The lambda holds a plain this, so the subscription is kept in a member of the same drawing.
    updateSubscriptions += sprite.Subscribe(
        image, [this, image](const std::shared_ptr<Sprite>& shown) { RefreshSprite(shown, image); });
}

void DrawingData::RefreshSprite(const std::shared_ptr<Sprite>& newSprite, Ref<Image> image) {
    // A null sprite falls back on the local file, so an image does not go blank when
    // LoadSpriteFromCDN clears the sprite.
    if (image) image->sprite = newSprite ? newSprite : GetLocalSprite();
}

bool DrawingData::GetDrawingSpriteFromCDN(Ref<Image> image) {
    if (!image) return false;
    // The image has to be subscribed before the load starts, or it could miss the picture. True
    // means that the image is waiting, not that a picture was found.
    ShowIn(image);
    LoadSpriteFromCDN();
    return true;
}

bool DrawingData::GetDrawingSprite(Ref<Image> image) {
    // The file is read anew and the shared sprite stays as it is, so only this image changes.
    auto local = GetLocalSprite();
    if (!local) return GetDrawingSpriteFromCDN(image);
    if (image) image->sprite = local;
    return true;
}

void DrawingData::LoadSpriteFromCDN() {
    if (useCatalogData) return SetSpriteFromCatalog();
    if (!CDNDataExist()) return;
    sprite = nullptr;
    auto key =
        GetDrawingCustomData(instanceReference->CustomData, Constants::CustomData_Key_DrawingData_CDNFile);
    // The answer comes back to this object in two steps: ReceivedCDNPath gets the address and
    // starts the download, DownloadComplete gets the picture.
    if (auto* loader = PlayerData::Loader()) loader->GetCDNFileURLFromPlayFab(key, shared_from_this());
}

void DrawingData::SetSpriteFromCatalog() {
    auto data = CatalogData::GetDrawingCustomData(catalogReference.get());
    if (!data) return;
    SetSketchbookDrawingType(data->GetSketchbookDrawingType());
    useCatalogData = true;
    auto* loader = PlayerData::Loader();
    if (!loader || fetchingURL) return;
    // Allows one request for an address at a time. It is set before the call, so that an answer
    // arriving at once can clear it again.
    fetchingURL = true;
    loader->GetCDNFileURLFromPlayFab(data->CDNFile, shared_from_this());
}

bool DrawingData::SetAndSynchSprites() {
    if (SetSpriteFromLocal()) {
        // Called for the upload it may start; its answer does not matter here.
        ShouldUploadSpriteToCDN();
        return true;
    }
    if (!CDNDataExist() || lastModified <= DateTime::Min) return false;
    LoadSpriteFromCDN();
    return true;
}

void DrawingData::ReceivedCDNPath(const DownloadEvent& event, const std::string& address) {
    // Cleared on failure too, or the catalog picture could not be asked for again.
    fetchingURL = false;
    if (event.Success() && !address.empty()) PlayFabWrapper::Instance().DownloadSpriteFromCDN(event);
}

void DrawingData::DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) {
    if (event.Success() && downloaded.picture) {
        // Saved before it is shown, which also settles the pngFileName that the log line gives.
        SyncCDNFileToLocal(downloaded.picture);
        sprite = Sprite::Create(downloaded.picture);
        ChannelLogger::LogChannel("DrawingData", LogSeverity::Message,
                                  "DrawingData: Download complete {0},{1}", name, pngFileName);
    } else if (useCatalogData) {
        ChannelLogger::LogChannel("DrawingData", LogSeverity::Warning,
                                  "DrawingData: DownloadComplete failed for catalog data {0},{1}", name,
                                  pngFileName);
    } else if (SetSpriteFromLocal()) {
        // The stored copy could not be had but the local one is good, so it is uploaded again.
        SyncLocalFileToCDN();
    }
}

void DrawingData::SyncCDNFileToLocal(const std::shared_ptr<Texture>& texture) {
    // The catalog is asked only when the item names no stored file. That question can set
    // useCatalogData, and with it the path SavePNGFile writes to.
    if (!texture || (!CDNDataExist() && !CatalogCDNDataExist())) return;
    if (!SavePNGFile(texture->EncodePng())) LogError();
}

void DrawingData::LogError() {
    ChannelLogger::LogChannel("Notify Error", LogSeverity::Error,
                              " Error Object Details: DrawingData:  {0},{1}", name, pngFileName);
}
