/*
 * Runs whole frames and checks the order in which the loop calls hooks, components, operations,
 * scenes and listeners. Whatever is called appends a word to the shared list lines, and a test
 * steps the loop and takes that list with Lines(). Operations, scene loads, quitting and host
 * messages are asked for first and carried out by a later step, so many checks come in pairs,
 * before and after it. The fixture unloads the scenes and empties the list after each test.
 */
#include "host/kits/host_messages.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/async_operation.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "support/captured_log.h"
#include "support/own_process.h"

#include <sstream>
#include <thread>

using namespace host;

namespace
{

std::vector<std::string> lines;

// A stream prints six significant digits and drops trailing zeros, so the float 0.02f reads "0.02"
// and the expected lines can be written plainly.
std::string Text(float value)
{
    std::ostringstream text;
    text << value;
    return text.str();
}

class Reporter : public Component
{
    void Start() override { lines.push_back("Start"); }
    void FixedUpdate() override { lines.push_back("FixedUpdate " + Text(Time::deltaTime)); }
    void Update() override { lines.push_back("Update " + Text(Time::deltaTime)); }
    void LateUpdate() override { lines.push_back("LateUpdate"); }
    void OnDestroy() override { lines.push_back("OnDestroy"); }
    void OnApplicationPause(bool paused) override { lines.push_back(paused ? "OnApplicationPause" : "resumed"); }
    void OnApplicationQuit() override { lines.push_back("OnApplicationQuit"); }
};

class Load : public AsyncOperation
{
    void Finish() override { lines.push_back("Finish"); }
};

struct Frame : testing::Test {
    Frame() { FrameLoop::Step(0); }  // earlier tests may have left fixed steps to catch up with
    ~Frame() override
    {
        Scenes::UnloadAll();
        FreeEnded();
        lines.clear();
    }
    // Empties the list while returning it, so each check sees only what was written since the one
    // before.
    static std::vector<std::string> Lines() { return std::exchange(lines, {}); }
};

using Expected = std::vector<std::string>;

}

TEST_F(Frame, RunsEverythingInItsOrder)
{
    const Ref<GameObject> object = GameObject::Create("object");
    object->AddComponent<Reporter>();
    std::vector<int> hooks;
    // The position in this table is cast to FramePoint below, so the names have to keep the order
    // of that enum.
    constexpr const char* names[] = {"FrameStart",       "Input",      "FixedStep",    "BeforeUpdate", "Update",  "Animation",
                                     "BeforeLateUpdate", "LateUpdate", "BeforeRender", "Render",       "FrameEnd"};
    for (int point = 0; point < 11; ++point) {
        // Both lambdas copy what they use, because the hooks run long after this turn of the loop
        // has ended.
        const auto log = [=](const char* mark) { return [=] { lines.push_back(std::string(mark) + names[point]); }; };
        hooks.push_back(FrameLoop::AddHook(static_cast<FramePoint>(point), 5, log("+")));
        // Added after the hook of order 5 but expected before it: the lower number runs first,
        // whatever the order of adding.
        hooks.push_back(FrameLoop::AddHook(static_cast<FramePoint>(point), -5, log("-")));
    }
    AsyncOperation::Start<Load>()->completed.Add([](AsyncOperation*) { lines.push_back("completed"); });
    // The listener added on the next line still hears of this change, since it is announced in the
    // coming frame and not here.
    Application::SetPaused(true);
    Application::pauseChanged.Add([](bool) { lines.push_back("pauseChanged"); });
    // The object still gets all its calls in this frame. OnDestroy is expected after the
    // LateUpdate hooks and before BeforeRender.
    DestroyLater(object.Get());
    // Halves the 0.08 seconds of the step to 0.04, which gives an Update of 0.04 and two fixed
    // steps of 0.02.
    Time::timeScale = 0.5f;

    const int frame = Time::frameCount;
    FrameLoop::Step(0.08f);
    EXPECT_EQ(Lines(), Expected({"OnApplicationPause",
                                 "pauseChanged",
                                 "Finish",
                                 "completed",
                                 "-FrameStart",
                                 "+FrameStart",
                                 "-Input",
                                 "+Input",
                                 "Start",
                                 "FixedUpdate 0.02",
                                 "-FixedStep",
                                 "+FixedStep",
                                 "FixedUpdate 0.02",
                                 "-FixedStep",
                                 "+FixedStep",
                                 "-BeforeUpdate",
                                 "+BeforeUpdate",
                                 "Update 0.04",
                                 "-Update",
                                 "+Update",
                                 "-Animation",
                                 "+Animation",
                                 "-BeforeLateUpdate",
                                 "+BeforeLateUpdate",
                                 "LateUpdate",
                                 "-LateUpdate",
                                 "+LateUpdate",
                                 "OnDestroy",
                                 "-BeforeRender",
                                 "+BeforeRender",
                                 "-Render",
                                 "+Render",
                                 "-FrameEnd",
                                 "+FrameEnd"}));
    EXPECT_EQ(Time::frameCount, frame + 1);
    EXPECT_FLOAT_EQ(Time::unscaledDeltaTime, 0.08f);

    Time::timeScale = 0;
    for (const int hook : hooks) FrameLoop::RemoveHook(hook);
    Application::SetPaused(false);
    // Cleared before the step, because the end of the pause is announced there and would write a
    // line.
    Application::pauseChanged.Clear();
    FrameLoop::Step(1);
    // By now the reporter is destroyed, the hooks are withdrawn and the operation is over, so a
    // frame leaves nothing behind.
    EXPECT_EQ(Lines(), Expected());
    Time::timeScale = 1;
}

