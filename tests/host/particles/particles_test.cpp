/*
 * Drives a particle system and the renderers beside it through simulated frames, then checks how
 * many particles live, where they are and which vertices they yield. One fixture builds an object
 * with a system; tests set its fields, restart it or emit by hand, let FrameLoop advance time and
 * read the particles back. A second fixture, derived from it, lets a renderer fill a vertex stream
 * and measures the corners in world space. Many expected numbers rest on default lifetime, speed
 * or width, so a changed default shifts them.
 */
#include "host/assets/asset_bundle.h"
#include "host/assets/instantiate.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/particles/wind.h"
#include "host/render/materials/property_block.h"
#include "host/render/mesh.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/vertex_stream.h"
#include "support/run_folder.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

class ParticlesTest : public testing::Test
{
protected:
    ~ParticlesTest() override
    {
        DestroyNow(object.Get());
        FreeEnded();
    }
    // Begins a run from zero: the second argument of Stop drops the living particles, so a count
    // taken afterwards holds none from the run before. Set the fields that shape the first frame,
    // such as a burst at time 0, before calling it.
    void Restart()
    {
        system->Stop(false, true);
        system->Play();
    }
    // Takes a snapshot. The vector gets its full size first because ReadParticles fills the room
    // it is given. Without particles it stays empty, and at(0) on it throws. Edits to the copy
    // reach the system when they are handed to WriteParticles.
    std::vector<Particle> Read() const
    {
        std::vector<Particle> particles(static_cast<size_t>(system->particleCount()));
        system->ReadParticles(particles);
        return particles;
    }

    // Must be declared before system: members are built in order of declaration, and the
    // initializer of system adds a component to this object.
    const Ref<GameObject> object = GameObject::Create("effect");
    const Ref<ParticleSystem> system = object->AddComponent<ParticleSystem>();
};

TEST_F(ParticlesTest, ReachesAsFarAsItsParticles)
{
    const Ref<ParticleRenderer> renderer = object->AddComponent<ParticleRenderer>();
    const Ref<LineRenderer> line = object->AddComponent<LineRenderer>();
    const Vector3 points[] = {{0, 0, 0}, {0, 8, 0}};
    line->SetPositionCount(2);
    line->SetPositions(points);
    object->transform().SetPosition({100, 0, 0});
    system->Emit({.position = Vector3(0, 0, 20), .startSize = 2.0f}, 1);
    // The particle is local to the object, so the object's 100 and its own 20 combine, and the
    // start size of 2 is the edge of the bounds. The line is in world space and ignores the 100:
    // its points span y 0 to 8, and a width of 1 adds half a unit at either end, which gives 9
    // around 4.
    EXPECT_EQ(renderer->bounds(), Bounds::Of({100, 0, 20}, {2, 2, 2}));
    EXPECT_EQ(line->bounds(), Bounds::Of({0, 4, 0}, {1, 9, 1}));

    // Swapping both spaces swaps who follows the object: the stored particle position now reads as
    // a world position and loses the 100, while the line gains it.
    system->main.worldSpace = true;
    line->useWorldSpace = false;
    EXPECT_EQ(renderer->bounds().center, Vector3(0, 0, 20));
    EXPECT_EQ(line->bounds().center, Vector3(100, 4, 0));
}

