#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/core/Enumeration.h"
#include "engine/services/Service.h"

ENUM(ScreenOrientation, Portrait, LandscapeLeft, AutoRotation)
ENUM(PermissionState, Granted, ShouldAsk, Denied)  // a denied one is never asked for again

// The device in the player's hands: how its screen turns and folds, and what the game may use of it.
class Hardware : public Service<Hardware> {
public:
    bool inFront = true;  // of other programs
    bool runsInBackground = true;
    bool TimeStandsStill() const { return !inFront && !runsInBackground; }

    // What the system tells of the screen, each as a JSON text.
    Subject<std::string> configurationChanged, foldChanged, multiWindowModeChanged;

    virtual int MemorySize() const = 0;  // in megabytes
    virtual float Dpi() const = 0;       // 0: unknown
    virtual bool IsFoldable() const = 0;
    virtual std::optional<std::string> FoldState() const = 0;  // none while it is folded
    virtual std::optional<std::string> MultiWindowJson()
        const = 0;  // none where the system knows no such mode
    virtual void SetOrientation(ScreenOrientation orientation) = 0;
    virtual void KeepScreenOn() = 0;

    virtual PermissionState Permission(const std::string& name) const = 0;
    virtual void RequestPermission(const std::string& name) = 0;
    virtual void OpenAppSettings() = 0;

    static std::unique_ptr<Hardware> MakeLocal();
};

// A desktop computer: nothing turns or folds and everything is allowed, unless a test says otherwise.
class LocalHardware : public Hardware {
public:
    float dpi = 0;
    bool foldable = false;
    std::optional<std::string> foldState, multiWindowJson;
    ScreenOrientation orientation = ScreenOrientation::AutoRotation;
    std::map<std::string, PermissionState> withheld;
    PermissionState answer = PermissionState::Granted;  // of the player, to a request
    int settingsOpened = 0;

    int MemorySize() const override;
    float Dpi() const override { return dpi; }
    bool IsFoldable() const override { return foldable; }
    std::optional<std::string> FoldState() const override { return foldState; }
    std::optional<std::string> MultiWindowJson() const override { return multiWindowJson; }
    void SetOrientation(ScreenOrientation wanted) override { orientation = wanted; }
    void KeepScreenOn() override;

    PermissionState Permission(const std::string& name) const override;
    void RequestPermission(const std::string& name) override;
    void OpenAppSettings() override { settingsOpened++; }
};