TEST_F(Frame, NoTimeScaleOrPauseHoldsItUp)
{
    // The scale is held between 0 and 100, and a value that is no number becomes 0. With 1e9
    // given, 100 is kept and a frame of 0.02 moves the time by 2 seconds. The row with 1 comes
    // last, so later tests start with the normal scale.
    const struct {
        float given, kept;
    } cases[] = {{Mathx::Infinity, 100}, {1e9f, 100}, {-1, 0}, {std::nanf(""), 0}, {1, 1}};
    for (const auto& [given, kept] : cases) {
        const double before = Time::time;
        Time::timeScale = given;
        FrameLoop::Step(0.02f);
        EXPECT_EQ(Time::timeScale, kept);
        EXPECT_NEAR(Time::time - before, 0.02 * kept, 1e-5) << given;
    }
}

TEST_F(Frame, ANightInTheBackgroundIsASecondOfTheGame)
{
    GameObject::Create("reporter")->AddComponent<Reporter>();
    const double before = Time::time, unscaled = Time::unscaledTime;
    FrameLoop::Step(36000);
    // One frame moves the scaled time by at most a second here, while the unscaled time takes the
    // full ten hours.
    EXPECT_DOUBLE_EQ(Time::time - before, 1);
    EXPECT_DOUBLE_EQ(Time::unscaledTime - unscaled, 36000);
    // A second holds 50 fixed steps of 0.02. Start, Update and LateUpdate make it 53 lines, which
    // the slack of 5 allows.
    EXPECT_NEAR(static_cast<double>(lines.size()), 50, 5) << "fixed steps, and the frame's other calls";
    // The fixed clock has caught up with the time, so no backlog of steps is carried into the next
    // frame.
    EXPECT_NEAR(Time::time - Time::fixedTime, 0, 0.05f);
}

TEST_F(Frame, AHookMayWithdrawItselfAndTheNext)
{
    // Static, so that the hooks can read the numbers without capturing them. A hook's own number
    // is known only after AddHook has returned.
    static int first, second;
    first = FrameLoop::AddHook(FramePoint::Update, 0, [] {
        lines.push_back("first");
        FrameLoop::RemoveHook(first);
        FrameLoop::RemoveHook(second);
    });
    // Has the same order as the first and was added later, so it is removed in the middle of the
    // round in which its turn would have come.
    second = FrameLoop::AddHook(FramePoint::Update, 0, [] { lines.push_back("second"); });
    FrameLoop::RunFor(0.04f);
    EXPECT_EQ(Lines(), Expected({"first"}));
}

