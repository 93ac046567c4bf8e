/*
 * Times 60 steps of 1,000 falling boxes, through the engine in Fall and by direct Bullet calls in
 * FallBare, each with or without 300 triggers. Both take the places from the same two functions,
 * build a new world with the timer paused, make one untimed step, and then measure. Each iteration
 * needs its own world, because boxes that have come to rest would be cheaper to step.
 */
#include <btBulletDynamicsCommon.h>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"

static const Ratio FALLING("A step of 1,000 falling boxes", "Boxes", "BoxesBare", 1.2);
static const Ratio LISTENING("A step of 1,000 boxes among 300 listening triggers", "Triggers", "TriggersBare",
                             1.5);

static constexpr float STEP_SECONDS = 0.02f;
static constexpr int BOXES = 1000, TRIGGERS = 300, STEPS = 60;
static constexpr float STEP = 0.02f;

// Layers of 20 x 20 boxes, so that 1,000 fill two layers and half of a third. Box 421 is at (1.6,
// 2.5, 1.6). With sides of 1 the boxes start apart, the lowest half a unit above the ground.
static Vector3 BoxPlace(int i) {
    return {float(i % 20) * 1.6f, 1 + float(i / 400) * 1.5f, float(i / 20 % 20) * 1.6f};
}
// 15 rows of 20 that stand on the ground, where the boxes land. The spacing differs from that of
// the boxes, so that they overlap in varying ways.
static Vector3 TriggerPlace(int i) { return {float(i % 20) * 1.7f, 0.5f, float(i / 20) * 2.1f}; }

struct Listener : Component {
    // Shared by all listeners and never set back; it only gives the calls something to do.
    static inline int contacts = 0;
    void OnTriggerEnter(Collider&) override { contacts++; }
    void OnTriggerStay(Collider&) override { contacts++; }
};

static void Fall(benchmark::State& state, bool triggers) {
    for (auto _ : state) {
        // The timer already runs when an iteration begins, so it has to stop before the scene is
        // built.
        state.PauseTiming();
        {
            // The inner block ends while the timer is paused, which keeps the destruction of the
            // loop out of the time.
            Loop loop;
            auto ground = SceneObject::Create()->AddComponent<BoxCollider>();
            ground->SetSize({200, 1, 200});
            ground->transform.SetPosition({0, -0.5f, 0});
            for (int i = 0; i < BOXES; i++) {
                auto box = SceneObject::Create();
                box->transform.SetPosition(BoxPlace(i));
                box->AddComponent<BoxCollider>();
                box->AddComponent<Body>();
            }
            for (int i = 0; triggers && i < TRIGGERS; i++) {
                auto trigger = SceneObject::Create();
                trigger->transform.SetPosition(TriggerPlace(i));
                trigger->AddComponent<BoxCollider>()->SetTrigger(true);
                trigger->AddComponent<Listener>();
            }
            // The first step, in which the new world is met for the first time, is left out on
            // both sides.
            loop.Step(STEP);
            state.ResumeTiming();
            for (int i = 0; i < STEPS; i++) loop.Step(STEP);
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}

static void FallBare(benchmark::State& state, bool triggers) {
    btVector3 half(0.5f, 0.5f, 0.5f);
    auto at = [](Vector3 p) { return btTransform(btQuaternion::getIdentity(), {p.x, p.y, p.z}); };
    for (auto _ : state) {
        state.PauseTiming();
        {
            // The world keeps pointers to the four objects above it. Being declared after them, it
            // is destroyed before them.
            btDefaultCollisionConfiguration settings;
            btCollisionDispatcher dispatcher(&settings);
            btDbvtBroadphase broadphase;
            btSequentialImpulseConstraintSolver solver;
            btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &settings);
            world.setGravity({0, -9.81f, 0});
            // Bullet takes half sizes, so this is the same ground of 200 x 1 x 200 and the same
            // box with sides of 1.
            btBoxShape ground({100, 0.5f, 100}), box(half);
            btVector3 inertia;
            // Without the inertia for its mass of 1, a body would fall but not turn.
            box.calculateLocalInertia(1, inertia);
            std::vector<std::unique_ptr<btCollisionObject>> objects;
            objects.push_back(std::make_unique<btCollisionObject>());
            objects.back()->setCollisionShape(&ground);
            objects.back()->setWorldTransform(at({0, -0.5f, 0}));
            world.addCollisionObject(objects.back().get());
            for (int i = 0; i < BOXES; i++) {
                // There is no motion state, so the body takes its place from
                // m_startWorldTransform.
                btRigidBody::btRigidBodyConstructionInfo info(1, nullptr, &box, inertia);
                info.m_startWorldTransform = at(BoxPlace(i));
                auto body = std::make_unique<btRigidBody>(info);
                body->setSleepingThresholds(0.05f, 0.05f);
                world.addRigidBody(body.get());
                objects.push_back(std::move(body));
            }
            for (int i = 0; triggers && i < TRIGGERS; i++) {
                objects.push_back(std::make_unique<btCollisionObject>());
                auto& trigger = *objects.back();
                trigger.setCollisionShape(&box);
                trigger.setWorldTransform(at(TriggerPlace(i)));
                // The flag lets Bullet find contacts with the trigger without pushing anything
                // away. It is added to the flags already there, which mark the object as static.
                trigger.setCollisionFlags(trigger.getCollisionFlags() |
                                          btCollisionObject::CF_NO_CONTACT_RESPONSE);
                world.addCollisionObject(&trigger);
            }
            world.stepSimulation(STEP, 0);
            state.ResumeTiming();
            int contacts = 0;
            for (int i = 0; i < STEPS; i++) {
                // With 0 substeps, Bullet advances by exactly the given time in one step, without
                // collecting or interpolating time.
                world.stepSimulation(STEP, 0);
                // Stands in for the calls to the listeners. A manifold can exist for two shapes
                // that are merely close, so only those with contact points count, and of these
                // only the ones with a trigger on either side.
                for (int m = 0; triggers && m < dispatcher.getNumManifolds(); m++) {
                    auto* manifold = dispatcher.getManifoldByIndexInternal(m);
                    contacts +=
                        manifold->getNumContacts() > 0 && (!manifold->getBody0()->hasContactResponse() ||
                                                           !manifold->getBody1()->hasContactResponse());
                }
            }
            benchmark::DoNotOptimize(contacts);
            state.PauseTiming();
            // The world holds plain pointers, and the objects are destroyed before it, so each has
            // to be taken out first.
            for (auto& object : objects) world.removeCollisionObject(object.get());
        }
        state.ResumeTiming();
    }
}

static void Boxes(benchmark::State& state) { Fall(state, false); }
static void BoxesBare(benchmark::State& state) { FallBare(state, false); }
static void Triggers(benchmark::State& state) { Fall(state, true); }
static void TriggersBare(benchmark::State& state) { FallBare(state, true); }
// One iteration is one whole fall of 60 steps. The number of repetitions set here holds over the
// one from the command line, and the quickest of the 20 is compared.
BENCHMARK(Boxes)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(20);
BENCHMARK(BoxesBare)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(20);
BENCHMARK(Triggers)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(20);
BENCHMARK(TriggersBare)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(20);
