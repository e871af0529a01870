#include "host/logic/client_world.h"

#include <gtest/gtest.h>
#include <random>

using namespace host;

namespace
{

constexpr float Level = 1000;  // in hundredths of a metre, like all places here

/// A ground of 40 metres. Its hills and its hollow are up to 4 metres high, 8 metres from foot to top.
VoxelShape Hills()
{
    VoxelShape shape{.centreX = 2000, .centreZ = 2000, .width = 4000, .depth = 4000, .heightsAcross = 6, .customData = 1};
    shape.heights.assign(36, Level);
    shape.heights[7] = Level + 400, shape.heights[10] = Level + 200, shape.heights[25] = Level - 200;
    shape.isGround = true;
    return shape;
}
const VoxelShape hills = Hills();
const VoxelShape deck{2000, 2000, 400, 400, 0, Level + 230, {Level + 250}, 1, 1};  // to fall from
const VoxelShape wall{1000, 2000, 1500, 20, 30, 0, {Level + 600}};                 // one is put close to it, or into it

/// Somebody who is sent about at random, and the rules that hold for him whatever was done before.
class Person
{
public:
    Person(const VoxelScene& scene, unsigned seed) : scene(scene), random(seed) { Put(); }

    void Play()
    {
        switch (Below(100)) {
            case 0: Put(); break;
            case 1: Turn(); break;
            case 2: actor.speed = std::vector{50.0f, 200.0f, 400.0f, 800.0f}[Below(4)]; break;
            case 3: actor.Face(Below(256)); break;
            case 4: Send(); break;
            default: break;
        }
        const Vector3 before = actor.position;
        const Actor::Arrival arrival = Step();
        CheckStep(before);
        if (arrival != Actor::Arrival::None) CheckEnd(arrival);
        CheckFeet();
    }

private:
    Actor::Arrival Step()
    {
        const Actor::Arrival arrival = actor.Step(&scene);
        actor.PublishFrame();
        return arrival;
    }
    int Below(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    Vector3 AnyPlace()
    {
        if (Below(3) == 0) return {1850 + float(Below(300)), deck.heights[0], 1850 + float(Below(300))};
        const float x = 100 + float(Below(1700)), z = 100 + float(Below(3800));
        return {x, std::round(hills.TopAt(x, z)), z};
    }
    void Put()
    {
        actor.Place(AnyPlace(), Below(256));
        goal = {};
        Step();
    }
    void Turn()  // as when he greets somebody, perhaps in the middle of a fall
    {
        actor.Place(actor.position, Below(256));
        goal = {};
    }
    void Send()
    {
        goal = AnyPlace();
        actor.Walk({*goal});
    }

    void CheckStep(Vector3 before) const
    {
        EXPECT_LE((actor.position - before).XZ().Length(), actor.speed / ClientWorld::FramesPerSecond + 1) << "he leaps";
    }
    void CheckEnd(Actor::Arrival arrival)
    {
        ASSERT_TRUE(goal) << "an end is told that nobody waits for";
        if (arrival == Actor::Arrival::Reached) EXPECT_LT((actor.position - *goal).XZ().Length(), 1);
        goal = {};
    }
    void CheckFeet()
    {
        const float x = actor.position.x, z = actor.position.z, above = actor.position.y - hills.TopAt(x, z);
        const bool isOnDeck = std::max(std::abs(x - 2000), std::abs(z - 2000)) <= 250 && actor.position.y == deck.heights[0];
        EXPECT_GT(above, -4) << "he sinks at " << x << " " << z;
        const bool floats = above > 4 && !isOnDeck;  // it takes a moment to fall
        framesInAir = floats ? framesInAir + 1 : 0;
        EXPECT_LT(framesInAir, 15) << "he stays in the air at " << x << " " << z;
    }

    const VoxelScene& scene;
    std::mt19937 random;
    Actor actor;
    std::optional<Vector3> goal;
    int framesInAir = 0;
};

}

TEST(PeopleOnHills, KeepToTheGroundAndToTheirSpeedWhateverTheyAreTold)
{
    const VoxelScene scene({0, -10, 0}, 80, 80, {hills, deck, wall});
    for (unsigned seed = 1; seed <= 40 && !HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Person person(scene, seed);
        for (int frame = 0; frame < 5000 && !HasFailure(); ++frame) person.Play();
    }
}
