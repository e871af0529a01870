/*
 * Checks the fishing line and the thrown bouquet by letting them play at a fixed frame rate. Init
 * hangs a line from the model's tip; a cast takes its end to a target, where it floats and calls
 * back once, and reeling in brings it back to idle. Fish, scripts and a moved model disturb this
 * cycle, and the tests look at the particles, the rod's bones and the control type afterwards. The
 * same rod goes through several casts or lines, so no state may leak from one into the next.
 */
#include "app/const/res_const.h"
#include "entities/managers/entity_manager.h"
#include "host/particles/line_renderers.h"
#include "host/render/skinned_mesh_renderer.h"
#include "movement/rope/fish_rod_component.h"
#include "movement/throwing/wedding_bouquet_throwable_component.h"
#include "support/allocations.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"

using namespace host;
using namespace Draxen::PhysicRod;
using Draxen::PhysicThrowable::WeddingBouquetThrowableComponent;

namespace
{

class RopeTest : public testing::Test
{
protected:
    RopeTest()
    {
        // The files name only a type, so the rod works with that type's default values.
        LoadedContent::Write("adapter/prefabs/physicroddata.asset", R"("type": "Draxen.PhysicRod.FishRodData")");
        LoadedContent::Write("shader/materials/fishropemat.mat", R"("type": "Host.Material")");
        GameObject::Create("HP_firstPoint")->transform().SetParent(&model->transform());
        Transform& tip = GameObject::Create("HP_lastPoint")->transform();
        tip.SetParent(&model->transform());
        // The tip is sqrt(9 + 4) = 3.6 from the grip, a length that the bending test relies on.
        tip.SetLocalPosition({0, 3, 2});
    }
    ~RopeTest() override
    {
        // The rod goes first, while the model it hangs from still exists.
        rod->Destroy();
        DestroyNow(model.Get());
    }

    void Play(float seconds)
    {
        for (int frames = Mathx::RoundToInt(seconds * 60); frames > 0; --frames) {
            FrameLoop::Step(1.0f / 60);
            // Plays the part of the game loop: neither component is updated by FrameLoop::Step in
            // these tests.
            rod->LateUpdate();
            bouquet->Update();
        }
    }

    LoadedContent content;
    ScopedManager<Draxen::Manager::EntityManager> entities{Draxen::AppFacade::entityManager, false};
    Ref<GameObject> model = GameObject::Create("rod");
    Held<FishRodComponent> rod = Make<FishRodComponent>();
    Held<WeddingBouquetThrowableComponent> bouquet = Make<WeddingBouquetThrowableComponent>();
};

}

TEST_F(RopeTest, TheBeginLengthDecidesTheParticles)
{
    // Two particles are the least, for the two ends. At the density of the 1.1 line a length of 10
    // would need well over 30, so the count is held at 20.
    for (const auto& [length, count] : {std::pair{0.0f, 2u}, {1.1f, 5u}, {10.0f, 20u}}) {
        rod->Init(&model->transform(), length, 0, true);
        EXPECT_EQ(rod->ropeComp().particles().size(), count);
    }
}