TEST_F(Frame, AnOperationFinishesInTheNextFrameOrWhenTold)
{
    const Held<Load> slow = AsyncOperation::Start<Load>(), quick = AsyncOperation::Start<Load>();
    quick->completed.Add([](AsyncOperation*) { lines.push_back("completed"); });
    // Asking does not bring an operation forward. Only a frame or FinishNow does.
    for (int i = 0; i < 100; ++i) EXPECT_FALSE(slow->isDone() || quick->isDone());
    quick->FinishNow();
    EXPECT_TRUE(quick->isDone());
    // FinishNow runs Finish at once but leaves the listeners of completed to the next frame.
    EXPECT_EQ(Lines(), Expected({"Finish"}));
    FrameLoop::Step(0.02f);
    // The Finish is that of slow, which was only waiting for a frame, and the completed belongs to
    // quick.
    EXPECT_EQ(Lines(), Expected({"Finish", "completed"}));
    EXPECT_TRUE(slow->isDone());
}

struct Quitting : Frame {};

TEST_ALONE(Quitting, RunsHooksThenListenersThenDestroysEverything)
{
    const Ref<GameObject> object = GameObject::Create("object");
    object->AddComponent<Reporter>();
    // Being kept across loads does not save an object from the end of the application.
    Scenes::KeepAcrossLoads(object.Get());
    // Looks at the object while being told, so the line would read "too late" if the objects went
    // before the listeners.
    const int listener = Application::quitting.Add([&] { lines.push_back(object ? "quitting" : "too late"); });
    Application::Quit();
    // Quit only asks. The object lives until the next frame carries it out.
    EXPECT_TRUE(object);
    FrameLoop::Step(0.02f);
    // There is no Start or Update among the lines: the frame that quits does not go on to the
    // component passes.
    EXPECT_EQ(Lines(), Expected({"OnApplicationQuit", "quitting", "OnDestroy"}));
    EXPECT_TRUE(Application::hasQuit());
    Application::quitting.Remove(listener);
}

TEST_F(Frame, ANewSceneReplacesTheOthers)
{
    const auto add = [](std::string name) {
        // Takes the name by value, because the scene is built in a later frame, when this call is
        // long over.
        return [name](Scene&, std::vector<GameObject*>& roots) {
            roots.push_back(GameObject::Blank(name));
            GameObject::Blank("child", &roots.back()->transform())->AddComponent<Reporter>();
        };
    };
    Scenes::AddBuiltIn("levels/town", add("town"));
    Scenes::AddBuiltIn("levels/extra", add("extra"));
    const Ref<GameObject> old = GameObject::Create("old"), kept = GameObject::Create("kept");
    Scenes::KeepAcrossLoads(kept.Get());
    // Looks at an object of the old scene, so the line shows that unloaded is announced after the
    // objects are gone.
    const int unloaded = Scenes::unloaded.Add([&](Scene&) { lines.push_back(old ? "too early" : "unloaded"); });
    const int loaded = Scenes::loaded.Add([](Scene& scene) { lines.push_back(scene.name + " loaded"); });

    const Held<AsyncOperation> load = Scenes::LoadAsync("levels/town");
    load->completed.Add([](AsyncOperation*) { lines.push_back("completed"); });
    EXPECT_TRUE(old);
    FrameLoop::Step(0.02f);
    // All in one frame: the old scene goes, the new one comes, and its reporter already gets a
    // full round of calls.
    EXPECT_EQ(Lines(),
              Expected({"unloaded", "town loaded", "completed", "Start", "FixedUpdate 0.02", "Update 0.02", "LateUpdate"}));
    EXPECT_TRUE(kept);
    // The scene is called after the last part of its path, "town" for "levels/town".
    EXPECT_EQ(GameObject::Find("town/child")->scene(), Scenes::ByName("town"));

    const CapturedLog log;
    Scenes::LoadAsync("levels/extra", true);
    Scenes::LoadAsync("nowhere");
    FrameLoop::Step(0.02f);
    EXPECT_EQ(log.Count(LogType::Error, "nowhere"), 1);
    // These are town and extra. The scene that holds the kept object is not counted, and the
    // failed load added none.
    EXPECT_EQ(Scenes::count(), 2);
    EXPECT_EQ(Scenes::active().name, "town");
    EXPECT_NEAR(Time::sinceSceneLoad(), Time::deltaTime, 1e-6f);  // the second scene has replaced none
    // Drops what loading and the frame have written, so that the unload is seen alone.
    Lines();
    Scenes::UnloadAsync("extra");
    FrameLoop::Step(0.02f);
    // Only the first line is compared, because the reporter in town goes on writing in the same
    // frame.
    EXPECT_EQ(Lines().front(), "OnDestroy");
    EXPECT_FALSE(GameObject::Find("extra"));
    // This listener refers to the local variable old, and the fixture unloads scenes after the
    // variable is gone.
    Scenes::unloaded.Remove(unloaded);
    Scenes::loaded.Remove(loaded);
}