TEST_F(ParticlesTest, EmitsByRateDistanceAndBursts)
{
    // Longer than the runs below, so no particle dies and the counts equal what was emitted. The
    // first run asks for 20 * 2.01 = 40.2 particles, of which 40 are whole; the extra 0.01 keeps
    // rounding in the frame times from losing the last one.
    system->main.startLifetime = 100;
    system->emission.SetRateOverTimeMultiplier(20);  // a fixed rate itself
    Restart();
    FrameLoop::RunFor(2.01f);
    EXPECT_EQ(system->particleCount(), 40);

    system->emission.rateOverTime = 0;
    system->emission.rateOverDistance = 3;
    Restart();
    // The first step after a restart just notes the position, so the 100 units from the origin
    // emit nothing. The next 10 units at 3 per unit give 30.
    object->transform().SetPosition({-100, 0, 0});  // where it is first seen
    FrameLoop::Step(0.01f);
    EXPECT_EQ(system->particleCount(), 0);
    object->transform().SetPosition({-90, 0, 0});
    FrameLoop::RunFor(1);
    EXPECT_EQ(system->particleCount(), 30);

    system->emission.rateOverDistance = 0;
    system->emission.bursts = {{.count = 2}};
    Restart();
    // Three full rounds and a little more contain four starts, at 0, 1, 2 and 3 durations, so 4 *
    // 2 = 8.
    FrameLoop::RunFor(3 * system->main.duration + 0.01f);
    EXPECT_EQ(system->particleCount(), 8) << "at the start of each round";

    // One round fires at 0.5, 0.7 and 0.9 seconds, 3 * 7 = 21 particles. The checks stand at 0.48,
    // before the first cycle, at 1.48, after the third, and at 6.48, when the second round has
    // fired as well.
    system->emission.bursts = {{.time = 0.5f, .count = 7, .cycles = 3, .interval = 0.2f}};
    Restart();
    FrameLoop::RunFor(0.48f);
    EXPECT_EQ(system->particleCount(), 0);
    FrameLoop::RunFor(1);
    EXPECT_EQ(system->particleCount(), 21);
    FrameLoop::RunFor(5);
    EXPECT_EQ(system->particleCount(), 42) << "again in the next round";
    system->main.maxParticles = 30;
    Restart();
    system->Emit(100);
    EXPECT_EQ(system->particleCount(), 30);
}

TEST_F(ParticlesTest, StatesFollowTheLivingParticles)
{
    EXPECT_EQ(system->state(), ParticleState::Playing) << "it starts by itself";
    system->main.loop = false;
    system->main.duration = 1;
    system->main.startLifetime = 2;
    // Simulated time runs at twice the frame time. After 1.2 seconds the system is at 2.4:
    // emission ended at 1, but late particles live until about 3, so it still counts as playing.
    // After 1.7 seconds it is at 3.4, the last has died and the state turns to stopped.
    system->main.simulationSpeed = 2;
    Restart();
    FrameLoop::RunFor(1.2f);
    EXPECT_EQ(system->state(), ParticleState::Playing);
    EXPECT_GT(system->particleCount(), 0);
    FrameLoop::RunFor(0.5f);
    EXPECT_EQ(system->particleCount(), 0);
    EXPECT_EQ(system->state(), ParticleState::Stopped);

    const Ref<GameObject> below = GameObject::Create("below");
    below->transform().SetParent(&object->transform());
    const Ref<ParticleSystem> child = below->AddComponent<ParticleSystem>();
    // The child is stopped first, because a new system plays by itself and would hide whether Play
    // on the parent reaches it.
    child->Stop();
    system->Play();
    EXPECT_EQ(child->state(), ParticleState::Playing);
    FrameLoop::RunFor(0.4f);
    system->Pause(false);
    const int count = system->particleCount();
    FrameLoop::RunFor(3);
    EXPECT_EQ(system->particleCount(), count);
    system->Stop();
    EXPECT_EQ(child->state(), ParticleState::Stopped);
    EXPECT_EQ(system->particleCount(), count) << "they age on";
    // Stopping a paused system lets its particles age again. At double speed 1.1 seconds are 2.2
    // simulated ones, more than the lifetime of 2, so even the youngest is gone.
    FrameLoop::RunFor(1.1f);
    EXPECT_EQ(system->particleCount(), 0);

    system->Emit(3);
    EXPECT_EQ(system->particleCount(), 3) << "in any state";
    // The time scale is static and outlasts this test, so it goes back to 1 right after the frames
    // that need it. With a scale of 0, three seconds of frames age nothing, and the particles stay
    // until the object is deactivated.
    Time::timeScale = 0;
    FrameLoop::RunFor(3);
    Time::timeScale = 1;
    EXPECT_EQ(system->particleCount(), 3);
    object->SetActive(false);
    EXPECT_EQ(system->particleCount(), 0);
}

