/*
 * Builds small scenes under one root object and checks how areas, platforms and pipes act on them.
 * The area tests move the static AreaComponent::target and call CommonUpdate by hand, while the
 * platform and pipe tests let FrameLoop::Step run the components. Target, shader keywords, wind
 * and platform rotation are global state, so a test sets what it relies on or compares with the
 * value it found.
 */
#include "host/physics/colliders_2d.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "movement/areas/area_component.h"
#include "movement/areas/area_manager.h"
#include "movement/platforms/movable_platform.h"
#include "support/allocations.h"
#include "support/scoped_manager.h"

#include <gtest/gtest.h>

using namespace host;
using namespace Draxen::Area;
using namespace Draxen::Game;

namespace
{

class SceneComponentsTest : public testing::Test
{
protected:
    ~SceneComponentsTest() override { DestroyNow(root.Get()); }

    Transform& AddNode()
    {
        Transform& node = GameObject::Create("node")->transform();
        node.SetParent(&root->transform());
        return node;
    }

    Ref<GameObject> root = GameObject::Create("root");
};

// Gains a letter whenever an area applies its values and a dash for a return to the default, so a
// needless repetition shows as an extra character.
std::string applied;

class NamedArea : public AreaComponent
{
public:
    char letter = 0;

protected:
    // One static list serves all NamedArea objects, so they compete for the same target.
    AreaList* areaList() override
    {
        static AreaList stack;
        return &stack;
    }
    void ApplyValue(bool) override { applied += letter; }
    void ApplyDefault(bool) override { applied += '-'; }
};

}

TEST_F(SceneComponentsTest, TheAreaEnteredLastAppliesItsValues)
{
    const ScopedManager<Draxen::Manager::AreaManager> manager{Draxen::AppFacade::areaManager};
    for (const auto& [letter, radius] : {std::pair{'A', 10.0f}, {'B', 2.0f}}) {
        GameObject& object = AddNode().gameObject();
        object.AddComponent<CircleCollider2D>()->radius = radius;
        object.AddComponent<NamedArea>()->letter = letter;
    }
    AreaComponent::target = &AddNode();
    // At 5 the target is only in A, at 1 also in B, back at 5 only in A and at 20 in neither: A,
    // B, A, dash.
    for (const float z : {5.0f, 1.0f, 5.0f, 20.0f}) {
        AreaComponent::target->SetPosition({0, 0, z});
        manager->CommonUpdate();
        const Allocations allocations;
        // The update before has applied the change, so this one must neither allocate nor add a
        // letter.
        manager->CommonUpdate();
        EXPECT_EQ(allocations.count(), 0u) << "it runs in every frame";
    }
    EXPECT_EQ(applied, "ABA-");

    const auto area = root->transform().Child(0)->gameObject().GetComponent<NamedArea>();
    int leaves = 0;
    // Switching the area off inside its own leave callback must not report the leaving twice.
    area->actionLeaveArea.Add([&] {
        ++leaves;
        area->SetEnabled(false);
    });
    for (const float z : {5.0f, 20.0f}) {
        AreaComponent::target->SetPosition({0, 0, z});
        manager->CommonUpdate();
    }
    EXPECT_EQ(leaves, 1);
}

TEST_F(SceneComponentsTest, NoDecalsWithinAnAreaThatDisablesThem)
{
    GameObject& object = AddNode().gameObject();
    object.AddComponent<CircleCollider2D>()->radius = 2;
    const auto area = object.AddComponent<DisableDepthDecalArea>();
    AreaComponent::target = &AddNode();
    // Set beforehand, because the first position lies outside the area and expects the keyword on.
    ShaderGlobals::EnableKeyword("_DEPTH_DECAL");
    for (const float x : {5.0f, 1.0f, 5.0f}) {
        AreaComponent::target->SetPosition({x, 0, 0});
        for (int frame = 0; frame < 2; ++frame) area->CommonUpdate();
        EXPECT_EQ(ShaderGlobals::IsKeywordEnabled("_DEPTH_DECAL"), x == 5);
    }
}

