/*
 * Checks when routines begun through CoroutineManager end: with an owning component, with an
 * entity id, or with neither. Lamp supplies the routines, one that lasts a given number of frames
 * and one that runs a callback in its first step and then goes on without end. The owner sits on
 * an object of its own, because destroying the lamp would end its routines anyway and hide what
 * the manager does.
 */
#include "app/coroutine_manager.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "support/captured_log.h"

using namespace host;
using Draxen::Manager::CoroutineManager;

namespace
{

struct Lamp : DZ::Core::DZBehaviour {
    Routine Flicker(int frames)
    {
        while (frames-- > 0) co_await NextFrame{};
    }
    Routine FlickerAfter(Callback<void()> firstStep)
    {
        firstStep();
        for (;;) co_await NextFrame{};
    }
};

struct CoroutineManagerTest : testing::Test {
    const Ref<GameObject> holder = GameObject::Create("GameManager");
    const Ref<CoroutineManager> coroutines = holder->AddComponent<CoroutineManager>();
    const Ref<Lamp> lamp = GameObject::Create("lamp")->AddComponent<Lamp>();  // its own routines end with it
    const Ref<Lamp> owner = GameObject::Create("owner")->AddComponent<Lamp>();

    ~CoroutineManagerTest() override
    {
        for (const Ref<GameObject>& object : {holder, Ref<GameObject>(&lamp->gameObject())}) DestroyNow(object.Get());
        // Some tests have already destroyed the owner, which leaves this reference empty.
        if (owner) DestroyNow(&owner->gameObject());
        FreeEnded();
    }
};

}

TEST_F(CoroutineManagerTest, StopWithTheirOwner)
{
    const RoutineRef first = coroutines->BeginCoroutine(lamp->Flicker(100), owner.Get());
    const RoutineRef second = coroutines->BeginCoroutine(lamp->Flicker(100), owner.Get());
    const RoutineRef free = coroutines->BeginCoroutine(lamp->Flicker(100));
    const RoutineRef ofEntity = coroutines->BeginEntityCoroutine(lamp->Flicker(100), owner->Id());

    owner->gameObject().SetActive(false);
    // Deactivating the owner ends nothing, and a routine can still be ended by hand afterwards.
    coroutines->EndCoroutine(first, owner.Get());
    EXPECT_TRUE(first.finished());
    EXPECT_FALSE(second.finished());

    DestroyNow(&owner->gameObject());
    EXPECT_TRUE(second.finished());
    EXPECT_FALSE(free.finished());
    // It was begun with the number of the owner's id, yet it waits for OnDestroyEntity and not for
    // the component.
    EXPECT_FALSE(ofEntity.finished());
    coroutines->OnDestroyEntity(owner.Id());
    EXPECT_TRUE(ofEntity.finished());

    // A manager on an inactive object begins nothing and returns an empty reference.
    holder->SetActive(false);
    EXPECT_FALSE(coroutines->BeginCoroutine(lamp->Flicker(1)));
}

TEST_F(CoroutineManagerTest, StopWhenTheirFirstStepEndsTheOwner)
{
    // Runs inside BeginCoroutine, so the owner dies before the manager has returned the routine.
    const auto endOwner = [&] { DestroyNow(&owner->gameObject()); };
    EXPECT_TRUE(coroutines->BeginCoroutine(lamp->FlickerAfter(endOwner), owner.Get()).finished());

    RoutineRef ofNext;  // of another entity with the same id
    const auto replaceEntity = [&] {
        // Ends entity 7 and starts a routine for its successor while the outer begin is still
        // running; only the outer routine may end.
        coroutines->OnDestroyEntity(7);
        ofNext = coroutines->BeginEntityCoroutine(lamp->Flicker(100), 7);
    };
    EXPECT_TRUE(coroutines->BeginEntityCoroutine(lamp->FlickerAfter(replaceEntity), 7).finished());
    EXPECT_FALSE(ofNext.finished());
}

TEST_F(CoroutineManagerTest, ForgetsTheFinishedOnes)
{
    const CapturedLog log;
    const auto warnings = [&] { return log.Count(LogType::Warning, "too many coroutine"); };

    const RoutineRef long1 = coroutines->BeginCoroutine(lamp->Flicker(100), owner.Get());
    coroutines->BeginCoroutine(lamp->Flicker(1), owner.Get());
    for (uint32_t entity = 1; entity <= 249; ++entity) coroutines->BeginEntityCoroutine(lamp->Flicker(1), entity);
    coroutines->CommonUpdate();
    EXPECT_EQ(warnings(), 0);  // 250 owners
    // The component and 249 entities made 250, which passes without a warning; this owner is the
    // 251st.
    const RoutineRef long2 = coroutines->BeginEntityCoroutine(lamp->Flicker(100), 300);
    coroutines->CommonUpdate();
    EXPECT_EQ(warnings(), 1);

    FrameLoop::Step(0.02f);
    coroutines->CommonUpdate();  // still counts them, then forgets
    // With the one-frame routines forgotten, two owners are left, so this update adds no warning.
    coroutines->CommonUpdate();
    EXPECT_EQ(warnings(), 2);
    EXPECT_FALSE(long1.finished());
    coroutines->OnDestroyEntity(300);
    EXPECT_TRUE(long2.finished());
}
