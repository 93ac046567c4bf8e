#pragma once

#include "game/appflow/start/IntroScreenController.h"

class AssetBundleManager;

// The title of a game whose content comes in bundles: nothing but the bar, which their manager moves.
class AssetBundleIntroScreenController : public IntroScreenController {
public:
    Ref<AssetBundleManager> assetBundleManager;

    void Show() override;

protected:
    void Init() override;
    void Reset() override;
};
