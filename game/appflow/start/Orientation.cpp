/*
 * Chooses the screen's orientation from the device's size, its fold state and the mode in which it
 * shares the screen with other windows. ConfigurationManager takes the system's messages as JSON,
 * reads them into records, applies the rotation at once and publishes the configuration and fold
 * records a frame later. The configuration record goes on to OrientationManager, which can then
 * correct the choice on a foldable device. Each change ends in a call of Hardware's
 * SetOrientation, so the last caller wins and the order of the calls matters.
 */
#include "game/appflow/start/Orientation.h"

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/services/Hardware.h"

REFLECT(ConfigurationManager) { FIELD(orientationManager); }

// The field names follow the system's own, so renaming one also changes what is looked for in its
// message.
REFLECT(ConfigurationManager::OrientationInfo) {
    FIELD(rotation);
    FIELD(orientation);
    FIELD(screenWidth);
    FIELD(screenHeight);
    FIELD(visibleFrameLeft);
    FIELD(visibleFrameRight);
    FIELD(visibleFrameTop);
    FIELD(visibleFrameBottom);
    FIELD(isMultiWindow);
}

REFLECT(ConfigurationManager::FoldInfo) {
    FIELD(orientation);
    FIELD(state);
    FIELD(isSeparating);
    FIELD(boundsLeft);
    FIELD(boundsTop);
    FIELD(boundsRight);
    FIELD(boundsBottom);
}

REFLECT(ConfigurationManager::MultiWindowInfo) {
    FIELD(isMultiWindow);
    FIELD(rotation);
    FIELD(orientation);
    FIELD(screenWidth);
    FIELD(screenHeight);
}

REFLECT(OrientationManager) {
    OPERATION(SetHorizontal);
    OPERATION(SetVertical);
    OPERATION(AutoRotation);
}

// Beside other windows the screen is fixed to match the reported rotation: ROTATION_0 and
// ROTATION_180 give portrait, ROTATION_90 and ROTATION_270 give landscape. A rotation with another
// name falls through to free turning, as does a window that has the screen to itself.
static void FollowRotation(const std::string& isMultiWindow, const std::string& rotation) {
    if (isMultiWindow == "1") {
        if (rotation == "ROTATION_0" || rotation == "ROTATION_180") return OrientationManager::SetVertical();
        if (rotation == "ROTATION_90" || rotation == "ROTATION_270")
            return OrientationManager::SetHorizontal();
    }
    OrientationManager::AutoRotation();
}

void ConfigurationManager::OnCreate() {
    // This object outlives its scene, so coming back to that scene creates a second one. The
    // second removes itself before it subscribes; otherwise each message would be handled twice.
    if (Instance) return object.Destroy();
    Instance = this;
    object.KeepAcrossScenes();
    auto& device = Hardware::Get();
    device.configurationChanged.Subscribe(this, [this](auto& json) { onConfigurationChanged(json); });
    device.foldChanged.Subscribe(this, [this](auto& json) { onFoldChanged(json); });
    device.multiWindowModeChanged.Subscribe(this, &onMultiWindowModeChanged);
    ActionOnOrientationChange.Subscribe(this, [this](auto& info) {
        // Tested at each message, because this component is kept across scenes while the manager
        // it refers to need not be.
        if (orientationManager) orientationManager->RunDelayedOrientationChange(info);
    });
}

void ConfigurationManager::OnStart() {
    if (Hardware::Get().IsFoldable()) return;
    MultiWindowInfo info = GetMultiWindowInfo();
    // Nothing is done for a window that fills the screen. FollowRotation would then free the
    // rotation and could undo the landscape that OrientationManager chooses for a phone at its own
    // start.
    if (info.isMultiWindow == "1") FollowRotation(info.isMultiWindow, info.rotation);
}

void ConfigurationManager::OnDestroy() { LOG_INFO("Destroy Configuration Manager"); }