TEST_F(RopeTest, ACastLandsOnceAndIsReeledIn)
{
    int splashes = 0;
    rod->OnInWaterCallBack = [&] { ++splashes; };
    rod->Init(&model->transform(), 1.1f, 0, true);
    // The same line is cast three times without a new Init. The reel time goes down to 0, which
    // must bring the line in at once rather than upset the sum.
    for (const float reelTime : {1.0f, 0.1f, 0.0f}) {
        rod->SetRopeThrow({0, 0, 14}, 5);
        Play(3);
        EXPECT_EQ(rod->controlType(), CONTROL_TYPE::IN_WATER);
        // Reads the count and sets it back to 0, so that each round must bring exactly one splash
        // of its own.
        EXPECT_EQ(std::exchange(splashes, 0), 1);
        EXPECT_NEAR(rod->ropeComp().particles().back().position.y, 0, 0.05f);

        const Allocations allocations;
        rod->LateUpdate();
        EXPECT_EQ(allocations.count(), 0u);

        Play(3);  // until the line lies still
        const auto particles = rod->ropeComp().particles();
        // The position is kept by value, because the particles go on moving and are compared with
        // it below.
        const Vector3 middle = particles[particles.size() / 2].position;
        for (const bool straight : {true, false}) {
            rod->SetRopeToStraightLine(straight);
            Play(1.5f);
            // Pulled straight, the middle must leave its place by at least 0.2; let loose again,
            // it must sag back to within 0.2 of it.
            EXPECT_EQ(Vector3::Distance(particles[particles.size() / 2].position, middle) < 0.2f, !straight) << reelTime;
        }
        Play(3);

        rod->SetRopeBack(1, reelTime);
        Play(4);
        EXPECT_EQ(rod->controlType(), CONTROL_TYPE::IDLE);
        EXPECT_NEAR(rod->ropeComp().actualRopeLength, 1, 0.05f);
        // The end may swing, but with a line of length 1 it has to hang near the tip at (0, 3, 2).
        EXPECT_LT(Vector3::Distance(rod->ropeComp().particles().back().position, {0, 3, 2}), 1.5f) << reelTime;
    }
}

TEST_F(RopeTest, AWalkersFloatLandsWhereItIsCastAlsoInASlowGame)
{
    rod->Init(&model->transform(), 1.1f, 0, true);
    for (int frame = 0; frame < 112; ++frame) {
        // Twelve frames of 0.2 move the rod 2.4 units, so the line is swinging when it is cast.
        // That speed must not carry the float past 14, nor may the long frames of 0.05 s.
        if (frame < 12) model->transform().Translate({0, 0, 0.2f});
        if (frame == 12) rod->SetRopeThrow({0, 0, 14}, 5);
        FrameLoop::Step(0.05f);
        rod->LateUpdate();
    }
    EXPECT_NEAR(rod->ropeComp().particles().back().position.z, 14, 0.5f);
}

TEST_F(RopeTest, AFloatIsCastAgainOutOfTheWater)
{
    rod->Init(&model->transform(), 1.1f, 0, true);
    rod->SetRopeThrow({0, 0, 14}, 5);
    Play(3);
    const Ref<GameObject> fish = GameObject::Create("fish");
    fish->transform().SetPosition({6, 0, 10});
    rod->SetRopeFishTigh(&fish->transform());
    Play(1);
    DestroyNow(fish.Get());  // it has got away
    Play(0.5f);
    // With the fish gone the float stays where the fish was last, and not at the target of the
    // earlier cast.
    EXPECT_LT(Vector3::Distance(rod->ropeComp().particles().back().position, {6, 0, 10}), 0.1f);
    rod->SetRopeThrow({0, 0, 8}, 5);
    Play(0.4f);
    // The cast starts from the water and not from the tip, and must still rise in an arc.
    EXPECT_GT(rod->ropeComp().particles().back().position.y, 0.8f);
    Play(3);
    EXPECT_EQ(rod->controlType(), CONTROL_TYPE::IN_WATER);
    EXPECT_LT(Vector3::Distance(rod->ropeComp().particles().back().position, {0, 0, 8}), 0.5f);

    // A height of 0 gives no arc. After 0.2 s the float must still be on its way from 8 to 12.
    rod->SetRopeThrow({0, 0, 12}, 0);
    Play(0.2f);
    EXPECT_LT(rod->ropeComp().particles().back().position.z, 11) << "it glides over the water";
    Play(1);

    int splashes = 0;
    rod->OnInWaterCallBack = [&] { ++splashes; };
    rod->SetRopeThrow({0, -2, 8}, 0);  // into a pond below
    Play(2);
    EXPECT_EQ(splashes, 1);
    // The water level is taken from the target of the cast, so it can lie below 0.
    EXPECT_NEAR(rod->ropeComp().particles().back().position.y, -2, 0.05f);
}