TEST_F(SceneComponentsTest, APlatformMovesTheSceneryTheOtherWayAndRestoresTheWind)
{
    float& wind = DynamicBoneSetting::globalWind[DynamicBoneSetting::Weak].power;
    const float calm = wind;
    const auto platform = root->AddComponent<MovablePlatform>();
    platform->aniRoot = &AddNode();
    platform->loopRoot = &AddNode();
    platform->active = true;
    Transform& buoy = AddNode();
    buoy.gameObject().AddComponent<RotateWithPlatform>();
    // Shows the platform aniRoot at rest, so that the movement below starts from there.
    FrameLoop::Step(0.02f);

    platform->aniRoot->SetLocalPosition({0.1f, 0, 0});
    platform->aniRoot->SetLocalEulerAngles({0, 90, 0});
    FrameLoop::Step(0.04f);
    // The scenery moves inversely: (0.1, 0, 0) turned back by 90 degrees is (0, 0, 0.1), negated
    // (0, 0, -0.1), and -90 degrees reads as 270.
    EXPECT_EQ(platform->loopRoot->localPosition(), (Vector3{0, 0, -0.1f}));
    EXPECT_NEAR(platform->loopRoot->localEulerAngles().y, 270, 0.01f);
    EXPECT_NEAR(buoy.eulerAngles().y, 270, 0.01f);
    EXPECT_NEAR(wind, 1.5f, 1e-4f);

    platform->SetEnabled(false);
    EXPECT_EQ(wind, calm);
    EXPECT_EQ(MovablePlatform::platformRotation, Quaternion::Identity);

    // Counted as movement, 100 units in 0.04 seconds would be a speed of 2500 and raise the wind.
    platform->aniRoot->SetLocalPosition({100, 0, 0});
    platform->SetEnabled(true);
    FrameLoop::Step(0.04f);
    EXPECT_EQ(wind, 0) << "it has moved while it was off";
    platform->SetEnabled(false);
}

TEST_F(SceneComponentsTest, APlatformKeepsTheSecondHalfOfTurnedSceneryInItsPlace)
{
    root->transform().SetLocalEulerAngles({0, 137, 0});
    const auto platform = root->AddComponent<MovablePlatform>();
    platform->aniRoot = &AddNode();
    platform->loopRoot = &AddNode();
    platform->loopRoot2 = &AddNode();
    platform->loopRoot2->SetLocalPosition({0, 0, 1500});
    platform->active = true;
    FrameLoop::Step(0.04f);
    // At a distance of 1500 a tolerance of 0.01 allows a turning error of about 0.0000067 radians,
    // so rounding in the rotation of 137 degrees shows up here.
    EXPECT_LT(Vector3::Distance(platform->loopRoot2->localPosition(), {0, 0, 1500}), 0.01f);
}

TEST_F(SceneComponentsTest, APipeWrapsItsPieces)
{
    GameObject& column = AddNode().gameObject();
    const auto pipe = column.AddComponent<MovablePipe>();
    pipe->prefab = &AddNode().gameObject();
    pipe->pipeCount = 3;
    pipe->pipeLength = 2;
    pipe->moveSpeed = 30;
    FrameLoop::Step(0.02f);
    FrameLoop::Step(0.02f);
    ASSERT_EQ(column.transform().childCount(), 3);
    // Two steps of 0.02 at speed 30 make 1.2, and the expected heights lie whole piece lengths
    // below that: 1.2 - 2 = -0.8 and 1.2 - 4 = -2.8.
    EXPECT_NEAR(column.transform().Child(0)->localPosition().y, -0.8f, 1e-4f);
    EXPECT_NEAR(column.transform().Child(2)->localPosition().y, -2.8f, 1e-4f);
}