TEST_F(ParticlesTest, ScriptsPlaceParticlesAndPrintsStay)
{
    system->Stop(true, true);
    system->main.startLifetime = 1;
    system->main.maxParticles = 3;
    system->main.ringBufferMode = RingBufferMode::PauseUntilReplaced;
    EmitParams params;
    // Five particles compete for three places, so those at x 0 and 1 are replaced and 2, 3 and 4
    // remain, oldest first. Zero velocity keeps the positions exact during the three seconds that
    // follow.
    for (int i = 0; i < 5; ++i) {
        params.position = Vector3{static_cast<float>(i), 0, 0};
        params.velocity = Vector3::Zero;
        params.rotation3D = Vector3{0, 90, 0};
        system->Emit(params, 1);
    }
    FrameLoop::RunFor(3);
    std::vector<Particle> prints = Read();
    ASSERT_EQ(prints.size(), 3u) << "past the end of their life";
    EXPECT_EQ(prints[0].position, (Vector3{2, 0, 0})) << "the oldest made room";
    EXPECT_EQ(prints[2].rotation, (Vector3{0, 90, 0}));
    // The particles are far older than their lifetime of 1 and were held by the ring buffer alone,
    // so the first step without it ends them.
    system->main.ringBufferMode = RingBufferMode::Disabled;
    FrameLoop::Step(0.02f);
    EXPECT_EQ(system->particleCount(), 0);

    object->transform().SetPosition({100, 0, 0});
    system->main.worldSpace = true;
    // With a radius of 0 the shape adds no offset, so a plain Emit starts exactly at the object.
    // The params still hold x 4 from the last round of the loop, and in world space that is taken
    // as it stands, without the object's 100.
    system->shape.radius = 0;
    system->Emit(1);
    params.applyShapeToPosition = true;
    system->Emit(params, 1);
    EXPECT_EQ(Read().at(0).position, (Vector3{100, 0, 0}));
    EXPECT_EQ(Read().at(1).position, (Vector3{4, 0, 0})) << "its own place counts only for the others";
    system->Clear();

    params.startLifetime = 2;
    params.startColor = Color::White;
    system->Emit(params, 1);
    // After 1 of 2 seconds the particle is halfway through its life. A constant 3 moves x from 4
    // to 7. The y curve rises from 0 to 2 over the life, so the speed equals the seconds passed
    // and the way is their integral, 0.5. White to black is 0.5 at the same moment.
    system->velocityOverLifetime = {.enabled = true, .x = 3, .y = {2, AnimationCurve::Linear(0, 0, 1, 1)}};
    system->colorOverLifetime = {.enabled = true, .color = Gradient{{{Color::White, 0}, {Color::Black, 1}}, {}}};
    FrameLoop::RunFor(1);
    Particle particle = Read().at(0);
    EXPECT_NEAR(particle.position.x, 4 + 3, 0.01f);
    EXPECT_NEAR(particle.position.y, 0.5f, 0.03f);
    EXPECT_NEAR(system->ColorOf(particle).r, 0.5f, 0.02f);
    particle.velocity = {0, 0, 10};
    // Writing back a changed copy replaces the particle's velocity: 10 per second for half a
    // second moves z from 0 to 5.
    system->WriteParticles({&particle, 1});
    FrameLoop::RunFor(0.5f);
    EXPECT_NEAR(Read().at(0).position.z, 5, 0.01f);
}

TEST_F(ParticlesTest, FallsDownAndFliesByScaleOnAnyParent)
{
    // Turning by -90 about x points the emitter's forward axis up, so a start speed of 5 at scale
    // 0.5 climbs 2.5 in a second. Gravity of 0.1 takes away half of 9.81 * 0.1, about 0.49. That
    // fall is scaled as well when particles are local, giving 2.255, but not in world space,
    // giving 2.01.
    object->transform().SetRotation(Quaternion::Euler({-90, 0, 0}));
    object->transform().SetLocalScale(Vector3::One * 0.5f);
    system->shape.enabled = false;
    system->main.gravity = 0.1f;
    for (const bool worldSpace : {false, true}) {
        system->main.worldSpace = worldSpace;
        system->Stop(true, true);
        system->Emit(1);
        FrameLoop::RunFor(1);
        const Vector3 place = Read().at(0).position, inWorld = worldSpace ? place : object->transform().TransformPoint(place);
        EXPECT_NEAR(inWorld.y, 5 * 0.5f - 0.49f * (worldSpace ? 1 : 0.5f), 0.03f) << worldSpace;
        EXPECT_NEAR(inWorld.z, 0, 0.01f) << worldSpace;
    }
}

