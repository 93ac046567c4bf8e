/*
 * Checks how a skeleton poses its bones and slots from JSON data, and how an animator steps
 * between states. The fixture writes a small figure whose Arm is already in the scene while Hand
 * and Glove come from the data, and collects events and endings in heard. The tests run the clock
 * for a set time and compare positions, colours and that list with values worked out from the
 * keys. Several replace the data with their own by calling SetData again.
 */
#include "engine/animation/Skeleton.h"

#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

struct SkeletonTest : World {
    ContentFolder content;
    Ref<SceneObject> figure = SceneObject::Create("figure"), arm = SceneObject::Create("Arm", figure);
    Ref<Skeleton> skeleton;
    std::vector<std::string> heard;

    SkeletonTest() {
        // The pose at rest. Moves in the animations are added to it, so 1 is the base of the y
        // values below.
        arm->transform.SetLocalPosition({1, 1, 0});
        content.Write("Figure.json", R"({
            "bones": [ { "name": "Hand", "parent": "Arm", "position": [1, 0, 0] } ],
            "slots": [ { "name": "Glove", "bone": "Hand" } ],
            "animations": {
                "Wave": { "bones": { "Arm": [ {}, { "time": 1, "move": [0, 4, 0] } ] },
                          "slots": { "Glove": [ {}, { "time": 1, "color": "#000000" } ] },
                          "events": [ { "time": 0.5, "name": "Half" } ] },
                "Hit": { "duration": 0.2, "bones": { "Arm": [ { "move": [9, 0, 0] } ] } }
            } })");
        skeleton = figure->AddComponent<Skeleton>();
        skeleton->SetData(Resources::Load<SkeletonData>("Figure"));
        skeleton->Events().Subscribe(skeleton, [this](auto& event) { heard.push_back(event.event); });
        skeleton->Completed().Subscribe(skeleton,
                                        [this](auto& track) { heard.push_back(track.animation + " ends"); });
    }
};

TEST_F(SkeletonTest, AnimationsMoveBonesAndTellWhatHappens) {
    // A name that the data lacks is refused.
    EXPECT_FALSE(skeleton->Play(0, "Dance"));
    EXPECT_TRUE(skeleton->Play(0, "Wave", true));
    Run(0.4f);
    // After 0.4 of the one second the move is 0.4 * 4 = 1.6, on top of the 1 at rest. The glove
    // has gone the same way from white to black, which leaves 0.6.
    EXPECT_NEAR(arm->transform.LocalPosition().y, 2.6f, 0.01f);
    // Hand hangs 1 to the right of Arm, whose own x is 1.
    EXPECT_NEAR(skeleton->FindBone("Hand")->transform.Position().x, 2, 0.01f);
    EXPECT_NEAR(skeleton->FindBone("Glove")->GetComponent<SpriteRenderer>()->color.r, 0.6f, 0.01f);
    // The event at 0.5 is still ahead.
    EXPECT_TRUE(heard.empty());
    Run(0.7f);
    // 1.1 seconds in all: the loop has begun again and is at 0.1, so y is 1 + 0.4.
    EXPECT_NEAR(arm->transform.LocalPosition().y, 1.4f, 0.01f);
    EXPECT_EQ(heard, (std::vector<std::string>{"Half", "Wave ends"}));
}

TEST_F(SkeletonTest, AHigherTrackWinsUntilItIsCleared) {
    skeleton->Play(0, "Wave");
    skeleton->Play(2, "Hit");
    EXPECT_EQ(skeleton->CurrentAnimation(), "Wave");
    Run(0.1f);
    // Hit moves x by 9 from its place at 1. It sits on the higher track and overrides Wave.
    EXPECT_EQ(arm->transform.LocalPosition().x, 10);
    EXPECT_FALSE(skeleton->FindTrack(2)->complete);
    Run(0.4f);
    // Hit lasts 0.2 and is over by now, yet its last pose holds until the track is cleared.
    EXPECT_EQ(arm->transform.LocalPosition().x, 10);
    EXPECT_TRUE(skeleton->FindTrack(2)->complete);
    skeleton->Clear(2);
    // Wave has gone on beneath for 0.5 seconds, so y is 1 + 2 as soon as Hit is gone.
    EXPECT_NEAR(arm->transform.LocalPosition().y, 3, 0.01f);
    skeleton->timeScale = 2;
    Run(1);
    // At double speed this second counts as two, which takes Wave past its end. Without a loop it
    // stays at its last key, 1 + 4.
    EXPECT_NEAR(arm->transform.LocalPosition().y, 5, 0.01f);
    EXPECT_EQ(heard, (std::vector<std::string>{"Hit ends", "Half", "Wave ends"}));
    skeleton->ClearAll();
    EXPECT_EQ(arm->transform.LocalPosition(), (Vector3{1, 1, 0}));
}

