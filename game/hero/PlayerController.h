#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/hero/HeroTypes.h"
#include "game/hero/MovementControls.h"

class Interactable;
class Player;
struct RaycastHit;
enum class InteractionType : int;

// Turns presses, taps, swipes and keys into the hero's walks and deeds.
class PlayerController : public Component {
public:
    using MovementStyle = MovementControls::MovementStyle;

    float keyMoveSpeed = 100;
    Property<bool> walking;  // the hero sets it back when it stops
    Property<bool> initialized;
    Property<bool> resetInput;  // the press that is being held means nothing
    bool initTap = false;       // this press has had its sound
    Ref<MovementControls> movementControls;

    static MovementStyle GetControlSchemeByPlatform() { return MovementStyle::Classic; }
    MovementStyle Style() const;  // None without controls

    void Init();  // again in every scene
    bool CheckForPlayerInput() const;
    void SetupMovementControls(MovementStyle style);
    void SetupMovementControlsFromSettings(MovementStyle selection);
    void SetupClassicControl();
    void SetupModernControl();
    void SetupNoControl() { ClearSubscriptions(); }
    void ClearSubscriptions() { movementActionSubscriptions.Dispose(); }

    void CheckTouchTarget(Vector3 screenPoint);
    void KeyboardMovementUpdate();
    void Move(Vector2 input);
    void WeaponSlash();
    void WeaponStab();
    void ToolDefault(std::string name);

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnApplicationFocus(bool focused) override { hasFocus = focused; }

private:
    // The view scrolls as the hero walks: whoever taps the same spot again means the same thing.
    struct Tapped {
        Ref<Interactable> thing;
        uint64_t collider = 0;  // of the thing; 0: the ground
        Vector2 spot;
        float pressed = -1, reached = -1;  // when the finger and the hero last came there
        bool again = false;                // by the press that is going on
    };

    // What a tap asked for that he cannot do at once: he is in the air, in ice or in the midst of a blow, or
    // something bars the way.
    struct Wish {
        Ref<Interactable> thing;
        uint64_t collider = 0;  // of the thing; 0: the ground
        Ray ray;
        float since = 0;
        std::optional<Vector3> barredPlace;
        bool isExplained = false;  // why he stops short of it
    };

    bool PointerIsFree();
    bool IsMeant(Interactable& thing, const Ray& ray) const;
    bool IsTappedAgain(Vector2 spot, bool pointsAtThing);
    bool IsForWhatHeDoes(Vector2 spot) const;
    bool IsAtTapped() const;
    void NoteTap(Vector2 spot, Ref<Interactable> thing, uint64_t collider);
    void DealWith(Ref<Interactable> thing, uint64_t collider);
    Wish WishAt(Vector2 spot) const;
    void Follow(const Wish& asked, Vector2 spot);
    void WalkAlong(Wish asked, const RaycastHit& ground);
    void ExplainStop(Wish& barred);
    void WalkTo(Vector3 point, Ref<Interactable> thing, bool touchMovement);
    void Swing(const std::string& name, InteractionType type);

    Ref<Player> player;
    Vector3 forward, right;  // up and right on the screen, on the ground
    Tapped tapped;
    std::optional<Wish> wish;
    std::vector<Rect> buttonsBefore;  // that went when he lost control; a tap there does not mean the world
    int blockedUntilFrame = 0;
    bool hasFocus = true, keysHeld = false;
    Subscriptions sceneSubscriptions, movementActionSubscriptions;
};
