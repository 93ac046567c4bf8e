/*
 * Plays events of a small bank written as text and judges them in two ways: by the state of their
 * instances and by the samples that come out. Tests that listen call StartRecording first; Listen
 * then waits, empties the recording and measures what follows. Time passes only through Run, which
 * also drives the fades. The later tests go below Audio and use SoundBank, Recorder, Voice, Mixer
 * and SampleReader directly.
 */
#include "engine/audio/Audio.h"

#include <gmock/gmock.h>

#include <cstring>
#include <fstream>

#include "engine/audio/EventEmitter.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/Recorder.h"
#include "engine/audio/SoundBank.h"
#include "engine/core/Scene.h"
#include "engine/core/Workers.h"
#include "engine/data/Files.h"
#include "engine/render/Camera.h"
#include "tests/support/Complaints.h"
#include "tests/support/Listening.h"
#include "tests/support/World.h"

struct AudioTest : World {
    AudioTest() {
        Audio::LoadBank("Test", R"(
            Test/*      bus=bus:/World vca=vca:/SFX
            Test/Knock  knock
            Test/Loud   knock db=30
            Test/There  knock reach=100
            Test/Cloud  rain reach=100 lasts=0.5
            Test/Fire   fire fade=0.5 reach=100
            Test/Shower rain lasts=1 fade=0.5
            Test/Steps  step every=0.3
            Test/Tune   folder=Tunes meadow.calm +meadow.danger@Intensity:20:40 bus=bus:/Music vca=
            snapshot:/Hush  silence duck=bus:/World,-6,1
        )");
    }

    static EventInstance Started(std::string_view path) {
        EventInstance instance = Audio::Create(path);
        instance.Start();
        return instance;
    }
    // Changes have settled before it begins.
    Heard Listen(float seconds) {
        Run(0.4f);
        // Taken and thrown away, so that the level and peak cover just the seconds asked for.
        Audio::TakeRecording();
        Run(seconds);
        return Heard::Take();
    }
    // Starts the same instance over, so a volume set on it earlier still counts.
    Heard ListenAnew(EventInstance instance) {
        instance.Start();
        return Listen(1);
    }
};

// The parameter says whether a recording runs. States must change at the same times with and
// without one, since game code waits on them either way.
struct AudioLifeTest : AudioTest, testing::WithParamInterface<bool> {};

TEST_P(AudioLifeTest, InstancesLiveTheSameHeardOrNot) {
    if (GetParam()) Audio::StartRecording();
    Time::SetScale(0);  // sound goes on in a pause
    EXPECT_FALSE(Audio::Create("event:/Test/Unknown").IsValid());
    EXPECT_TRUE(Audio::PlayOneShot("event:/Test/Knock", {}));
    auto kept = Started("event:/Test/Knock"), fire = Started("event:/Test/Fire");
    auto shower = Started("event:/Test/Shower"), steps = Started("event:/Test/Steps");
    EXPECT_TRUE(kept.IsPlaying());
    // Two knocks: the one-shot and the kept one. After 1.2 s the one-shot has removed itself,
    // while the kept instance has stopped but stays until it is released.
    EXPECT_EQ(Audio::InstancesOf("event:/Test/Knock").size(), 2u);

    Run(1.2f);
    EXPECT_EQ(Audio::InstancesOf("event:/Test/Knock"), std::vector{kept});
    EXPECT_EQ(kept.State(), PlaybackState::Stopped);
    // The shower lasts 1 s and then fades for 0.5 s, so 1.2 s falls inside the fade.
    EXPECT_EQ(shower.State(), PlaybackState::Stopping);
    Run(6);
    EXPECT_EQ(shower.State(), PlaybackState::Stopped);
    EXPECT_TRUE(fire.IsPlaying() && steps.IsPlaying());

    fire.Stop();
    Run(0.3f);
    EXPECT_EQ(fire.State(), PlaybackState::Stopping);
    // Started again 0.3 s into a 0.5 s fade. It must still play a second later, so the old fade
    // may not finish it off.
    fire.Start();
    Run(1);
    EXPECT_TRUE(fire.IsPlaying());
    fire.Stop();
    fire.Release();
    // A released instance stays valid while it fades, and 0.6 s is enough to cover the 0.5 s fade.
    EXPECT_TRUE(fire.IsValid());
    Run(0.6f);
    EXPECT_FALSE(fire.IsValid());
    Audio::StopAll("bus:/", StopMode::Immediate);
    EXPECT_EQ(steps.State(), PlaybackState::Stopped);
    if (GetParam()) EXPECT_EQ(Listen(0.5f).peak, 0);
}
INSTANTIATE_TEST_SUITE_P(Listening, AudioLifeTest, testing::Bool());

TEST_F(AudioTest, ABankStaysUntilItsLastUserGoes) {
    Audio::LoadBank("Other", "Other/Rain rain");
    // Loading twice counts two users, so the first UnloadBank below changes nothing. The second
    // removes the event at once, and the instance follows within 0.2 s.
    Audio::LoadBank("Other", "Other/Rain rain");
    auto rain = Started("event:/Other/Rain");
    Audio::UnloadBank("Other");
    EXPECT_TRUE(rain.IsPlaying());
    Audio::UnloadBank("Other");
    EXPECT_FALSE(Audio::HasEvent("event:/Other/Rain"));
    Run(0.2f);
    EXPECT_FALSE(rain.IsValid());
    Audio::LoadBank("Other", "Other/Rain rain");
    EXPECT_TRUE(Audio::HasEvent("event:/Other/Rain"));
}

TEST_F(AudioTest, ATuneGoesWithItsScene) {
    for (const char* scene : {"Meadow", "Lake", "Display"}) Scenes::Define(scene, [] {});
    Scenes::Load("Meadow");
    Audio::PlayOneShot("event:/Test/Knock", {});
    Audio::HasEvent("event:/Test/Tune");  // reads it ahead
    // Weak pointers watch the samples without keeping them loaded.
    std::weak_ptr<Sample> knock = Resources::Load<Sample>("Sounds/knock");
    std::weak_ptr<Sample> tune = Resources::Load<Sample>("Sounds/Tunes/meadow.calm");
    // Loaded beside Meadow rather than in its place, so the tune that was read ahead must survive
    // Forget.
    Scenes::Load("Display", true);
    Resources::Forget();
    EXPECT_FALSE(tune.expired());
    Audio::PlayOneShot("event:/Test/Tune", {});
    Scenes::Load("Lake");
    Resources::Forget();
    EXPECT_FALSE(tune.expired()) << "it still fades out";
    // Ends the fade that still held the tune's sample. The knock stays loaded although the scene
    // that played it is gone.
    Audio::StopAll("bus:/", StopMode::Immediate);
    Resources::Forget();
    EXPECT_TRUE(tune.expired());
    EXPECT_FALSE(knock.expired());
}

TEST_F(AudioTest, LinesOfABankBuildOnEachOther) {
    Complaints complaints;
    // Goat_Hurt matches all three lines. Pitch adds up, 1 + 4 = 5, and the unreadable pitch=high
    // leaves that alone; vary is replaced, 2 by 3; the layers are goat and thump. Zoo/Bird/Idle
    // matches just the first line, which brings no sound, and so is no event.
    SoundBank bank("Zoo", R"(
        Zoo/*        pitch=1 vary=2    # names no sound
        Zoo/Goat/*   goat vary=3
        *_Hit,*_Hurt +thump pitch=4 pitch=high size=3 +drum@Phase:1:1
    )");
    EXPECT_EQ(complaints.Take().size(), 3u);
    EXPECT_FALSE(bank.Find("event:/Zoo/Bird/Idle"));
    auto hurt = bank.Find("event:/Zoo/Goat/Goat_Hurt");
    ASSERT_TRUE(hurt);
    EXPECT_EQ(hurt->layers.size(), 2u);
    EXPECT_EQ(hurt->pitch, 5);
    EXPECT_EQ(hurt->vary, 3);
}

TEST_F(AudioTest, VolumesAndSnapshotsShapeWhatIsHeard) {
    Audio::StartRecording();
    auto fire = Audio::Create("event:/Test/Fire");
    Heard plain = ListenAnew(fire);
    ASSERT_GT(plain.Level(), 0.005f);

    auto hush = Started("snapshot:/Hush");
    Heard hushed = ListenAnew(fire);
    // A duck of -6 decibels multiplies by 10^(-6/20), about 0.501. The next check compares the
    // share of treble, which shows that the snapshot dulls the sound as well as lowering it.
    EXPECT_LT(hushed.Level(), plain.Level() * 0.51f);
    EXPECT_LT(hushed.treble / hushed.Level(), plain.treble / plain.Level() * 0.5f);
    hush.Stop();

    Audio::SetVolume("vca:/SFX", 0.5f);
    fire.SetVolume(0.5f);
    // The volumes of the VCA and of the instance multiply: 0.5 * 0.5 = 0.25.
    EXPECT_NEAR(ListenAnew(fire).Level() / plain.Level(), 0.25f, 0.01f);
    Audio::SetVolume("vca:/SFX", 0);
    EXPECT_LT(Listen(0.2f).peak, 1e-6f);
    // The tune is outside the silenced VCA and must be heard; muting the root bus then silences it
    // too.
    Started("event:/Test/Tune");
    EXPECT_GT(Listen(0.5f).Level(), 0.005f);
    Audio::SetMuted("bus:/", true);
    EXPECT_LT(Listen(0.2f).peak, 1e-6f);
}

TEST_F(AudioTest, AnEmitterIsHeardFromWhereItIsOnTheScreen) {
    Audio::StartRecording();
    auto eye = SceneObject::Create();
    eye->tag = "MainCamera";
    eye->AddComponent<Camera>();
    auto fire = SceneObject::Create()->AddComponent<EventEmitter>();
    fire->event = "event:/Test/Fire";
    auto heardAt = [&](float x) {
        fire->transform.SetPosition({x, 0, 68});
        fire->Play();
        return Listen(1);
    };
    // Straight ahead both channels are exactly equal. At 50 the sound leans to the right and is
    // weaker than in the middle; at -120 its sideways distance alone exceeds the reach of 100.
    Heard middle = heardAt(0), right = heardAt(50);
    EXPECT_EQ(middle.left, middle.right);
    EXPECT_GT(right.right, right.left * 1.5f);
    EXPECT_LT(right.right, middle.right);
    EXPECT_LT(heardAt(-120).peak, 1e-6f);

    fire->object.DestroyNow();
    // Leaves time for the 0.5 s fade that destroying the emitter may set off.
    Run(0.6f);
    EXPECT_TRUE(Audio::InstancesOf("event:/Test/Fire").empty());
}

TEST_F(AudioTest, ACrowdOfSoundsNeitherClipsNorPilesUp) {
    Audio::StartRecording();
    for (int i = 0; i < 40; i++) Audio::PlayOneShot("event:/Test/Loud", {});
    // Checked before any frame runs, so the surplus has to be dropped while the calls are being
    // made.
    EXPECT_LT(Audio::InstancesOf("event:/Test/Loud").size(), 10u);
    Run(0.5f);
    float peak = Heard::Take().peak;
    // Both bounds matter: the crowd must come close to full level, yet never reach 1.
    EXPECT_GT(peak, 0.9f);
    EXPECT_LT(peak, 1);
}

TEST_F(AudioTest, SixSoundsAtOnceAreHardlyLouderThanTheNearestOfThem) {
    Audio::StartRecording();
    auto eye = SceneObject::Create();
    eye->tag = "MainCamera";
    eye->AddComponent<Camera>();
    for (const char* event : {"event:/Test/There", "event:/Test/Cloud"}) {
        // The far sounds start first, so the near ones come last and must still get their full
        // share. Run(1) outlasts the cloud's 0.5 s, and taking the recording empties it for the
        // next call.
        auto peakOf = [&](int near, int far) {
            for (int i = 0; i < far; i++) Audio::PlayOneShot(event, {95, 0, 68});
            for (int i = 0; i < near; i++) Audio::PlayOneShot(event, {0, 0, 68});
            Run(1);
            return Heard::Take().peak;
        };
        float one = peakOf(1, 0), six = peakOf(6, 0);
        EXPECT_GT(six, one) << event;
        // Six equal sounds simply added could reach six times the peak of one; 2.5 is close to the
        // square root of 6.
        EXPECT_LT(six, one * 2.5f) << event;
        EXPECT_NEAR(peakOf(1, 5), one, one * 0.1f) << event;
    }
}

TEST_F(AudioTest, ARecordingGoesOnAfterARestart) {
    std::string path = Files::Folder() + "/heard.wav";
    for (uint32_t seconds : {1u, 2u}) {
        {
            Recorder recorder(path);
            Started("event:/Test/Fire");
            Run(1);
        }
        std::ifstream file(path, std::ios::binary);
        std::string bytes{std::istreambuf_iterator(file), {}};
        uint32_t soundBytes = 0;
        // A plain WAV header is 44 bytes long and keeps the size of the sound data in its last
        // four, from byte 40. A frame takes 4 bytes here, hence SAMPLE_RATE * 4 a second.
        std::memcpy(&soundBytes, bytes.data() + 40, sizeof(soundBytes));
        EXPECT_EQ(soundBytes, seconds * SAMPLE_RATE * 4);
        ASSERT_EQ(bytes.size(), 44 + soundBytes);
        EXPECT_NE(bytes.substr(bytes.size() - 400), std::string(400, '\0'));
    }
}

TEST_F(AudioTest, LoopsComeRoundToTheFrame) {
    for (const char* path : {"Sounds/fire", "Sounds/Tunes/jukebox.all"}) {
        auto sample = Resources::Load<Sample>(path);
        auto voice = std::make_shared<Voice>(sample, 0, 1);
        voice->SetGains(1, 1);
        Mixer mixer;
        mixer.Play({voice});
        auto period = size_t(std::lround(double(sample->seconds) * SAMPLE_RATE));
        // Room for one whole round and a second more, with two values a frame.
        std::vector<float> out((period + SAMPLE_RATE) * 2);
        mixer.Mix(out.data(), int(out.size() / 2));
        float largest = 0, difference = 0;
        // i counts values, not frames, so this covers the time from 0.5 s to 1 s. Adding period *
        // 2 reaches the same moment one round later.
        for (size_t i = SAMPLE_RATE; i < SAMPLE_RATE * 2; i++) {  // after it has glided in
            largest = std::max(largest, out[i]);
            difference = std::max(difference, std::abs(out[i] - out[i + period * 2]));
        }
        // Without this a silent loop would pass, as silence equals silence.
        EXPECT_GT(largest, 0.01f) << path;
        EXPECT_LT(difference, 1e-4f) << path;
    }
}

TEST_F(AudioTest, ATuneThatComesBackGoesOnWithItsNextSection) {
    Audio::StartRecording();
    auto tune = Audio::Create("event:/Test/Tune");
    auto stem = Resources::Load<Sample>("Sounds/Tunes/meadow.calm");
    // Decodes one second of the stem from the start of the section and compares its second half
    // with the recording. std::equal does not check the length of heard, which must hold at least
    // a full second; the shortest play is therefore 1.1 s.
    auto playsSection = [&](int section, const std::vector<float>& heard) {
        std::vector<float> values(SAMPLE_RATE * 2);
        SampleReader reader(*stem);
        reader.Seek(stem->sections.at(size_t(section)));
        reader.Read(values.data(), SAMPLE_RATE);
        auto secondHalf = SAMPLE_RATE;  // it glides in before
        return std::equal(values.begin() + secondHalf, values.end(), heard.begin() + secondHalf,
                          [](float one, float other) { return std::abs(one - other) < 1e-3f; });
    };
    auto play = [&](float seconds) {
        tune.Start();
        Run(seconds);
        tune.Stop(StopMode::Immediate);
        auto heard = Audio::TakeRecording();
        // Lets the tail of the stopped tune run out and drops it, so the next recording begins
        // with the next start.
        Run(0.1f);
        Audio::TakeRecording();
        return heard;
    };
    // After 1.1 s the tune begins its first section again; after 10 s it has been heard enough to
    // go on with the second.
    EXPECT_TRUE(playsSection(0, play(1.1f)));
    EXPECT_TRUE(playsSection(0, play(10))) << "hardly anything of it was heard";
    EXPECT_TRUE(playsSection(1, play(1.1f)));
}

TEST_F(AudioTest, AnEffectWaitsForItsDecoderAndIsThenHeardWhole) {
    auto knock = Resources::Load<Sample>("Sounds/knock");
    auto mixed = [](Mixer& mixer) {
        std::vector<float> values(2 * 8 * Mixer::BLOCK);
        mixer.Mix(values.data(), 8 * Mixer::BLOCK);
        return values;
    };
    auto play = [&](Mixer& mixer, Workers* decoder) {
        auto voice = std::make_shared<Voice>(knock, 0, 1, decoder);
        voice->SetGains(1, 1);
        mixer.Play({voice});
    };
    Workers decoder(1);
    std::promise<void> mayGoOn;
    // Occupies the only worker until the promise is kept, so decoding for the late voice has to
    // queue behind it. share() makes the future copyable, and the lambda with it.
    decoder.Add([held = mayGoOn.get_future().share()] { held.wait(); });
    Mixer late, prompt;
    play(late, &decoder);
    EXPECT_EQ(std::ranges::max(mixed(late)), 0);

    mayGoOn.set_value();
    play(prompt, nullptr);  // decodes it too, perhaps at the same time
    auto heard = mixed(prompt);
    EXPECT_GT(std::ranges::max(heard), 0.01f);
    // The second mix of late equals the first of prompt: the voice held its place while it was
    // silent and lost nothing of its beginning.
    EXPECT_THAT(mixed(late), testing::Pointwise(testing::FloatNear(1e-4f), heard));
}