TEST_F(ParticlesTest, LiesAlongTheWayInSlowFramesButNotAlongAJump)
{
    system->main.worldSpace = true;
    system->main.startSpeed = system->emission.rateOverTime = 0;
    system->emission.rateOverDistance = 1;
    system->shape.enabled = false;
    Restart();
    // This step fixes the starting point. The next frame covers 5 units at once, and its particles
    // must be spread over the way, at x 1 to 5, instead of piling up at the end.
    FrameLoop::Step(0.01f);
    object->transform().SetPosition({5, 0, 0});
    FrameLoop::Step(0.5f);
    ASSERT_EQ(system->particleCount(), 5);
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(Read()[i].position.x, i + 1, 0.01f);
    object->transform().SetPosition({500, 0, 0});
    // Clear comes after the jump and before the step. At one particle per unit the 495 units would
    // ask for 495 particles, yet none may appear.
    system->Clear();
    FrameLoop::Step(0.5f);
    EXPECT_EQ(system->particleCount(), 0);
}

/// What a camera 10 before the origin sees.
class Emission : public ParticlesTest
{
protected:
    // Refills both the stream and the corner list, so the returned reference shows the newest
    // call. Tests rely on the stream staying filled afterwards to read colours and texture
    // coordinates of the same vertices.
    const std::vector<Vector3>& Corners(const Emitter& renderer)
    {
        const Matrix4 view = Matrix4::LookAt({0, 0, -10}, {}, Vector3::Up);
        stream.Clear();
        renderer.Emit(view, Matrix4::Perspective(60, 1, 0.1f, 100), stream);
        corners.clear();
        for (int i = 0; i < stream.count(); ++i) corners.push_back(stream.At(i).position);
        return corners;
    }
    // Starts from the first corner and not from an empty box, which would pull the origin into the
    // result. It needs at least one vertex, since at(0) throws otherwise; tests that expect
    // nothing to be drawn use Corners.
    Bounds Extent(const Emitter& renderer)
    {
        Bounds all{Corners(renderer).at(0), {}};
        for (const Vector3 corner : corners) all.Include(corner);
        return all;
    }

    VertexStream stream;
    std::vector<Vector3> corners;
};

TEST_F(Emission, ParticlesFaceWhatTheirModeSays)
{
    const Ref<ParticleRenderer> renderer = object->AddComponent<ParticleRenderer>();
    object->transform().SetPosition({0, 1, 0});
    system->main.autoPlay = false;
    system->Stop(true, true);
    system->Emit(
        {.position = Vector3(2, 0, 0), .velocity = Vector3(0, 3, 0), .rotation = 90, .startSize = 0.5f, .startColor = Color::Red},
        1);
    const struct {
        ParticleRenderer::Mode mode;
        Vector3 centre, size;
    } cases[] = {{ParticleRenderer::Billboard, {2, 1, 0}, {0.5f, 0.5f, 0}},
                 {ParticleRenderer::HorizontalBillboard, {2, 1, 0}, {0.5f, 0, 0.5f}},
                 {ParticleRenderer::VerticalBillboard, {2, 1, 0}, {0.5f, 0.5f, 0}}};
    for (const auto& c : cases) {
        renderer->renderMode = c.mode;
        EXPECT_EQ(Extent(*renderer).center, c.centre) << c.mode;
        EXPECT_EQ(Extent(*renderer).size(), c.size) << c.mode;
    }
    EXPECT_EQ(stream.At(0).color, Color32(255, 0, 0));
    renderer->renderMode = ParticleRenderer::HorizontalBillboard;
    // The extent of a square looks the same after a quarter turn, so one corner has to show it:
    // half the size of 0.5 puts it at +0.25 in x and z, where a clockwise turn takes the corner
    // from -0.25, +0.25.
    EXPECT_EQ(Corners(*renderer).at(1), (Vector3{2.25f, 1, 0.25f})) << "it turns clockwise, seen from above";

    renderer->renderMode = ParticleRenderer::Stretch;
    // The streak is 0.5 * 4 = 2 long, with its head at the particle's y of 1 and its tail at -1.
    renderer->lengthScale = 4;
    EXPECT_NEAR(Extent(*renderer).max().y, 1, 1e-4f) << "its head flies ahead";
    EXPECT_NEAR(Extent(*renderer).size().y, 2, 1e-4f);
    // Adding 3, -3 to the particle's own 0, 3 leaves a velocity along x, so the streak must now
    // lie sideways. No frame runs in between, so the particle has not moved.
    system->velocityOverLifetime = {.enabled = true, .x = 3, .y = -3};
    EXPECT_NEAR(Extent(*renderer).size().x, 2, 1e-4f) << "along its whole velocity";
    system->velocityOverLifetime.enabled = false;
    renderer->renderMode = ParticleRenderer::Shape;
    renderer->shape = Mesh::Primitive(Primitive::Cube);
    EXPECT_EQ(Extent(*renderer).size(), Vector3::One * 0.5f);
    renderer->renderMode = ParticleRenderer::None;
    EXPECT_TRUE(Corners(*renderer).empty());

    renderer->renderMode = ParticleRenderer::Billboard;
    // At 3 of 5 seconds, 0.6 of the life, the curve from 0 to 2 gives 1.2. The sheet of four
    // pictures is at 0.6 * 4 = 2.4, so picture index 2 shows: left column, lower row, with v from
    // 0 to 0.5.
    system->sizeOverLifetime = {.enabled = true, .size = {1, AnimationCurve::Linear(0, 0, 1, 2)}};
    system->textureSheet = {.enabled = true, .columns = 2, .rows = 2};
    FrameLoop::RunFor(3);  // of 5 seconds
    EXPECT_NEAR(Extent(*renderer).size().x, 0.5f * 1.2f, 0.02f);
    EXPECT_EQ(stream.At(0).uv0.x, 0) << "the third picture of four, in the lower row";
    EXPECT_EQ(stream.At(2).uv0.y, 0.5f);

    system->trails = {.enabled = true, .seconds = 1};
    EXPECT_NEAR(Extent(*renderer).size().y, 3 + 0.3f, 0.02f) << "the way of a second, and half the particle";
}