ConfigurationManager::MultiWindowInfo ConfigurationManager::GetMultiWindowInfo() {
    Vector2 screen = Graphics::ScreenSize();
    // The defaults stand in for whatever the system does not tell: not multi-window, rotation
    // unknown, and the size of the screen as the game sees it.
    MultiWindowInfo info{.screenWidth = int(screen.x), .screenHeight = int(screen.y)};
    auto json = Hardware::Get().MultiWindowJson();
    // No value means that there is nothing to read, which is not logged as an error; an empty text
    // is.
    if (!json) return info;
    if (json->empty())
        LOG_ERROR("[ConfigurationManager] getMultiWindowInfoJson() returned null/empty");
    else if (!ReadRecord(*json, info))
        LOG_WARNING("[ConfigurationManager] GetMultiWindowInfo failed: {0}", *json);
    else
        LOG_INFO("[ConfigurationManager] Multi-window info: {0}", WriteRecord(info));
    return info;
}

void ConfigurationManager::onConfigurationChanged(const std::string& json) {
    OrientationInfo info;
    if (!ReadRecord(json, info)) return;
    LOG_INFO("[ConfigurationManager] Configuration changed: {0}", WriteRecord(info));
    // The record is captured by value, since this function has returned by the time the next frame
    // comes.
    StartRoutine(AfterWait(NextFrame(), [this, info] { ActionOnOrientationChange.Publish(info); }));
    // Runs before the publishing above, which waits a frame. On a foldable that is not in
    // multi-window mode, the rotation is thus freed first, and RunDelayedOrientationChange may
    // then fix it to landscape.
    FollowRotation(info.isMultiWindow, info.rotation);
}

void ConfigurationManager::onFoldChanged(const std::string& json) {
    FoldInfo info;
    if (!ReadRecord(json, info)) return;
    LOG_INFO("[ConfigurationManager] Fold changed: {0}", WriteRecord(info));
    StartRoutine(AfterWait(NextFrame(), [this, info] { ActionOnFoldChange.Publish(info); }));
}

void ConfigurationManager::onMultiWindowModeChanged(const std::string& json) {
    MultiWindowInfo info;
    // Foldables are left to the configuration messages. The test comes first, so their JSON is not
    // even read here.
    if (Hardware::Get().IsFoldable() || !ReadRecord(json, info)) return;
    LOG_INFO("[ConfigMgr] Multi-window: {0}, orient: {1}", info.isMultiWindow == "1", info.rotation);
    FollowRotation(info.isMultiWindow, info.rotation);
}

void OrientationManager::SetHorizontal() { Hardware::Get().SetOrientation(ScreenOrientation::LandscapeLeft); }
void OrientationManager::SetVertical() { Hardware::Get().SetOrientation(ScreenOrientation::Portrait); }
void OrientationManager::AutoRotation() { Hardware::Get().SetOrientation(ScreenOrientation::AutoRotation); }

bool OrientationManager::IsTablet() {
    Vector2 screen = Graphics::ScreenSize();
    float dpi = Hardware::Get().Dpi();
    // Without a density no size in inches can be worked out, and the division below would be by
    // zero. The shorter side decides instead: 800 pixels or more count as a tablet.
    if (dpi == 0) {
        LOG_INFO("[OrientationManager] DPI unknown, using resolution heuristic.");
        return std::min(screen.x, screen.y) > 799;
    }
    // The diagonal in pixels over the density. A screen of 2560 by 1600 at 320 dpi has about 3019
    // pixels, or 9.4 inches, and is a tablet; one of 2400 by 1080 at 400 dpi has about 6.6 inches
    // and is not.
    float inches = std::hypot(screen.x, screen.y) / dpi;
    LOG_INFO("[OrientationManager] Screen DPI: {0}, Diagonal: {1:F2} inches", dpi, inches);
    return inches >= 7.3f;
}

void OrientationManager::SetOrientationByScreenSize() {
    bool tablet = IsTablet();
    LOG_INFO("[OrientationManager] IsTablet: {0}", tablet);
    tablet ? AutoRotation() : SetHorizontal();
}

void OrientationManager::RunDelayedOrientationChange(const ConfigurationManager::OrientationInfo& info) {
    // Other devices keep what they were given at the start, and in multi-window mode
    // FollowRotation has already decided.
    if (!Hardware::Get().IsFoldable() || info.isMultiWindow == "1") return;
    Hardware::Get().FoldState() ? AutoRotation() : SetHorizontal();
}
