/*
 * Checks whose life a routine shares when one component starts a routine written in another. The
 * starter's activity and destruction end it, and its enabled flag does not.
 */
#include "host/scene/frame_loop.h"
#include "host/scene/routine.h"
#include "host/scene/scenes.h"

using namespace host;

namespace
{

struct Walker : Component {
    int steps = 0;
    Routine Walk()
    {
        for (;;) {
            ++steps;
            co_await NextFrame{};
        }
    }
};

}

TEST(ComponentRoutineTest, EndsWithActivityButNotWithEnabled)
{
    const Ref<GameObject> parent = GameObject::Create("parent");
    const Ref<GameObject> object = GameObject::Create("object");
    object->transform().SetParent(&parent->transform());
    const Ref<Walker> starter = object->AddComponent<Walker>();
    const Ref<Walker> other = parent->AddComponent<Walker>();

    RoutineRef walk = starter->StartRoutine(other->Walk());
    starter->SetEnabled(false);
    FrameLoop::Step(0.02f);
    // One step ran inside StartRoutine and one in the frame, although the starter was disabled in
    // between.
    EXPECT_EQ(other->steps, 2);

    parent->SetActive(false);
    EXPECT_TRUE(walk.finished());
    EXPECT_FALSE(starter->StartRoutine(other->Walk()));
    parent->SetActive(true);

    walk = starter->StartRoutine(other->Walk());
    DestroyNow(object.Get());
    EXPECT_TRUE(walk.finished());
    // The start refused under the inactive parent added no step, so only the last one counts.
    EXPECT_EQ(other->steps, 3);
    DestroyNow(parent.Get());
    FreeEnded();
}
