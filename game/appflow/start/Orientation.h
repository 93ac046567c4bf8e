#pragma once

#include <string>

#include "engine/core/Component.h"

class OrientationManager;

// Turns the screen as the system reports changes: fixed beside other windows, free otherwise. Outlives
// scenes.
class ConfigurationManager : public Component {
public:
    // What the system says, under its own names.
    struct OrientationInfo {
        std::string rotation, orientation;
        int screenWidth = 0, screenHeight = 0;
        int visibleFrameLeft = 0, visibleFrameRight = 0, visibleFrameTop = 0, visibleFrameBottom = 0;
        std::string isMultiWindow;  // "1" or "0"
    };
    struct FoldInfo {
        std::string orientation, state;
        int isSeparating = 0;
        int boundsLeft = 0, boundsTop = 0, boundsRight = 0, boundsBottom = 0;
    };
    struct MultiWindowInfo {
        std::string isMultiWindow = "0", rotation = "ROTATION_UNKNOWN", orientation = "ORIENTATION_UNDEFINED";
        int screenWidth = 0, screenHeight = 0;
    };

    static inline Ref<ConfigurationManager> Instance;

    Ref<OrientationManager> orientationManager;
    Subject<OrientationInfo> ActionOnOrientationChange;  // both a frame after the system's message
    Subject<FoldInfo> ActionOnFoldChange;

    static MultiWindowInfo GetMultiWindowInfo();

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    void onConfigurationChanged(const std::string& json);
    void onFoldChanged(const std::string& json);
    static void onMultiWindowModeChanged(const std::string& json);
};

// Begins with a wide screen on a phone, and with one that turns freely on a tablet.
class OrientationManager : public Component {
public:
    static bool IsTablet();
    static void SetOrientationByScreenSize();
    static void SetHorizontal();
    static void SetVertical();
    static void AutoRotation();
    static void RunDelayedOrientationChange(const ConfigurationManager::OrientationInfo& info);

    void OnStart() override { SetOrientationByScreenSize(); }
};