TEST_F(Frame, ASceneThatCantBeMadeLeavesTheOldOnes)
{
    Scenes::AddBuiltIn("levels/broken", [](Scene&, std::vector<GameObject*>& roots) {
        roots.push_back(GameObject::Blank("half"));
        // Thrown when one root already exists, so the half-made scene has something to be cleared
        // away.
        throw std::runtime_error("broken content");
    });
    const Ref<GameObject> old = GameObject::Create("old");
    const Ref<Scene> scene = old->scene();
    const int count = Scenes::count();
    const CapturedLog log;
    Scenes::LoadAsync("levels/broken");
    FrameLoop::Step(0.02f);
    // The exception is logged and does not come out of Step.
    EXPECT_EQ(log.Count(LogType::Exception, "broken content"), 1);
    EXPECT_TRUE(old && scene && &Scenes::active() == scene.Get());
    EXPECT_EQ(Scenes::count(), count);
    EXPECT_FALSE(Scenes::ByName("broken"));
}

namespace
{

struct Receiver : Component {
    void OnText(std::string_view text) { lines.push_back(std::string(text)); }
    void OnAnything() { lines.push_back("anything"); }
    static void Describe(TypeBuilder<Receiver>& t)
    {
        t.Name("Test.Receiver").Base<Component>();
        // Registered with Access::None, and a host message still reaches it.
        t.Method<Access::None>("OnText", &Receiver::OnText);
        // Takes no argument, though Post passes a text with each message. The message arrives and
        // the text is dropped.
        t.Method("OnAnything", &Receiver::OnAnything);
    }
};
const Registered<Receiver> registered;

}

TEST_F(Frame, MessagesArriveAtTheNextFramesStart)
{
    const Ref<GameObject> object = GameObject::Create("platform");
    object->AddComponent<Receiver>();
    // The messages come from another thread, which is joined first. That the list is still empty
    // is then due to the missing frame and not to timing.
    std::thread([] {
        HostMessages::Post("platform", "OnText", "hello");
        HostMessages::Post("platform", "OnAnything", "");
        HostMessages::Post("platform", "OnNothing", "");
    }).join();
    EXPECT_EQ(Lines(), Expected());
    const CapturedLog log;
    FrameLoop::Step(0.02f);
    EXPECT_EQ(Lines(), Expected({"hello", "anything"}));
    // A message that no component has a method for costs a warning and does not hold up the
    // others.
    EXPECT_EQ(log.Count(LogType::Warning, "OnNothing"), 1);
}