TEST_F(SkeletonTest, ASlotShowsThePictureOfItsKeyInTheSkinThatIsWorn) {
    for (std::string name : {"Open", "Shut", "DarkOpen", "Body"})
        content.Write(name + ".png", Texture(1, 1).EncodePng());
    content.Write("Owl.json", R"({
        "slots": [ { "name": "Eye", "sprite": "Open" }, { "name": "Back", "sprite": "Body", "color": "#ffff00" } ],
        "pictures": { "Blink": "Shut" },
        "skins": { "Dark": { "Eye": "DarkOpen" } },
        "animations": { "Wink": { "pictures": { "Eye": [
            { "time": 0.2, "picture": "Blink" }, { "time": 0.4 }, { "time": 0.6, "picture": "Eye" } ] } } } })");
    skeleton->SetData(Resources::Load<SkeletonData>("Owl"));
    auto eye = skeleton->FindBone("Eye")->GetComponent<SpriteRenderer>();
    auto back = skeleton->FindBone("Back")->GetComponent<SpriteRenderer>();
    EXPECT_EQ(eye->sprite->path, "Open");
    EXPECT_TRUE(skeleton->SetSkin("Dark"));
    // An unknown skin is refused and Dark stays on, as the first picture of the animation shows
    // below.
    EXPECT_FALSE(skeleton->SetSkin("Golden"));
    // Dark says nothing about this slot, so it keeps its own sprite.
    EXPECT_EQ(back->sprite->path, "Body");

    skeleton->Play(0, "Wink");
    Run(0.1f);
    // Looks at 0.1, 0.3, 0.5 and 0.7 seconds, between the keys: the skin's sprite before the first
    // key, Shut by way of the name Blink, nothing for the key without a picture, and the skin's
    // sprite again for Eye.
    for (std::string shown : {"DarkOpen", "Shut", "nothing", "DarkOpen"}) {
        EXPECT_EQ(eye->sprite ? eye->sprite->path : "nothing", shown);
        Run(0.2f);
    }

    auto glow = std::make_shared<Material>();
    skeleton->SetMaterial(glow);
    skeleton->SetColor({0, 1, 1});
    // The colour is multiplied with the slot's own: yellow (1, 1, 0) times (0, 1, 1) leaves (0, 1,
    // 0).
    EXPECT_EQ(back->color, (Color{0, 1, 0}));
    EXPECT_EQ(eye->material, glow);
}

TEST_F(SkeletonTest, AMirroredFigureMovesTheOtherWayRound) {
    content.Write("Swing.json",
                  R"({ "animations": { "Swing": { "bones": { "Arm": [ { "turn": [0, 0, 30] } ] } } } })");
    skeleton->SetData(Resources::Load<SkeletonData>("Swing"));
    skeleton->Play(0, "Swing");
    Step();
    // Hand stays in the figure from the first data, so it can show where the turn of 30 degrees
    // carries it.
    Vector3 hand = skeleton->FindBone("Hand")->transform.Position();
    for (bool mirrored : {true, false}) {
        skeleton->SetMirrored(mirrored);
        Vector3 side{mirrored ? -1.0f : 1.0f, 1, 1};
        // The figure stands at the origin, so mirroring just changes the sign of x, and the second
        // round brings the old place back.
        EXPECT_EQ(skeleton->FindBone("Hand")->transform.Position(), hand * side);
    }
}

TEST_F(SkeletonTest, ACopyOfAMovingFigureHasItsSpritesOnceAndTheSamePlaceAtRest) {
    skeleton->Play(0, "Wave");
    Run(0.5f);
    auto copy = SceneObject::Instantiate(*figure);
    // The copy takes over the glove made for the original and must not add a second one.
    EXPECT_EQ(copy->GetComponentsInChildren<SpriteRenderer>().size(), 1u);
    // The original's arm is at y 3 halfway through Wave. The copy must start from rest, or that
    // offset would become part of its pose.
    EXPECT_EQ(copy->GetComponent<Skeleton>()->FindBone("Arm")->transform.LocalPosition(), (Vector3{1, 1, 0}));
}