TEST_F(Emission, TrailsFollowAndLinesJoinTheirPoints)
{
    const Ref<TrailRenderer> trail = object->AddComponent<TrailRenderer>();
    trail->time = 1;
    trail->widthMultiplier = 0.2f;
    // One unit per 0.2 seconds makes 5 units in the trail's second, so the tail is near x 5. The
    // wide tolerance allows for a whole step, depending on when an old point is dropped.
    for (int i = 0; i <= 10; ++i) {
        object->transform().SetPosition({static_cast<float>(i), 0, 0});
        FrameLoop::Step(0.2f);
    }
    const Bounds seen = Extent(*trail);
    EXPECT_NEAR(seen.min().x, 6, 1.01f) << "the rest is older than a second";
    EXPECT_EQ(seen.max().x, 10);
    EXPECT_NEAR(seen.size().y, 0.2f, 1e-4f);
    EXPECT_TRUE(trail->bounds().Contains({7, 0, 0}));
    trail->Clear();
    EXPECT_TRUE(Corners(*trail).empty());
    for (int i = 7; i <= 10; ++i) {
        // Points are laid at 7 and 8, then at 10. The last has no neighbour to join, so it draws
        // nothing and the visible trail ends at 8.
        trail->emitting = i != 9;
        object->transform().SetPosition({static_cast<float>(i), 0, 0});
        FrameLoop::Step(0.01f);
    }
    EXPECT_EQ(Extent(*trail).max().x, 8) << "no line leads over a pause";

    const Ref<LineRenderer> line = object->AddComponent<LineRenderer>();
    line->SetPositionCount(3);
    line->SetPositions(std::array{Vector3{0, 0, 0}, Vector3{4, 0, 0}, Vector3{4, 4, 0}});
    line->SetStartColor(Color::Red);
    // Two vertices per point make 6 for three points. The second point lies after 4 of 8 units,
    // hence u 0.5. Closing the loop further down repeats the first point and makes 8.
    EXPECT_EQ(Corners(*line).size(), 6u);
    EXPECT_EQ(stream.At(0).color, Color32(255, 0, 0));
    EXPECT_EQ(stream.At(2).uv0.x, 0.5f);
    line->numCapVertices = line->numCornerVertices = 4;
    EXPECT_NEAR(Extent(*line).min().x, -0.5f, 1e-4f) << "the end is round";
    EXPECT_NEAR(Extent(*line).max().x, 4.5f, 0.05f) << "and so is the corner";
    line->numCapVertices = line->numCornerVertices = 0;
    line->loop = true;
    EXPECT_EQ(Corners(*line).size(), 8u);
    line->useWorldSpace = false;
    EXPECT_NEAR(Extent(*line).center.x, 12, 0.1f);
}

