/*
 * Drives routines by hand, without the frame loop, and reads off the order in which they run. The
 * routines of Actor append letters to the shared string order, and Mark adds '~' when a routine's
 * locals are destroyed. Frame() stands for one frame: it moves the time on, resumes what is
 * waiting, then what waits for the frame's end, and frees ended objects last.
 */
#include "host/scene/routine.h"
#include "host/scene/time.h"

using namespace host;

namespace
{

struct Request : Shared {
    bool done = false;
    bool isDone() const { return done; }
};

struct Mark {  // tells when a routine's locals end
    std::string& text;
    ~Mark() { text += '~'; }
};

std::string order;

struct Actor : Named {
    Routine Walk(char letter)
    {
        const Mark mark{order};
        for (;;) {
            order += letter;
            co_await NextFrame{};
        }
    }
    Routine Outer(Ref<Actor> other)
    {
        order += '(';
        co_await Quick();
        co_await other->Walk('i');
        order += ')';
        co_await WaitSeconds{0.5f};
        order += '!';
    }
    Routine Quick() { co_return; }
    Routine Fail()
    {
        co_await NextFrame{};
        throw std::runtime_error("lost");
    }
    Routine Around()
    {
        co_await Fail();
        order += 'x';
    }
    Routine StopItself(Held<Request> request)
    {
        co_await request;
        // Stopping from inside does not cut the current step short: 's' is still written, and the
        // routine is not resumed after the next co_await.
        Routines::Stop(itself);
        order += 's';
        co_await NextFrame{};
        order += 'x';
    }
    Routine WaitFor(Held<Request> request)
    {
        co_await request;
        order += 'r';
        co_await EndOfFrame{};
        order += 'e';
    }
    // Set only when Start has returned, by which time the first step has run. StopItself therefore
    // waits for a request before it uses this.
    RoutineRef itself;
};

struct RoutineTest : testing::Test {
    Ref<Actor> actor = New<Actor>();
    RoutineTest() { order.clear(); }
    // Routines left waiting would write into the next test's string. The last Frame lets the ended
    // objects go.
    ~RoutineTest() override
    {
        DestroyNow(actor.Get());
        Routines::StopEverything();
        Frame();
    }
    static void Frame(double seconds = 0.25)
    {
        ++Time::frameCount;
        Time::time += seconds;
        Routines::ResumeWaiting();
        Routines::ResumeEndOfFrame();
        FreeEnded();
    }
};

}

TEST_F(RoutineTest, InnerOneEndsWithItsObjectAndTheOuterGoesOn)
{
    const Ref<Actor> other = New<Actor>();
    const RoutineRef running = Routines::Start(nullptr, actor->Outer(other));
    EXPECT_EQ(order, "(i");  // starts at once, and a routine that ends in its first step costs no frame
    Frame();
    DestroyNow(other.Get());
    Frame();
    // The second 'i' came with the first frame and '~' with the destruction. The outer routine is
    // then resumed by the next frame as if the inner one had ended normally.
    EXPECT_EQ(order, "(ii~)");
    Frame();
    // The wait of 0.5 takes two frames of 0.25, and only one has passed since it began.
    EXPECT_FALSE(running.finished());
    Frame();
    EXPECT_EQ(order, "(ii~)!");
    EXPECT_TRUE(running.finished());
}

TEST_F(RoutineTest, EndsWithItsOwnObjectBeforeItsMemory)
{
    const RoutineRef running = Routines::Start(nullptr, actor->Walk('a'));
    DestroyNow(actor.Get());
    // The destruction itself ends the routine, while the object's memory waits for FreeEnded.
    EXPECT_TRUE(running.finished());
    FreeEnded();
    EXPECT_EQ(order, "a~");
    // A routine without a coroutine is refused with an empty reference.
    EXPECT_FALSE(Routines::Start(nullptr, Routine(nullptr)));
}

TEST_F(RoutineTest, TheLongestWaitingComesFirst)
{
    Routines::Start(nullptr, actor->Walk('a'));
    const RoutineRef b = Routines::Start(nullptr, actor->Walk('b'));
    Frame();
    Frame();
    Routines::Stop(b);
    Frame();
    // The starts give "ab" and two frames add "abab". Stopping b destroys its locals, hence '~',
    // and the last frame resumes only a.
    EXPECT_EQ(order, "ababab~a");
}

TEST_F(RoutineTest, ExceptionEndsTheChainAndStopsMayComeFromInside)
{
    const RoutineRef failing = Routines::Start(nullptr, actor->Around());
    Frame();
    // One frame brings Fail to its throw, which also ends Around, so the 'x' after its co_await is
    // never written.
    EXPECT_TRUE(failing.finished());
    Frame();
    EXPECT_EQ(order, "");

    const Held<Request> request = Make<Request>();
    actor->itself = Routines::Start(nullptr, actor->StopItself(request));
    request->done = true;
    Frame();
    // The second frame would resume the routine and write 'x' if the stop had not held.
    Frame();
    EXPECT_EQ(order, "s");
    order.clear();

    struct Starter : Shared {};
    const Held<Starter> starter = Make<Starter>();
    Routines::Start(starter.Get(), actor->Walk('w'));
    // Goes by the object given to Start. The actor whose method is running lives on.
    Routines::StopAll(*starter);
    EXPECT_EQ(order, "w~");
}

TEST_F(RoutineTest, WaitsForObjectsAndTheEndOfTheFrame)
{
    const Held<Request> request = Make<Request>();
    Routines::Start(nullptr, actor->WaitFor(request));
    Frame();
    EXPECT_EQ(order, "");
    request->done = true;
    Frame();
    // Both letters come in one Frame, because the waiting routines are resumed before those that
    // wait for its end.
    EXPECT_EQ(order, "re");
    Routines::Start(nullptr, actor->WaitFor(request));  // already done
    // A request that is already done costs no frame, so 'r' follows at once. The 'e' still needs
    // the end of a frame.
    EXPECT_EQ(order, "rer");
}
