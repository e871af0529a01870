/*
 * Builds one small scene that uses navigation, animation, skinning, ray casts, world-space text,
 * tapping and sound together, and plays it in fixed steps of 0.02 seconds. WholeScene sets
 * everything up in its constructor and tears it down in its destructor; Play drives it, checks
 * where the hero is, what was drawn and what was heard, and returns the drawing record. The sound
 * goes to a WAV file, which Loudest reads after the scene has been destroyed. The test plays all
 * of it twice and expects equal records and equal sound files, so nothing in the scene may depend
 * on the machine's clock or on state left over from the earlier run.
 */
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/playable.h"
#include "host/device/device_input.h"
#include "host/device/whole_file.h"
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_world.h"
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "host/sound/sound_sink.h"
#include "host/sound/sound_system.h"
#include "host/ui/canvas.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/events/event_system.h"
#include "host/ui/events/raycaster.h"
#include "host/ui/text/text.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

// The length is in milliseconds: the greeting is over 0.2 seconds after the tap, and the time
// windows at the end of Play rely on that.
constexpr char Bank[] = R"({"name": "MasterBank", "buses": ["bus:/"], "events": [
    {"path": "event:/Hello", "tone": 500, "bus": "bus:/", "flags": 4, "length": 200}]})";

/// Greets whoever taps its name.
struct Greeter : Component, IPointerClick {
    // Borrowed from the scene, which sets it in AddName; it has to be set before the first tap.
    SoundSystem* sound = nullptr;
    // Absolute scene time of the latest tap, so Play subtracts its own start time. It stays 0 if
    // no tap arrives.
    double greetedAt = 0;

    // Looks the event up by path, then by id, and starts a new instance on each tap. The results
    // aren't checked here; a lookup that fails shows up as silence in the sound file.
    void OnPointerClick(PointerEvent&) override
    {
        Guid id;
        EventDescription event;
        EventInstance greeting;
        sound->LookupId("event:/Hello", id);
        sound->GetEventById(id, event);
        event.CreateInstance(greeting);
        greeting.Start();
        greetedAt = Time::time;
    }
};

/// A character walks round a wall, waves, is found by a ray and greets when somebody taps the name above it.
struct WholeScene {
    explicit WholeScene(const std::string& wave)
    {
        // Time comes from the frames, counted from a fixed moment, before anything that reads the
        // clock is set up in this body. Without it two runs could not give identical files. The
        // destructor goes back to the machine's clock.
        TimeSource::UseFrames(Clock::UnixEpoch);
        EXPECT_EQ(SoundSystem::Create(sound), SoundResult::OK);
        sound->SetSink(std::make_unique<WavSink>(wave));
        EXPECT_EQ(sound->Initialize(64, 0, 0), SoundResult::OK);
        host::Bank bank;
        // The size less one leaves out the zero that ends the string literal, which is no part of
        // the JSON.
        EXPECT_EQ(sound->LoadBankMemory(std::as_bytes(std::span(Bank)).first(sizeof Bank - 1), false, bank), SoundResult::OK);

        GameObject::Create("Events")->AddComponent<EventSystem>();
        camera = GameObject::Create("Camera")->AddComponent<Camera>();
        camera->transform().SetPosition({-5, 2, 15});
        camera->transform().SetEulerAngles({0, 180, 0});
        // The floor: its centre is half a unit below zero and it is one unit high, so its top lies
        // at y = 0, where the hero stands. It reaches from -10 to 10 in x and z.
        AddBox({0, -0.5f, 0}, {20, 1, 20});
        // The wall reaches from x = -10 to x = 6 and is flush with the floor's left edge, so the
        // one way past it is the gap between x = 6 and x = 10.
        AddBox({-2, 1, 0}, {16, 2, 1});
        const Ref<NavBaker> baker = GameObject::Create("Baker")->AddComponent<NavBaker>();
        baker->geometry = NavBaker::Colliders;
        baker->overrideVoxelSize = true;
        baker->voxelSize = 0.25f;
        // The bake reads colliders, so floor and wall have to exist by now. The hero has a
        // collider too and is therefore added later; otherwise it would be baked into the ground
        // it walks on.
        baker->Build();
        NavWorld::Add(baker->data.Get(), &baker->gameObject());
        AddCharacter();
        AddName();
    }
    ~WholeScene()
    {
        // Everything that uses the sound system or the navigation data goes first: the Greeter
        // holds a plain pointer to the system, so the objects are unloaded and freed before the
        // system is released.
        graph.Destroy();
        NavWorld::RemoveAll();
        Scenes::UnloadAll();
        FreeEnded();
        sound->Release();
        TimeSource::UseMachine();
    }