TEST_F(ParticlesTest, APartOfThemTurnsTheOtherWay)
{
    system->Stop(true, true);
    system->rotationOverLifetime = {.enabled = true, .z = 1};
    // A quarter of 400 is 100 on average. The choice is random with a standard deviation of about
    // 8.7, so a tolerance of 30 leaves more than three of them.
    system->main.flipRotation = 0.25f;
    system->Emit(400);
    FrameLoop::RunFor(1);
    const std::vector<Particle> turned = Read();
    EXPECT_NEAR(std::ranges::count_if(turned, [](const Particle& particle) { return particle.rotation.z < 0; }), 100, 30);
}

TEST_F(ParticlesTest, ASeedRepeatsItself)
{
    system->autoRandomSeed = false;
    // Sets the seed before the restart, so the run begins with it, and folds start positions and
    // velocities of 20 particles into one vector that can be compared. Automatic seeds are off, or
    // the given one would not decide the result.
    const auto run = [&](uint32_t seed) {
        system->randomSeed = seed;
        Restart();
        system->Emit(20);
        Vector3 sum;
        for (const Particle& particle : Read()) sum += particle.position + particle.velocity;
        return sum;
    };
    const Vector3 first = run(7);
    EXPECT_EQ(run(7), first);
    EXPECT_FALSE(run(8) == first);
}

TEST_F(ParticlesTest, EffectsComeWithContent)
{
    const RunFolder folder;
    AssetBundle::SetAssetBundleRootPath("bundles/", folder.path + "/");
    // Three particles burst at the start and live 2 seconds without looping. After 1.02 seconds
    // the alpha running from 1 to 0 is about 0.49, and after 2.12 none is left. Both colour limits
    // are the same red, so green is 0 whichever is picked.
    ReplaceFile(folder.path + "/spark",
                R"({"name": "spark", "assets": [{"id": 1, "type": "Template", "names": ["spark"], "objects": [
        {"id": 2, "name": "spark", "components": [{"id": 3, "type": "ParticleSystem", "fields": {
            "main": {"loop": false, "startLifetime": {"constant": 2}, "startColor": {"mode": 2, "colorMin": [1, 0, 0, 1], "color": [1, 0, 0, 1]}},
            "emission": {"rateOverTime": {"constant": 0}, "bursts": [{"count": {"constant": 3}}]},
            "colorOverLifetime": {"enabled": true, "color": {"mode": 1, "gradient": {"alphaKeys": [{"alpha": 1, "time": 0}, {"alpha": 0, "time": 1}]}}}
        }}, {"id": 4, "type": "ParticleRenderer", "fields": {"renderMode": 1}}]}]}]})");
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("spark");
    ASSERT_TRUE(bundle);
    const Ref<GameObject> spark = Instantiate(bundle->LoadAsset("spark", TypeOf<GameObject>()).As<GameObject>().Get());
    const Ref<ParticleSystem> sparks = spark->GetComponent<ParticleSystem>();
    FrameLoop::RunFor(1.02f);
    std::vector<Particle> particles(3);
    ASSERT_EQ(sparks->ReadParticles(particles), 3);
    EXPECT_NEAR(sparks->ColorOf(particles[0]).a, 0.5f, 0.02f);
    EXPECT_EQ(sparks->ColorOf(particles[0]).g, 0);
    FrameLoop::RunFor(1.1f);
    EXPECT_EQ(sparks->particleCount(), 0);
    DestroyNow(spark.Get());
    AssetBundle::UnloadAllAssetBundles(true);
}

TEST_F(ParticlesTest, TreesSwayInTheFirstWind)
{
    const Ref<SwayingTree> tree = object->AddComponent<SwayingTree>();
    const Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
    tree->wind = New<WindAsset>();
    PropertyBlock block;
    tree->ComputeWind();
    renderer->GetPropertyBlock(block);
    EXPECT_EQ(block.GetFloat("_WindEnabled"), 0);
    object->AddComponent<WindZone>()->strength = 0.7f;
    // The block is fetched again after the wind is computed. Its vector holds the direction in the
    // first three parts, here the z axis of an unturned object, and the zone's strength in the
    // fourth.
    tree->ComputeWind();
    renderer->GetPropertyBlock(block);
    EXPECT_EQ(block.GetFloat("_WindEnabled"), 1);
    EXPECT_EQ(block.GetVector("_ST_WindVector"), (Vector4{0, 0, 1, 0.7f}));
}

}
