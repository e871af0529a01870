/*
 * Exercises instanced crowd animation from the baked clip file up to the draws that reach the
 * recording device. The fixture writes a scene configuration and a bake for the prefab "fern", and
 * items join the shared manager when they are initialised. A test then either runs the manager's
 * late update, steps a frame and checks the instance counts, or drives a single item's clock by
 * hand. Manager, mesh, material and the last placed object are shared fixture state, so the order
 * of calls within a test matters.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/instancing/anim_instancing_mgr.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/transform.h"
#include "resources/pack/crowd_source.h"
#include "support/allocations.h"
#include "support/largest_allocation.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"

#include <gtest/gtest.h>

using namespace Draxen;
using namespace Draxen::AnimationInstancing;

namespace
{

/// Three clips of 31 frames at 10 a second, which loop, go to and fro, and play once.
std::string BakeFile()
{
    // The order fixes the clip indices used below: 0 loops, 1 goes to and fro, 2 plays once. With
    // 31 frames the last one is frame 30, reached after 3 seconds.
    return Pack::CrowdSource{.clips = {{"a_idle01", 31, 10, 2}, {"a_idle02", 31, 10, 4}, {"bow", 31, 10, 1}}}.Bake();
}

// Two kinds of damage are tried at each position: the file cut off there, and the byte there
// replaced by 0xFF. A cut must throw std::out_of_range, even the empty file at i = 0, while a
// changed byte may also load. An exception of another type escapes the catch and fails the test.
TEST(AnimationBake, DamagedAtAnyByteFailsOrLoads)
{
    const std::string whole = BakeFile();
    // Measures from here on, so a damaged count that makes the reader reserve a huge buffer before
    // it reaches the end of the data shows up.
    const LargestAllocation largest;
    for (size_t i = 0; i < whole.size(); ++i) {
        EXPECT_THROW(ReadAnimationBake(whole.substr(0, i)), std::out_of_range);
        try {
            // A changed file that still loads has created textures, which would otherwise pile up
            // over the iterations.
            for (const auto& texture : ReadAnimationBake(std::string(whole).replace(i, 1, "\xFF")).boneTexture)
                DestroyNow(texture.Get());
        } catch (const std::out_of_range&) {}
    }
    EXPECT_LT(largest.bytes(), 1u << 20);  // the host's tables may grow meanwhile
}

// The camera sits on the scene object at the origin and looks along +z, so items at positive z are
// in view and those at negative z are behind it.
struct Crowd : testing::Test {
    LoadedContent content;
    ScopedManager<AnimInstancingMgr> manager{AppFacade::animInstancingManager};
    Ref<GameObject> scene = GameObject::Create("Scene");
    Ref<Mesh> mesh = New<Mesh>();
    Ref<Material> material = New<Material>(Shader::Find("Standard").Get());
    Ref<GameObject> placed;

    Crowd()
    {
        // "meadow" is also set as the current scene below, and "fern" is the name the tests pass
        // to Init. The totalCount of 2 limits the visible instances of the batch.
        content.Write("adapter/prefabs/animintancingdata.asset", R"("type": "Draxen.AnimationInstancing.AnimationSceneData",
            "isUsingAnimInstancing": true, "sizeArray": [{"sceneName": "meadow", "prefabInstancingArray": [
                {"prefabName": "fern", "animPath": "fern.bytes", "totalCount": 2, "rotateControlData": {"rotateType": 2, "rotateSpeed": 10},
                 "floatControlData": {"floatType": 1, "positionOffset": [1, 1, 0], "posFrequency": 2}}]}])");
        content.Write("fern.bytes", R"("type": "Host.TextAsset")");
        content.res->LoadAsset<TextAsset>("fern.bytes", -1)->SetText(BakeFile());
        content.res->sceneName = "meadow";
        mesh->SetVertices(std::vector<Vector3>{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
        mesh->SetTriangles(std::vector{0, 1, 2});
        // Each vertex hangs on bone 0 with 0.6 and on bone 1 with 0.4, so bone 0 is the stronger
        // one.
        mesh->boneWeights.assign(3, {{0.6f, 0.4f}, {0, 1}});
        Manager::CameraManager::SetWorldCamera(scene->AddComponent<Camera>().Get());
    }
    ~Crowd() override
    {
        // The placed objects go with the scene, their parent. What a test creates outside it, or
        // replaces in `material`, the test must destroy itself.
        for (Object* object : std::initializer_list<Object*>{scene.Get(), mesh.Get(), material.Get()}) DestroyNow(object);
    }
    // The result may be dropped, because the item stays registered until Unregister or the
    // unloading of the scene. Mesh and material are taken as they are at the call, so a test can
    // swap them between two items.
    Held<AnimInstancingItem> Place(float z)
    {
        placed = GameObject::Create("Fern");
        placed->transform().SetParent(&scene->transform());
        placed->transform().SetLocalPosition({0, 0, z});
        const auto skin = placed->AddComponent<SkinnedMeshRenderer>();
        skin->sharedMesh = mesh;
        skin->SetSharedMaterial(material.Get());
        const auto item = Make<AnimInstancingItem>();
        item->Init(*placed, "fern", "");
        return item;
    }
    // Runs one frame of 0.02 seconds, which also advances the animations, and returns the instance
    // count of each draw with a mesh. Recording must be on before the late update, and the draws
    // are read before the old level is put back.
    std::vector<int> InstancesByDraw()
    {
        RecordingDevice& device = RecordingDevice::Get();
        const auto level = std::exchange(device.level, RecordingDevice::Level::Draws);
        manager->CommonLateUpdate();
        FrameLoop::Step(0.02f);
        std::vector<int> instances;
        for (const DrawRecord& draw : device.Draws()) {
            if (draw.mesh != 0) instances.push_back(draw.instances);
        }
        device.level = level;
        return instances;
    }
};

TEST_F(Crowd, VisibleItemsShareOneDrawUntilTheSceneIsLeft)
{
    const auto behind = Place(-10);
    Place(-12);
    EXPECT_TRUE(InstancesByDraw().empty());
    Place(10);
    behind->Unregister();  // the idle batch has other users
    Place(12);
    // Three items are registered, at -12, 10 and 12, but only the two in view count.
    EXPECT_EQ(InstancesByDraw(), std::vector{2});
    // The weights 0.6 and 0.4 are reduced to the stronger bone: it gets the full weight 1, and the
    // second slot holds -0.1 instead of 0.4.
    EXPECT_EQ(mesh->colors()[0].r, 1);
    EXPECT_EQ(mesh->colors()[0].g, -0.1f);
    // With three visible items the whole batch is left out, not just the surplus one.
    const auto third = Place(14);
    EXPECT_TRUE(InstancesByDraw().empty());  // beyond the capacity
    third->Unregister();
    EXPECT_EQ(InstancesByDraw(), std::vector{2});

    EXPECT_TRUE(manager->IsUseInstancing());
    manager->SetServerSwitch(false);
    EXPECT_FALSE(manager->IsUseInstancing());

    // The handle turns false once its texture is destroyed, which shows that unloading the scene
    // frees the bake.
    const auto texture = manager->FindAnimationInfo("fern.bytes")->boneTexture.at(0);
    manager->OnSceneUnLoaded();
    EXPECT_TRUE(InstancesByDraw().empty());
    EXPECT_FALSE(texture);
    // The server switch is still off here, and Destroy must forget it.
    manager->Destroy();
    EXPECT_TRUE(manager->IsUseInstancing()) << "after a restart";
}

// The bones of both skins form one list without duplicates: root is 0 and stalk is 1. The leaf's
// stronger bone is index 0 of its own list, which is stalk, so its vertices must store 1.
TEST_F(Crowd, ASkinFindsItsBonesAmongThoseOfTheWholeObject)
{
    const auto tuft = GameObject::Create("Tuft"), root = GameObject::Create("root"), stalk = GameObject::Create("stalk");
    const Ref<Mesh> leaf = Instantiate(mesh.Get());
    const std::pair<Ref<Mesh>, std::vector<Ref<Transform>>> skins[] = {{mesh, {&root->transform(), &stalk->transform()}},
                                                                       {leaf, {&stalk->transform()}}};
    for (const auto& [shape, bones] : skins) {
        const auto part = GameObject::Create("part");
        part->transform().SetParent(&tuft->transform());
        const auto skin = part->AddComponent<SkinnedMeshRenderer>();
        skin->sharedMesh = shape;
        skin->bones = bones;
        skin->SetSharedMaterial(material.Get());
    }
    Make<AnimInstancingItem>()->Init(*tuft, "fern", "");
    EXPECT_EQ(leaf->uvs(2)[0].x, 1) << "its only bone is the second of all";
    EXPECT_EQ(mesh->uvs(2)[0].x, 0);
    // None of these hangs under the scene, so the fixture's destructor would not reach them.
    for (Object* object : std::initializer_list<Object*>{tuft.Get(), root.Get(), stalk.Get(), leaf.Get()}) DestroyNow(object);
}

TEST_F(Crowd, EachMaterialDrawsWithACopyThatEndsWithTheScene)
{
    const Ref<Material> first = material, second = New<Material>(Shader::Find("Standard").Get());
    const auto visit = [&] {
        material = first;
        const auto item = Place(10);
        material = second;
        Place(12);
        Place(14);
        // The mesh is the same, but two materials make two batches: one item with the first, two
        // with the second.
        EXPECT_EQ(InstancesByDraw(), (std::vector{1, 2}));
        const float frame = item->GetGPUSKinData().curFrame;
        InstancesByDraw();
        EXPECT_NE(item->GetGPUSKinData().curFrame, frame);
        manager->OnSceneUnLoaded();
        while (scene->transform().childCount() > 0) DestroyNow(&scene->transform().Child(0)->gameObject());
    };
    const auto livingAfterVisit = [&] {
        visit();
        // A frame passes before the count, so objects whose destruction waits for the end of a
        // frame are gone too.
        FrameLoop::Step(0.02f);
        return ObjectTable::living();
    };
    // The first visit may create things that are kept for good; the second must add nothing to
    // them.
    const size_t living = livingAfterVisit();
    EXPECT_EQ(livingAfterVisit(), living);
    // After a visit `material` refers to the second one, which the destructor destroys, so the
    // first has to go here.
    DestroyNow(first.Get());
}

TEST_F(Crowd, WithoutInstancingAnObjectPlaysTheClipOfTheWind)
{
    // The switch must be off before Init, which then leaves the object to its own ClipPlayer.
    manager->SetServerSwitch(false);
    placed = GameObject::Create("Fern");
    placed->transform().SetParent(&scene->transform());
    const auto player = placed->AddComponent<ClipPlayer>();
    for (const char* name : {"a_idle01", "a_idle02"}) {
        const auto clip = New<AnimationClip>();
        // At 500 seconds the clip cannot end during the test.
        clip->SetCurve("", "Transform", "localScale.x", AnimationCurve::Linear(0, 1, 500, 2));
        player->AddClip(clip.Get(), name);
    }
    const auto item = Make<AnimInstancingItem>();
    item->Init(*placed, "fern", "");
    EXPECT_FALSE(item->IsReady());
    for (const auto& [wind, clip] : {std::pair{WindLevel::Wind1, "a_idle02"}, {WindLevel::NoWind, "a_idle01"}}) {
        manager->OnWindLevelChanged(wind);
        // 60 steps of 0.02 make 1.2 seconds, enough for the fade to lift the new clip's weight
        // above 0.9.
        for (int frame = 0; frame < 60; ++frame) FrameLoop::Step(0.02f);
        EXPECT_TRUE(player->IsPlaying(clip));
        EXPECT_GT(player->State(clip)->weight, 0.9f);
    }
    // No check follows: an item that is not ready merely has to get through hiding, an update and
    // leaving.
    item->isVisible = false;
    manager->CommonLateUpdate();
    item->Unregister();
}

TEST_F(Crowd, AnObjectWithoutBonesIsDrawnWhereItsClipMovesIt)
{
    placed = GameObject::Create("Mill");
    placed->transform().SetParent(&scene->transform());
    placed->transform().SetLocalPosition({0, 0, 10});
    const auto sail = GameObject::Create("Sail");
    sail->transform().SetParent(&placed->transform());
    sail->transform().SetLocalPosition({});
    sail->AddComponent<MeshFilter>()->sharedMesh = mesh;
    const auto renderer = sail->AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(material.Get());
    const auto player = placed->AddComponent<ClipPlayer>();
    const auto clip = New<AnimationClip>();
    clip->SetCurve("Sail", "Transform", "localPosition.x", AnimationCurve::Linear(0, 1, 5, 2));
    player->AddClip(clip.Get(), "a_idle01");
    const auto item = Make<AnimInstancingItem>();
    item->Init(*placed, "fern", "");
    // With the ordinary renderer off, the single draw counted next is the instanced one.
    EXPECT_FALSE(renderer->enabled());
    EXPECT_EQ(InstancesByDraw(), std::vector{1});
    // The curve climbs from 1 to 2 in 5 seconds. All 21 frames make 0.42 seconds, so x is about
    // 1.08 at full speed; exactly 1 would mean a clip stuck at its start.
    for (int i = 0; i < 20; ++i) InstancesByDraw();
    EXPECT_GT(sail->transform().localPosition().x, 1);
    item->Unregister();
    EXPECT_TRUE(InstancesByDraw().empty());
}

TEST_F(Crowd, ThePassesAllocateNothing)
{
    Place(10);
    Place(12);
    // The first frames may allocate buffers that are kept. The last step comes after the count is
    // read, so its own allocations do not matter.
    for (int frame = 0; frame < 3; ++frame) InstancesByDraw();
    const Allocations allocations;
    manager->CommonLateUpdate();
    EXPECT_EQ(allocations.count(), 0u);
    FrameLoop::Step(0.02f);
}

TEST_F(Crowd, ItemsFloatTurnWrapTheirClipsAndFollowTheWind)
{
    const auto item = Place(10);
    // A rotateSpeed of 10 over 1 second gives 10 degrees about y.
    item->UpdateAnimation(1, WindLevel::NoWind);
    EXPECT_NEAR(placed->transform().localEulerAngles().y, 10, 1e-2);
    EXPECT_NEAR((placed->transform().localPosition() - Vector3{0, 0, 10}).Length(), 1, 1e-4);

    // At 10 frames a second, one second takes frame 22 to 32, which is 2 past the last frame, 30.
    // The loop goes on at 2, the to-and-fro clip turns back to 28, and the single play stays at 30
    // and pauses.
    for (const auto& [clip, frame] : {std::pair{0, 2.0f}, {1, 28}, {2, 30}}) {
        item->PlayAnimation(clip);
        GPUSkinData clock = item->GetGPUSKinData();
        clock.curFrame = 22;
        item->SetGPUSKinData(clock);
        item->UpdateAnimation(1, WindLevel::NoWind);
        EXPECT_EQ(item->GetGPUSKinData().curFrame, frame);
        EXPECT_EQ(item->IsPause(), clip == 2);
    }
    manager->OnWindLevelChanged(WindLevel::Wind1);
    // A quarter of a second brings the progress to 0.5, so the fade set off by the wind lasts half
    // a second. It also has to start from the paused last clip.
    item->UpdateAnimation(0.25f, WindLevel::Wind1);
    EXPECT_EQ(item->GetGPUSKinData().aniIndex, 1);
    EXPECT_EQ(item->GetGPUSKinData().transitionProgress, 0.5f);
    // The index changes with the call itself; only the fade needs updates.
    manager->OnWindLevelChanged(WindLevel::Wind2);
    EXPECT_EQ(item->GetGPUSKinData().aniIndex, 2);

    item->CrossFade("a_idle02", 1);
    // A pause freezes the fade as well as the clip: the first half second leaves the progress at
    // 0, the one after Resume brings it to 0.5.
    item->Pause();
    item->UpdateAnimation(0.5f, WindLevel::Wind2);
    EXPECT_EQ(item->GetGPUSKinData().transitionProgress, 0);
    item->Resume();
    item->UpdateAnimation(0.5f, WindLevel::Wind2);
    EXPECT_EQ(item->GetGPUSKinData().transitionProgress, 0.5f);
    // An unknown name keeps clip 1 but ends the running fade.
    item->PlayAnimation("unknown");
    EXPECT_EQ(item->GetGPUSKinData().aniIndex, 1);
    EXPECT_FALSE(item->GetGPUSKinData().isInTransition);
    item->Stop();
    // After Stop the item is back at clip 0, even though the update still passes Wind2.
    item->UpdateAnimation(0.1f, WindLevel::Wind2);
    EXPECT_EQ(item->GetGPUSKinData().aniIndex, 0);
    item->ResetTransform();
    EXPECT_EQ(placed->transform().localPosition(), (Vector3{0, 0, 10}));
    // Comes last because Place makes `placed` refer to the new object.
    EXPECT_EQ(Place(12)->GetGPUSKinData().aniIndex, 0) << "the storm has ended with its scene";
}

}
