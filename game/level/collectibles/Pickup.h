#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/playerdata/CurrencyType.h"

class Body;
class Template;

// A small, loose reward with a body and a collider. It falls until it meets the ground, and is taken when the
// hero touches it or stands where it lands.
class Pickup : public Component {
public:
    std::shared_ptr<Template> pickupEffect;  // where it is taken
    bool destroyOnPickup = true;

    static bool IsLanding(const Body& body, const Collider& touched);

    void OnPickup();  // takes it, wherever the hero is
    void PayOut();    // it is the player's from now on, though nobody may come for it
    bool HasLanded() const { return landed; }

    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;

protected:
    struct Worth {
        CurrencyType currency = CurrencyType::None;
        int amount = 0;
    };

    virtual void Credit() = 0;
    virtual Worth GetWorth() const { return {}; }  // none: it only helps whoever takes it
    void FlyToCounter(CurrencyType currency) const;

private:
    void Land();

    Ref<Collider> collider;
    Ref<Body> body;
    bool landed = false, paidOut = false;
};

class InkPickup : public Pickup {
public:
    int inkAmt = 0;

private:
    void Credit() override;
    Worth GetWorth() const override { return {CurrencyType::IK, inkAmt}; }
};

class GemPickup : public Pickup {
public:
    int gemAmt = 0;

private:
    void Credit() override;
    Worth GetWorth() const override { return {CurrencyType::GM, gemAmt}; }
};

class HealthPickup : public Pickup {
public:
    int healAmt = 0;
    bool fullHeal = false;

private:
    void Credit() override;
};

class PagePickup : public Pickup {
    void Credit() override;
    Worth GetWorth() const override { return {CurrencyType::PG, 1}; }
};