TEST_F(SkeletonTest, AFigureIsSortedAsAWholeAndItsPartsAmongThemselves) {
    content.Write("Shaders/Sprite.glsl", "void main() { result = texture(_MainTex, place) * tint; }");
    content.Write("White.png", Texture(100, 100, {255, 255, 255}).EncodePng());
    content.Write("Ooze.json", R"({ "bones": [ { "name": "Far", "position": [0, 0, 3] } ], "slots": [
        { "name": "Face", "bone": "Far", "sprite": "White", "color": "#ff0000", "order": 2 },
        { "name": "Body", "sprite": "White", "color": "#00ff00" } ] })");
    skeleton->SetData(Resources::Load<SkeletonData>("Ooze"));
    auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
    camera->transform.SetPosition({0, 0, -100});
    camera->target = std::make_shared<RenderTexture>(50, 50);
    auto tree = SceneObject::Create("tree")->AddComponent<SpriteRenderer>();
    tree->sprite = Resources::Load<Sprite>("White");
    tree->color = Color::Blue;
    // At -50 the tree is nearer to the camera than the figure at 0 and covers it. At 1 it is
    // behind the figure but still in front of the Far bone at 3, and the face shows all the same,
    // since the figure is sorted by its own place. Red rather than green shows that order 2 puts
    // the face above the body.
    for (auto [depth, onTop] : {std::pair(-50.0f, Color32(0, 0, 255)), {1.0f, Color32(255, 0, 0)}}) {
        tree->transform.SetPosition({0, 0, depth});
        Step();
        EXPECT_EQ(camera->target->Read()->GetPixel(25, 25), onTop) << depth;
    }
}

TEST_F(SkeletonTest, AnAnimatorGoesFromStateToState) {
    content.Write("Door.json", R"({ "skeleton": "Figure",
        "states": [ { "name": "Shut" }, { "name": "Opening", "animation": "Wave", "next": "Open" }, { "name": "Open" } ],
        "triggers": [ { "name": "Open", "from": "Shut", "to": "Opening" }, { "name": "Shut", "to": "Shut" },
                      { "name": "Open", "from": "Open", "to": "Shut" } ] })");
    auto door = SceneObject::Create("door");
    SceneObject::Create("Arm", door);
    // Kept inactive so that the animator has its data before it first becomes active.
    door->SetActive(false);
    auto animator = door->AddComponent<Animator>();
    animator->data = Resources::Load<AnimatorData>("Door");
    door->SetActive(true);
    animator->Entered().Subscribe(animator, [this](auto& state) { heard.push_back(state); });
    EXPECT_EQ(animator->State(), "Shut");
    // A state without an animation counts as finished.
    EXPECT_EQ(animator->Progress(), 1);
    animator->SetTrigger("Open");
    Run(0.52f);
    EXPECT_NEAR(animator->Progress(), 0.5f, 0.05f);
    // This arm rests at 0, so halfway through Wave it is at about 2.
    EXPECT_NEAR(animator->object.Child(0)->transform.LocalPosition().y, 2, 0.1f);
    // The trigger leads on from Shut and from Open, but not from Opening. It waits, and sends the
    // door to Shut once Wave has ended and Open is reached.
    animator->SetTrigger("Open");  // nothing answers yet
    EXPECT_EQ(animator->State(), "Opening");
    Run(0.6f);
    EXPECT_EQ(heard, (std::vector<std::string>{"Opening", "Open", "Shut"}));
    EXPECT_FALSE(animator->Play("Broken"));
}

TEST_F(SkeletonTest, OneBuiltOnAnotherSaysOnlyWhatDiffers) {
    content.Write("Giant.json", R"({
        "base": "Figure",
        "bones": [ { "name": "Hand", "parent": "Arm", "position": [5, 0, 0] } ],
        "animations": { "Wave": { "bones": { "Hand": [ { "move": [1, 0, 0] } ] } } } })");
    // The old Hand would be found and kept at its place, so it has to go for the new data to make
    // its own.
    skeleton->FindBone("Hand")->DestroyNow();
    skeleton->SetData(Resources::Load<SkeletonData>("Giant"));
    skeleton->Play(0, "Wave");
    Run(1.1f);
    // Arm's move is inherited and Hand's is added: x is 1 + 5 + 1 and y is 1 + 4.
    EXPECT_EQ(skeleton->FindBone("Glove")->transform.Position(), Vector3(7, 5, 0));
    EXPECT_EQ(heard, (std::vector<std::string>{"Half", "Wave ends"}));
    EXPECT_TRUE(skeleton->Has("Hit"));
    // Joining the two must leave the loaded base as it was, with Arm as the one bone in its Wave.
    EXPECT_EQ(Resources::Load<SkeletonData>("Figure")->animations.at("Wave").bones.size(), 1u);
}
