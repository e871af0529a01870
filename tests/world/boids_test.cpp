/*
 * Runs flocks frame by frame and checks where the fish are, how many are drawn and what happens
 * when a flock is switched off, hidden or reused. The fixture gives a bare scene with a camera and
 * a recording device, which is enough for the flock itself. The last tests run in the sample game,
 * since they need its quality settings, its player or its camera. Flocks and paths are built by
 * two helpers, and Frames then drives the managers through the normal frame loop.
 */
#include "camera/camera_manager.h"
#include "core/engine/pooled_copy.h"
#include "entities/kinds/fixtures/entity_boids_group.h"
#include "entities/player/entity_main_player.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/device_caps.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/quality/quality_manager.h"
#include "support/allocations.h"
#include "support/clean_log.h"
#include "support/sample_game.h"
#include "world/boids/boids_group.h"
#include "world/boids/boids_manager.h"
#include "world/boids/boids_trace.h"
#include "world/boids/simple_fish_ai.h"

using namespace Draxen;
using namespace Draxen::Boids;

namespace
{

// The step is fixed, so 30 frames are one second of game time however long the test takes.
void Frames(int count)
{
    while (count-- > 0) FrameLoop::Step(1 / 30.0f);
}

Ref<BoidsGroup> AddFlock(GameObject& object, int count)
{
    const Ref<BoidsGroup> flock = object.AddComponent<BoidsGroup>();
    // The component is switched off while its fields are filled in, so that enabling it again
    // starts the flock with this count, mesh and material. Tests that change such fields later
    // follow the same order.
    flock->SetEnabled(false);
    flock->count = count;
    flock->settings.targetSize = 4;
    flock->mesh = Mesh::Primitive(Primitive::Cube);
    flock->material = New<Material>(Shader::Find("Standard").Get());
    // The recorded draws are looked up by this name.
    flock->material->name = "scales";
    flock->SetEnabled(true);
    return flock;
}

Ref<BoidsTrace> AddSquarePath(GameObject& object)
{
    const Ref<BoidsTrace> path = object.AddComponent<BoidsTrace>();
    // A square with sides of 25, since x runs from -12 to 13 and z from 10 to 35. The points count
    // as they stand and aren't moved by the object's own position. The lengths are written by hand
    // and must match the points.
    path->points = {{-12, 0, 10}, {-12, 0, 35}, {13, 0, 35}, {13, 0, 10}};
    path->sectionLength = {25, 25, 25, 25, 0};  // one more than it needs
    path->totalLength = 100;
    return path;
}

/// A camera at the origin, and an object 30 metres in front of it.
struct Flocks : testing::Test {
    CleanLog log;
    Ref<GameObject> eye = GameObject::Create("eye"), school = GameObject::Create("school");

    Flocks()
    {
        Manager::CameraManager::SetWorldCamera(eye->AddComponent<Camera>().Get());
        school->transform().SetPosition({0, 0, 30});
        // Single draws are kept only at this level, and the tests query them. The level and the
        // thread count are process-wide, so the destructor puts both back.
        RecordingDevice::Get().level = RecordingDevice::Level::Draws;
    }
    ~Flocks() override
    {
        DestroyNow(eye.Get());
        DestroyNow(school.Get());
        Jobs::SetThreads(0);
        RecordingDevice::Get().level = RecordingDevice::Level::Counts;
    }
};

}

TEST_F(Flocks, MoveAlikeWithAndWithoutThreads)
{
    // The bits of kind choose the variant: 1 is flat, 2 is landspace, and 4 adds a path and picks
    // the second shape. Kind 5, for example, is a flat flock on a path.
    for (int kind = 0; kind < 8; ++kind) {
        std::vector<Vector3> results[2];
        for (const int threads : {0, 3}) {
            Jobs::SetThreads(threads);
            // Each run gets a new object, so both thread counts start from the same state. The
            // positions must then match exactly, which rules out results that depend on the order
            // in which jobs finish.
            const Ref<GameObject> object = GameObject::Create("flock");
            object->transform().SetPosition({0, 0, 30});
            if (kind & 4) AddSquarePath(*object);
            const Ref<BoidsGroup> flock = AddFlock(*object, 300);
            flock->flatGroup = kind & 1, flock->landspace = kind & 2, flock->shape = BoidsShape(kind >> 2);
            flock->targetLength = 20, flock->settings.turnSpeed = 5;
            Frames(30);
            results[threads > 0] = flock->boids().pos;
            for (const Vector3 position : flock->boids().pos) ASSERT_LT(Vector3::Distance(position, flock->boidsPosition), 40);
            if (flock->flatGroup) EXPECT_EQ(flock->boids().pos[7].y, 0);
            DestroyNow(object.Get());
        }
        EXPECT_EQ(results[0], results[1]) << kind;
    }
}

