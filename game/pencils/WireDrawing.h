#pragma once

#include "game/pencils/Crossings.h"
#include "game/pencils/SwipeCounter.h"
#include "game/pencils/WorldDrawing.h"

class DrawnMesh;
class Terminal;

ENUM(WireState, Started, NoInputs, NoPower, Crossed, Stable)

// Carries power between terminals of one colour; where two wires cross, they join. One that finds no power
// fades, and takes along those that it crossed. From an explosive thing to nowhere it is a fuse.
class WireDrawing : public WorldDrawing {
public:
    WireState wireState = WireState::Started;
    std::vector<Ref<WireDrawing>> connectedWires;   // that it crosses, or that crossed it
    std::vector<Ref<Terminal>> connectedTerminals;  // each once
    bool isFuse = false;
    std::string drawnFileName;  // of its saved copy

    WireDrawing() { Become(DrawingType::Wire); }
    void SetDirection(Inputs::GestureType swipe) { directionCounts.Count(swipe); }
    Vector3 GetDirection() const { return directionCounts.Direction(); }
    void Complete() override;
    void CarryPower();  // to its terminals, until one of them loses it
    virtual void LightFuse();
    void DestroyDrawingObject() override;
    void OnDestroy() override;

    std::string CreateSaveDrawnMesh() const;  // the file's name; empty when nothing was saved
    void SetupDrawnWire(const DrawnMesh& stored, Ref<SceneObject> parent);

protected:
    void ConnectToInput() override;
    void StepFrame() override;
    void SplitLinesByDistance(float distance) override;
    Vector3 GetProjectedPosition(Vector3 screenPoint) override;
    void CreateEffectBounds() override;
    void PlayAudioEffect() override { StopDrawingSound(); }
    virtual void WireCompleteAudio();
    virtual void CreateFuseInteractable();

private:
    static void CompleteFromThePower();
    void LayOnGround();
    void CheckOtherWires();
    void FindConnections();
    void ReconnectTo(const std::string& thingName, const std::vector<Vector3>& way);
    bool TouchesPower() const;
    void TestWireables();
    void AskForPower();
    void ShortCircuit();
    void BecomeFuse();
    void BecomeStable(Color color);
    void PowerTerminals();
    void SetParticleColors();
    void Disconnect();
    void CreateFuseEnd(Vector3 point);
    void TellExplosive(const char* event) const;
    Routine Burn();

    Crossings transformedLines;  // in the world
    std::vector<Vector3> selfCrossedPoints, crossedPoints;
    SwipeCounter directionCounts;
    Subscriptions streams;   // on its terminals' power
    Ref<SceneObject> spark;  // of a burning fuse
    bool failed = false, removed = false, onDestroyed = false;
};