TEST_F(RopeTest, AFishBendsTheRodWithoutStretchingIt)
{
    const auto mesh = model->AddComponent<SkinnedMeshRenderer>();
    // The bones are listed as tip, grip, middle on purpose: the rod has to find their order along
    // itself and can't rely on the list.
    for (const float share : {1.0f, 0.0f, 0.5f}) {
        Transform& bone = GameObject::Create("Bone")->transform();
        bone.SetParent(&model->transform());
        bone.SetLocalPosition(Vector3{0, 3, 2} * share);
        mesh->bones.emplace_back(&bone);
    }
    const Ref<Transform> end = mesh->bones[0], grip = mesh->bones[1], middle = mesh->bones[2];
    const Ref<GameObject> fish = GameObject::Create("fish");
    fish->transform().SetPosition({6, -1, 6});
    rod->Init(&model->transform(), 1.1f, 0, true);
    rod->SetRopeBendMul(1);
    rod->SetRopeFishTigh(&fish->transform());
    Play(3);
    EXPECT_GT(end->position().x, 0.4f);
    // A straight tilt would give the middle half of the tip's shift. Less than a fifth means that
    // the bend grows towards the tip.
    EXPECT_LT(middle->position().x, 0.2f * end->position().x);
    EXPECT_EQ(grip->position(), Vector3::Zero);
    // The bend turns the bones without moving the tip away from the grip: sqrt(3 * 3 + 2 * 2) =
    // sqrt(13), as at rest.
    EXPECT_NEAR(end->position().Length(), std::sqrt(13.0f), 1e-3f);
    // Each bone has to turn with the bend; the middle one's right axis points from the tip back to
    // it.
    EXPECT_NEAR(Vector3::Angle(middle->right(), middle->position() - end->position()), 0, 0.1f);

    DestroyNow(fish.Get());
    Play(1);
    EXPECT_EQ(rod->controlType(), CONTROL_TYPE::IN_WATER);
    EXPECT_NEAR(rod->ropeComp().particles().back().position.y, -1, 0.1f)
        << "it floats where the fish was, though it was never cast";
    rod->SetRodLastPointDownValue(0.5f);
    rod->Destroy();
    // Destroy puts the bones back, or the next line would start from a bent rod.
    EXPECT_EQ(end->position(), (Vector3{0, 3, 2}));
    EXPECT_EQ(model->transform().Find("HP_lastPoint")->position(), (Vector3{0, 3, 2})) << "the next line hangs from the tip";
}

TEST_F(RopeTest, TheScriptsTightenDipAndHideTheLine)
{
    Transform& tip = *model->transform().Find("HP_lastPoint");
    rod->Init(&model->transform(), 1.1f, 0, true);
    const Ref<LineRenderer> line = tip.gameObject().GetComponent<LineRenderer>();
    // A straight line is drawn with its two ends only, a loose one with all 5 particles that a
    // length of 1.1 gives.
    for (const auto& [straight, points] : {std::pair{true, 2}, {false, 5}}) {
        rod->SetRopeToStraightLine(straight);
        Play(2);
        EXPECT_EQ(line->positionCount(), points);
    }
    rod->SetRopeParticleToTightState();
    Play(0.5f);
    const auto particles = rod->ropeComp().particles();
    EXPECT_NEAR(Vector3::Distance(particles[3].position, particles[4].position), 0.2f, 1e-3f);

    rod->SetRopeActive(false);
    EXPECT_FALSE(line->enabled());
    rod->SetRodLastPointDownValue(0.5f);
    EXPECT_EQ(tip.localPosition(), (Vector3{0, 3, 2})) << "no bone tells which way is down";

    // A new Init has to undo the hiding and the tight state of the line before.
    rod->Init(&model->transform(), 1.1f, 0, true);
    const Vector3 end = rod->ropeComp().particles().back().position;
    Play(0.5f);
    EXPECT_TRUE(line->enabled());
    EXPECT_NE(rod->ropeComp().particles().back().position, end) << "the new line swings";

    model->transform().SetPosition({200, 3, -70});
    // Exactly one frame. The line must come along with the model at once instead of being dragged
    // over 200 units.
    Play(1 / 60.0f);
    EXPECT_LT(Vector3::Distance(rod->ropeComp().particles().back().position, tip.position()), 1.5f) << "it is elsewhere at once";

    rod->SetRopeThrow({205, 0, -70}, 0);
    Play(2);
    ASSERT_EQ(rod->controlType(), CONTROL_TYPE::IN_WATER);
    // While the line is hidden the model moves from water at height 0 to water at 19, so the old
    // level must not be kept when the fish lets go.
    rod->SetRopeActive(false);
    model->transform().SetPosition({137.3f, 21.7f, -48.9f});
    const Ref<GameObject> fish = GameObject::Create("fish");
    fish->transform().SetPosition({140, 19, -48.9f});
    rod->SetRopeActive(true);
    rod->SetRopeFishTigh(&fish->transform());
    Play(0.5f);
    DestroyNow(fish.Get());
    Play(1);
    EXPECT_NEAR(rod->ropeComp().particles().back().position.y, 19, 0.1f) << "its angler came to another water unseen";
}