TEST_F(Flocks, MayBeDisabledInAnyPhase)
{
    Jobs::SetThreads(2);
    const Ref<BoidsGroup> flock = AddFlock(*school, 2000);
    AddFlock(*school, 10);  // keeps the phases running
    BoidsManager& manager = BoidsManager::instance();
    const std::array phases{&BoidsManager::BoidsUpdateJobSetup, &BoidsManager::BoidsDrawJobSetup, &BoidsManager::BoidsDraw};
    // Half of stop names the phase after which the flock is disabled, and its lowest bit tells
    // whether it is enabled again at once. With stop at 3 that is after the draw setup, off and
    // on. The later phases still run and must cope with the change.
    for (size_t stop = 0; stop < 2 * phases.size(); ++stop) {
        for (size_t phase = 0; phase < phases.size(); ++phase) {
            (manager.*phases[phase])();
            if (phase != stop / 2) continue;
            flock->SetEnabled(false);
            flock->SetEnabled(stop % 2);
        }
        // Holds for the flock that was enabled again too: it must not draw from work begun before
        // it was switched off. One whole frame brings back all 2000.
        EXPECT_EQ(flock->lod0DrawCount, 0);
        flock->SetEnabled(true);
        Frames(1);
        EXPECT_EQ(flock->lod0DrawCount, 2000);
    }
}

TEST_F(Flocks, ThinOutWithDistanceAndDrawInEvenBatches)
{
    const Ref<BoidsGroup> flock = AddFlock(*school, 1200);
    // Asked for before the frame, because the box read below is worked out while the flock
    // updates.
    flock->needBounds = true;
    Frames(1);
    const auto draws = RecordingDevice::Get().Draws({.material = "scales"});
    ASSERT_EQ(draws.size(), 3u);
    // The 1200 fish are split evenly, so the last of the three draws also has 400 and isn't a
    // small remainder.
    EXPECT_EQ(draws[2].instances, 400);
    EXPECT_TRUE(flock->GetBoidsBounds().Contains(flock->boids().pos[5]));
    // The drawn matrix must face the way the fish swims, or it would appear to slide sideways.
    const Vector3 ahead = flock->boids().matrices[5].rotation() * Vector3::Forward;
    EXPECT_GT(Vector3::Dot(ahead, flock->boids().heading[5]), 0.99f);

    // The flock is centred 30 metres from the camera, so limits of 28 and 32 cut through it and
    // each of the three levels gets some fish.
    flock->lodOn = true, flock->lod1Dist = 28, flock->lod2Dist = 32;
    Frames(1);
    EXPECT_TRUE(flock->lod0DrawCount > 0 && flock->lod1DrawCount > 0 && flock->lod2DrawCount > 0);
    BoidsManager::BoidsDrawInfo info;
    BoidsManager::instance().CollectBoidsDrawInfo(info);
    // A cube has 12 triangles, and fish at the farther levels are counted as well.
    EXPECT_EQ(info.drawTriangles, 1200 * 12);
    {
        // The frames above have already grown the buffers, so the two setup phases must get by
        // without a single heap allocation. The block ends the counting before the next frame.
        const Allocations allocations;
        BoidsManager::instance().BoidsUpdateJobSetup();
        BoidsManager::instance().BoidsDrawJobSetup();
        EXPECT_EQ(allocations.count(), 0u);
    }

    flock->cullDistance = 30;  // counts as 50
    for (const auto& [distance, count] : {std::pair{44.0f, 1200}, {48.0f, 471}, {50.0f, 0}}) {
        // The camera stays at the origin, so z is the distance. At 44 the flock is complete, at 48
        // it has thinned to 471, and at 50 nothing is left.
        school->transform().SetPosition({0, 0, distance});
        Frames(1);
        EXPECT_EQ(flock->currentCount, count);
    }
}

