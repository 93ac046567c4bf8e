#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/services/Service.h"

enum class AdKind { Interstitial, Rewarded };

struct AdNotice {
    enum What { LoadFailed, ShowFailed, Closed, Reward, Segment } what;
    AdKind kind = AdKind::Interstitial;
    std::string text;  // of the error, or the name of the reward or the segment
    int number = 0;    // the error's code, or the reward's amount
};

// Shows ads. Every Show ends in exactly one of Closed and ShowFailed; a Reward may come a moment after
// Closed.
class AdNetwork : public Service<AdNetwork> {
public:
    struct Setup {
        std::string appKey, userId;
        std::map<std::string, std::string> metadata, segment;
    };
    Subject<AdNotice> notices;

    virtual void Start(Setup setup) = 0;
    virtual void SetPaused(bool paused) = 0;
    virtual void LoadInterstitial() = 0;  // each one has to be loaded; rewarded ones come by themselves
    virtual bool IsReady(AdKind kind) const = 0;
    virtual bool IsCapped(const std::string& placement) const = 0;
    virtual void Show(AdKind kind, const std::string& placement) = 0;  // empty: the usual placement
    virtual bool IsShowing() const = 0;

    static std::unique_ptr<AdNetwork> MakeLocal();
};

// An ad is a short card of the game's own, the dialog "Interface/AdCard".
class LocalAdNetwork : public AdNetwork {
public:
    bool hasAds = true;
    bool showFails = false;
    float cardSeconds = 6;
    float rewardDelay = 0;  // real seconds after the card has gone; negative: no reward
    std::set<std::string> capped;

    Setup setup;
    bool paused = false;

    void Start(Setup setup) override;
    void SetPaused(bool isPaused) override { paused = isPaused; }
    void LoadInterstitial() override;
    bool IsReady(AdKind kind) const override;
    bool IsCapped(const std::string& placement) const override { return capped.contains(placement); }
    void Show(AdKind kind, const std::string& placement) override;
    bool IsShowing() const override { return showing; }

private:
    void Tell(AdNotice notice);
    void CardHasGone(AdKind kind);

    bool interstitialLoaded = false, showing = false;
    Subscriptions waits;
};