    static void AddBox(Vector3 center, Vector3 size)
    {
        const Ref<GameObject> box = GameObject::Create("Box");
        box->transform().SetPosition(center);
        box->AddComponent<BoxCollider>()->SetSize(size);
    }
    void AddCharacter()
    {
        hero = GameObject::Create("Hero");
        hero->transform().SetPosition({-5, 0, -5});
        hand = GameObject::Create("Hand");
        hand->transform().SetParent(&hero->transform(), false);

        const Ref<Mesh> skin = New<Mesh>();
        // A square two units wide and high with its foot at y = 0. Texture coordinates follow from
        // the position as ((x + 1) / 2, y / 2), which Play uses to check its ray.
        const Vector3 corners[] = {{-1, 0, 0}, {-1, 2, 0}, {1, 2, 0}, {1, 0, 0}};
        const Vector2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        // This order makes the faces look towards +z, the side on which the camera stands and from
        // which the ray in Play comes.
        const int triangles[] = {0, 2, 1, 0, 3, 2};  // seen from the front
        skin->name = "Skin";
        skin->SetVertices(corners);
        skin->SetUvs(0, uvs);
        skin->SetTriangles(triangles, 0);
        skin->bindPoses = {Matrix4::Identity};
        // All four corners hang with full weight on bone 0, the hand. The number of bind poses has
        // to match the renderer's list of bones, here one each.
        skin->boneWeights.assign(4, {{1}, {0}});
        const Ref<SkinnedMeshRenderer> renderer = hero->AddComponent<SkinnedMeshRenderer>();
        renderer->sharedMesh = skin;
        renderer->bones = {&hand->transform()};
        renderer->SetSharedMaterial(New<Material>(Shader::Find("Test/Hero").Get()).Get());
        hero->AddComponent<MeshCollider>()->SetMesh(skin.Get());

        const Ref<AnimationClip> wave = New<AnimationClip>();
        wave->isLooping = true;
        // The height equals the seconds played, from 0 to 1, and then starts over. After 7.5
        // seconds the hand is therefore at 0.5. The path is relative to the animator's object, so
        // the hand has to be the hero's child.
        wave->SetCurve("Hand", "Transform", "localPosition.y", AnimationCurve::Linear(0, 0, 1, 1));
        CreateAnimationOutput(graph, "Hero", hero->AddComponent<Animator>().Get()).SetSource(CreateClip(graph, wave.Get()));
        graph.Play();
        agent = hero->AddComponent<NavAgent>();
        agent->speed = 5;
    }
    void AddName()
    {
        const Ref<Canvas> canvas = GameObject::Create("Name")->AddComponent<Canvas>();
        canvas->SetRenderMode(CanvasMode::World);
        canvas->worldCamera = camera;
        canvas->gameObject().AddComponent<Raycaster>();
        canvas->transform().SetParent(&hero->transform(), false);
        canvas->transform().SetLocalPosition({0, 2.5f, 0});
        // Turned to the camera, which looks along -z from the far side.
        canvas->transform().SetLocalEulerAngles({0, 180, 0});
        canvas->transform().SetLocalScale(Vector3::One * 0.01f);
        name = GameObject::Create("Text")->AddComponent<Text>();
        name->transform().SetParent(&canvas->transform(), false);
        name->SetText("Ada");
        // It sits on the text's own object because that is the one Play taps.
        greeter = name->gameObject().AddComponent<Greeter>();
        greeter->sound = sound;
    }
    void Run(float seconds)
    {
        // Rounded, not cut off, because 0.02f is not exact and a quotient just below a whole
        // number would lose a frame: 3 seconds are 150 steps. The sound is updated after each step
        // so that it keeps pace with the scene.
        for (long left = std::lround(seconds / 0.02f); left > 0; --left) {
            FrameLoop::Step(0.02f);
            sound->Update();
        }
    }

    SoundSystem* sound = nullptr;
    // Member initialisers run before the constructor's body, so the graph is there when
    // AddCharacter connects the clip to it.
    PlayableGraph graph = PlayableGraph::Create();
    Ref<Camera> camera;
    Ref<GameObject> hero, hand;
    Ref<NavAgent> agent;
    Ref<Text> name;
    Ref<Greeter> greeter;
};

