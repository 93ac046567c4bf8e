#pragma once

// The clock as of the current frame. Game time follows the scale and stands still at 0; real time does not.
namespace Time {
float Now();    // seconds of game time since the start
float Delta();  // of game time since the frame before; inside a physics step, the step
float RealNow();
float RealDelta();
int Frame();  // number of the frame, from 1

float Scale();
void SetScale(float scale);
void Halt(bool halted);  // the scale is 0 until this ends, and then what it was last set to

float PhysicsStep();  // seconds of game time; 0.02 until the game sets another
void SetPhysicsStep(float seconds);
void HastenPhysicsStep();  // the next one comes as soon as any game time passes
bool InPhysicsStep();      // its hooks, contacts, streams and routines are running
int PhysicsStepNumber();   // of the running or else the last step, from 1
float StepShare();         // how far the frame lies between the last step and the next: 0 to 1

}  // namespace Time