TEST_F(Flocks, AreSeenAndHiddenThroughTheirEntity)
{
    const auto entity = Make<Entites::EntityBoidsGroup>(school.Get());
    EXPECT_FALSE(entity->CheckIsVisiable({}, Vector3::Forward)) << "without a flock";

    const Ref<BoidsGroup> flock = AddFlock(*school, 300);
    ASSERT_TRUE(entity->BindBoidsInstance(flock.Get()));
    EXPECT_FALSE(entity->CheckIsVisiable({}, Vector3::Forward)) << "without a box";
    // The box only exists after a frame with bounding switched on, which is why the check before
    // it fails although a flock is bound.
    entity->SetEnableBounding(true);
    Frames(1);
    const Bounds box = entity->GetBoundingVolume();
    const float middle = box.center.z, depth = box.extents.z;
    // The eyes stand before, inside and behind the box, on the line through its centre, and look
    // forward. From outside the distance is to the near face, from the centre it is to the far
    // face, and with the box behind the eye the answer is -1.
    const Vector3 eyes[] = {{box.center.x, box.center.y, 0}, box.center, {box.center.x, box.center.y, middle + 2 * depth}};
    const float distances[] = {middle - depth, depth, -1};
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(entity->CheckVisiableDis(eyes[i], Vector3::Forward), distances[i], 0.01f) << i;

    EXPECT_TRUE(entity->CheckIsVisiable(eyes[0], Vector3::Forward));
    Manager::CameraManager::SetWorldCamera(nullptr);
    // Visibility is worked out during the frame, so a changed camera or flag needs one frame
    // before it can be checked.
    Frames(1);
    EXPECT_FALSE(entity->CheckIsVisiable(eyes[0], Vector3::Forward)) << "there is no camera";
    Manager::CameraManager::SetWorldCamera(eye->GetComponent<Camera>().Get());
    Frames(1);
    entity->SetVisiable(false);
    Frames(1);
    EXPECT_EQ(flock->lod0DrawCount, 0);
    EXPECT_FALSE(entity->CheckIsVisiable(eyes[0], Vector3::Forward)) << "there is no other flock to draw";
}

TEST_F(Flocks, CountBeyondSixteenBits)
{
    const Ref<BoidsGroup> flock = AddFlock(*school, 40000);
    // Tiny cells spread the fish over very many of them. Both the 40000 fish and the cell count go
    // past 32767, the largest signed 16-bit number, so an index of that type would turn negative.
    flock->settings.cellSize = 0.01f;
    Frames(1);
    EXPECT_GT(flock->boids().cells.size(), 32768u);
    EXPECT_EQ(flock->lod0DrawCount, 40000);
}

TEST_F(Flocks, KeepOutOfObstaclesAndNeedAPathWithALength)
{
    const Ref<BoidsObstacle> rock = school->AddComponent<BoidsObstacle>();
    // The obstacle sits at the centre of the flock, and its radius is set while it is off so that
    // enabling it takes the new value.
    rock->SetEnabled(false), rock->radius = 15, rock->SetEnabled(true);
    const Ref<BoidsGroup> flock = AddFlock(*school, 1);
    // With quick turns the single fish gets out within three seconds, and no neighbours push it
    // further. It should end up near the surface, 15 from the centre.
    flock->settings.turnSpeed = 100;
    Frames(90);
    EXPECT_NEAR(Vector3::Distance(flock->boids().pos[0], flock->boidsPosition), 15, 2);

    // This path has no points and so no length to divide by. A flock that depends on it must show
    // no fish.
    school->AddComponent<BoidsTrace>();
    flock->SetEnabled(false), flock->shape = BoidsShape::Trace, flock->SetEnabled(true);
    Frames(2);
    EXPECT_EQ(flock->currentCount, 0);
}

TEST_F(Flocks, SlowDownInTheZonesOfTheirPath)
{
    const Ref<BoidsTrace> path = AddSquarePath(*school);
    // The fourth component of from is the distance along the path. A zone ends where the next one
    // begins, so the first runs from 90 across the start to 40 and the second from 40 to 90.
    path->speedModels = {{.from = {0, 0, 0, 90}, .factor = 0.5f}, {.from = {0, 0, 0, 40}, .factor = 3}};
    path->RefreshAllSpeedModelRange();
    EXPECT_TRUE(path->speedModels[0].to == 40 && path->speedModels[1].to == 90);
    // The point lies just outside the second corner, which is 25 along the path.
    EXPECT_NEAR(path->RelocatePoint({-13, 0, 36}).w, 25, 0.5);
    Frames(30);
    // The path starts inside the first zone. The factor doesn't jump to 0.5 but eases towards it:
    // 0.7 is 60 percent of the way from 1 after one second.
    EXPECT_NEAR(path->speedFactor(), 0.5 + 0.5 * 0.4, 0.02);
    for (const bool shown : {false, true}) school->SetActive(shown);
    EXPECT_EQ(path->EvaluatePosition(), path->points[0]) << "where the path begins anew, not where it was hidden";
}

TEST_F(Flocks, APathThatDoesNotLoopEndsOnce)
{
    const Ref<BoidsTrace> path = AddSquarePath(*GameObject::Create("path"));
    path->loop = false;
    // Fast enough to cover the 100 of the path within a few frames. The many frames left over
    // would show an end that is reported again.
    path->moveSpeed = 1000;
    int ends = 0;
    path->onPathEnd.Add([&] { ++ends; });
    Frames(30);
    EXPECT_EQ(ends, 1);
}