/// The loudest sample in a span of a sound file.
int Loudest(const std::string& wave, double from, double to)
{
    const std::string bytes = *ReadWholeFile(wave);
    // A 44-byte header, then frames of two 16-bit samples at 48000 per second. The time is cut to
    // a whole frame before it is multiplied, which keeps the offset aligned: 0.5 seconds starts at
    // byte 44 + 4 * 24000 = 96044. Steps of two bytes visit both sides.
    constexpr size_t Header = 44, Frame = 4, Rate = 48000;
    int loudest = 0;
    for (size_t at = Header + Frame * static_cast<size_t>(from * Rate); at < Header + Frame * static_cast<size_t>(to * Rate);
         at += 2) {
        int16_t sample = 0;
        // Past the end of the file a sample counts as silence.
        if (at + sizeof sample <= bytes.size()) std::memcpy(&sample, bytes.data() + at, sizeof sample);
        loudest = std::max(loudest, std::abs(static_cast<int>(sample)));
    }
    return loudest;
}

std::string Play(const std::string& wave)
{
    RecordingDevice& device = RecordingDevice::Get();
    // The device is shared by the whole process, so old records are dropped first; otherwise the
    // second dump would hold the first run as well.
    device.Forget();
    device.level = RecordingDevice::Level::Values;
    std::string dump;
    double greeted = 0;
    {
        // The inner block ends the scene, and with it the sound system, before the WAV file is
        // read below.
        WholeScene scene(wave);
        const double start = Time::time;
        scene.agent->SetDestination({-5, 0, 5});
        scene.Run(3);
        // Start and goal both have x = -5, so a straight walk would never leave that line. At
        // speed 5 the hero covers up to 15 units in 3 seconds, enough to be near the wall's end at
        // x = 6.
        EXPECT_GT(scene.hero->transform().position().x, 4) << "the wall is in the way";
        scene.Run(4.5f);
        EXPECT_LT(Vector3::Distance(scene.hero->transform().position(), {-5, 0, 5}), 0.5f);
        EXPECT_NEAR(scene.hand->transform().localPosition().y, 0.5f, 0.03f);

        RayHit hit;
        // Half a unit to the side and half a unit up on the unturned square gives (1.5 / 2, 0.5 /
        // 2) = (0.75, 0.25).
        const Vector3 from = scene.hero->transform().position() + Vector3(0.5f, 0.5f, 5);
        EXPECT_TRUE(CollisionScene::CastRay(Ray(from, Vector3::Back), hit));
        EXPECT_LT(Vector2::Distance(hit.uv, {0.75f, 0.25f}), 0.01f);

        dump = device.Dump();
        // The text has to be drawn after the character, so its first mention must come later in
        // the record.
        const size_t character = dump.find("for 'Hero'"), text = dump.find("'Text'");
        EXPECT_NE(character, dump.npos) << dump;
        EXPECT_TRUE(text != dump.npos && text > character) << dump;
        InputDriver::Tap(scene.name->gameObject());
        greeted = scene.greeter->greetedAt - start;
        // The tap comes after 3 + 4.5 seconds of frames; the margin allows for rounding.
        EXPECT_GT(greeted, 7.4);
        // Long enough for the tone of 0.2 seconds and for the silence that is checked up to 0.4
        // seconds after the tap.
        scene.Run(0.5f);
    }
    EXPECT_EQ(Loudest(wave, 0, greeted - 0.05), 0);
    EXPECT_GT(Loudest(wave, greeted, greeted + 0.2), 10000);
    EXPECT_EQ(Loudest(wave, greeted + 0.3, greeted + 0.4), 0);
    device.level = RecordingDevice::Level::Counts;
    device.Forget();
    return dump;
}

TEST(WholeSceneTest, PlaysTheSameTwice)
{
    // AddCharacter finds this shader by name, so it has to be registered before the first Play.
    Shader::AddBuiltin(R"([{"name": "Test/Hero", "queue": 2000}])");
    const RunFolder folder;
    const std::string first = folder.path + "/first.wav", second = folder.path + "/second.wav";
    // C++ leaves open which of the two calls runs first; either order works, since each writes its
    // own file.
    EXPECT_EQ(Play(first), Play(second));
    EXPECT_EQ(*ReadWholeFile(first), *ReadWholeFile(second));
}

}