TEST_F(RopeTest, ACallbackMayDestroyTheRodOrGiveItANewLine)
{
    for (const bool isRenewed : {true, false}) {
        rod->Init(&model->transform(), 1.1f, 0, true);
        // The rod is destroyed, and perhaps set up again, inside its own LateUpdate, which must
        // not go on with the old line after the callback.
        rod->OnInWaterCallBack = [&] {
            rod->Destroy();
            if (isRenewed) rod->Init(&model->transform(), 1.1f, 0, true);
        };
        rod->SetRopeThrow({0, 0, 8}, 2);
        Play(3);
        // LateUpdate tells whether there is still a line to update: false after Destroy, true if
        // the callback made a new one.
        EXPECT_EQ(rod->LateUpdate(), isRenewed);
        if (isRenewed) EXPECT_FLOAT_EQ(rod->ropeComp().actualRopeLength, 1.1f);
    }
}

TEST_F(RopeTest, AThrowGoesOnWhenTheScriptsHaveForgottenIt)
{
    bool hasArrived = false;
    {
        const auto thrown = Make<WeddingBouquetThrowableComponent>();
        thrown->OnReachTargetCallBack = [&] { hasArrived = true; };
        thrown->Init(&model->transform());
        thrown->SetBouquetThrow({10, 0, 0}, 5, {}, 1);
    }
    for (int frame = 0; frame < 120; ++frame) {
        FrameLoop::Step(1.0f / 60);
        entities->CommonUpdate();
    }
    EXPECT_TRUE(hasArrived);
}

TEST_F(RopeTest, APreviewLeavesTheThrowAlone)
{
    int arrivals = 0;
    bouquet->OnReachTargetCallBack = [&] { ++arrivals; };
    bouquet->Init(&model->transform());
    bouquet->SetBouquetThrow({10, 0, 0}, 5, {0, 90, 0}, 1);
    // The preview is asked for in mid-flight, at about half the way, so any state it shared with
    // the throw would show in the end position or the arrivals.
    Play(0.5f);
    EXPECT_NEAR(model->transform().position().x, 4.9f, 0.01f);
    // Asked for 0 points in between, the preview still gives the two ends.
    EXPECT_EQ(bouquet->SimulateBouquetThrow({1, 2, 3}, 5, 0).size(), 2u);
    // A target that is not a number must not make the loop run on: 10 points and the two ends are
    // the most.
    EXPECT_LE(bouquet->SimulateBouquetThrow({0, NAN, 0}, 5, 10).size(), 12u);
    Play(1);
    EXPECT_EQ(model->transform().position(), (Vector3{10, 0, 0}));
    EXPECT_EQ(arrivals, 1);
    bouquet->Destroy();
}