TEST_F(Flocks, SimpleFishStayAroundTheirOrigin)
{
    const Ref<SimpleFishAI> pond = school->AddComponent<SimpleFishAI>();
    Transform& fish = GameObject::Create("fish")->transform();
    fish.SetParent(&school->transform(), false);
    fish.SetLocalPosition({1, 0, 0});
    // The second entry has no transform, and the update must pass over it.
    pond->fishes = {{&fish, 2}, {}};
    pond->followWeight = 1;
    // With the parent turned, local and world axes differ. A heading that mixed them up would fail
    // the last check, which compares world positions with the world forward.
    school->transform().SetLocalEulerAngles({0, 90, 0});
    Frames(300);
    EXPECT_TRUE(fish.localPosition().Length() < 5 && fish.localPosition() != Vector3::Right);
    const Vector3 before = fish.position();
    Frames(2);
    EXPECT_GT(Vector3::Dot((fish.position() - before).Normalized(), fish.forward()), 0.99f) << "it swims ahead, not sideways";
}

TEST_ALONE(SampleGame, AFlockIsAsLargeForTheNextOwner)
{
    AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
    // Set before the flock is made, since the scale is applied when it starts: 600 becomes 300.
    AppFacade::qualityManager->current->sceneCount.fishCountScale = 0.5f;
    const Ref<GameObject> school = GameObject::Create("school");
    const Ref<BoidsGroup> flock = AddFlock(*school, 600);
    PooledCopy::Note(*school);
    flock->active = false;
    // Shelving puts back what Note recorded, so active is true again. The count must still be 300
    // after the object returns, since scaling it a second time would leave 150.
    PooledCopy::Shelve(*school, nullptr, true);
    school->SetActive(true);
    EXPECT_TRUE(flock->count == 300 && flock->active);
}

TEST_ALONE(SampleGame, AFlockMakesADetourToThePlayer)
{
    const Ref<BoidsTrace> path = AddSquarePath(*GameObject::Create("path"));
    path->followPlayer = true;
    // The player stands 30 from the nearest side of the square, well off the path.
    Run("dz.me:standAt(Vector4(0, 0, -20, 0))");
    Play(8);
    EXPECT_LT(Vector3::Distance(path->EvaluatePosition(), AppFacade::me()->positionAgent->position()), 0.1f);
    const float offset = path->current().offset;
    // The player is now beyond the allowed distance, so the path's position heads back. The
    // offset, its progress along the square, stands still until it has returned and then grows
    // again.
    path->followPlayerDistance = 10;
    Play(2);
    EXPECT_EQ(path->current().offset, offset) << "the path waits for its return";
    Play(6);
    EXPECT_GT(path->current().offset, offset);
}

TEST_ALONE(SampleGame, AFlockDrawsIndirectlyOnceThePyramidIsThere)
{
    // The indirect way of drawing needs a device that can do it, and a depth drawer on the camera.
    // One is added only if the game has none yet.
    DeviceCaps::current() = DeviceCaps::Full();
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!HizDepthDrawer::main) camera->gameObject().AddComponent<HizDepthDrawer>();
    HizDepthDrawer::enableDepthSampling = true;
    const Ref<GameObject> school = GameObject::Create("school");
    school->transform().SetPosition(camera->transform().TransformPoint({0, 0, -30}));
    const Ref<BoidsGroup> flock = AddFlock(*school, 600);
    BoidsManager::enableOcclusion = true;
    // The pyramid isn't ready on the first frame, so the flock gets a few before the mode is
    // checked.
    Frames(3);
    ASSERT_TRUE(BoidsRenderer::indirectInstancingOn);
    EXPECT_EQ(flock->lod0DrawCount, 0) << "all behind the camera";

    school->transform().SetPosition(camera->transform().TransformPoint({0, 0, 30}));
    // The flock has jumped 60 metres, so its targets are set anew around the new place.
    flock->ResetTargets();
    Frames(1);
    const PropertyValues& kernel = HizDepthDrawer::gpuCullingCS()->numbers;
    EXPECT_EQ(kernel.GetInt("_InstanceCount"), 600);
    EXPECT_NEAR(kernel.GetVector("_InstanceSize").x, 0.554, 0.001);

    // Switches the flock off late in the frame, after its update but before rendering. With
    // nothing left to cull, the pyramid must already be off when the frame ends. The hook is
    // removed again because it refers to a local variable.
    const int hook = FrameLoop::AddHook(FramePoint::BeforeRender, 0, [&] { flock->SetEnabled(false); });
    Frames(1);
    FrameLoop::RemoveHook(hook);
    EXPECT_FALSE(HizDepthDrawer::main->hizDepthActive());
}
