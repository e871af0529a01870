#include "core/text.h"
#include "entities/managers/entity_manager.h"
#include "host/assets/asset_bundle.h"
#include "host/assets/instantiate.h"
#include "host/device/whole_file.h"
#include "host/jobs/jobs.h"
#include "host/jobs/workers.h"
#include "host/object/describe.h"
#include "host/object/living_objects.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "platform/videoplayer/player_controller.h"
#include "script/hostile_steps.h"
#include "script/lua_state.h"
#include "support/sample_game.h"

#include <fcntl.h>
#include <sanitizer/allocator_interface.h>
#include <sanitizer/common_interface_defs.h>
#include <sys/mman.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <thread>

using namespace Draxen;
using Subject = HostileStep::Subject;

// Calls every member that scripts can reach with nil, a value of the wrong kind, a destroyed object, -1, 2^31 - 1 and
// not-a-number, and has content hold such values. A Lua error or a refusal is right; a crash, a hang or a giant allocation fails.
//
// The game is booted once. Copies of its process (`fork`) take the steps side by side, so that none sees what others have broken.
// Where a copy dies, the next one goes on behind that step: one run lists everything. To walk some classes only, and see what
// each step brought, name a part of theirs:
//   WALK=Draxen.Game.CameraView TEST_IN_PLACE=1 build/test/test_script --gtest_filter=HostileValues.*

extern "C" const char* __ubsan_default_options()
{
    return "print_stacktrace=1";
}

namespace
{

constexpr float Frame = 1 / 30.0f;
constexpr int MostSeconds = 5;  // of the processor, for one step
constexpr size_t MostMemory = size_t(1) << 30;

/// Where a copy is. It lies in memory that outlives the copy.
struct Progress {
    int step;
    bool isPlaying;  // the frames after the step
    bool isDone;
};

/// Ends the process when a step takes too much.
class Limits
{
public:
    static void Begin()
    {
        for (const int signal : {SIGPROF, SIGALRM}) std::signal(signal, [](int) { Fail("it takes too long"); });
        __sanitizer_install_malloc_and_free_hooks(CountMemory, [](const volatile void*) {});
        Renew();
    }
    static void Renew()
    {
        const itimerval working{{}, {MostSeconds, 0}}, waiting{{}, {MostSeconds * 12, 0}};
        setitimer(ITIMER_PROF, &working, nullptr);
        setitimer(ITIMER_REAL, &waiting, nullptr);
        memoryLeft = MostMemory;
    }
    [[noreturn]] static void Fail(const char* reason)
    {
        memoryLeft = SIZE_MAX;  // for this message
        std::cerr << "ERROR: " << reason << std::endl;
        __sanitizer_print_stack_trace();
        _exit(1);
    }

private:
    static void CountMemory(const volatile void*, size_t size)
    {
        if (size > memoryLeft) Fail("it takes a gigabyte of memory");
        memoryLeft -= size;
    }
    inline static size_t memoryLeft = SIZE_MAX;
};

/// Takes steps, inside a copy of the game.
class Walker
{
public:
    Walker(const std::vector<HostileStep>& steps, const Samples& samples, Progress& progress)
        : steps(steps), samples(samples), progress(progress)
    {}

    /// From the one that `progress` tells. `isCareful` plays some frames after each.
    void Run(int end, bool isCareful)
    {
        for (int& i = progress.step; i < end; ++i) {
            const HostileStep& step = steps[static_cast<size_t>(i)];
            Limits::Renew();
            if (!step.isLast()) std::cerr << step.text << " -> " << Take(step) << '\n';
            if (!isCareful && !step.isLast()) continue;
            progress.isPlaying = true;
            for (int frame = 0; frame < 3; ++frame) FrameLoop::Step(Frame);
            for (const Ref<Object>& object : loaded) DestroyNow(object.Get(), true);
            loaded.clear();
            progress.isPlaying = false;
        }
        progress.isDone = true;
    }

private:
    std::string Take(const HostileStep& step)
    {
        try {
            if (step.subject == Subject::Content) return Load(step);
            if (step.subject != Subject::Class && !HasSubject(step)) return "there is no such object";
            const Value error = LuaState::current()->DoString("local isDone, error = pcall(function() " + step.text +
                                                              " end) return not isDone and tostring(error) or 'done'");
            return std::string(error.AsText());
        } catch (const std::exception& error) {
            return error.what();
        }
    }

    /// Sets the global `it`, again when a step has destroyed it.
    bool HasSubject(const HostileStep& step)
    {
        if (step.type == type && step.subject == kind && (it || !hadSubject)) return hadSubject;
        type = step.type, kind = step.subject, hadSubject = false;
        const Value value = step.subject == Subject::Living ? Evaluate(samples.Expression(*type)) : Make();
        LuaState::current()->SetGlobal("it", value);
        if (value.kind == Kind::Object) it = static_cast<Referable*>(value.object);
        if (value.kind == Kind::Shared) it = value.shared.Untyped();
        return hadSubject = !!it;
    }
    Value Make() const
    {
        const Member* make = type->FindMember("New");
        if (!make || make->role != Member::Role::Constructor) return MakeBare(*type);
        return Evaluate(PlausibleCall(std::string(type->name) + ".New", *make->signature, samples));
    }
    static Value Evaluate(const std::string& expression) { return LuaState::current()->DoString("return " + expression); }

    /// Has content make the object, and copies it into the scene.
    std::string Load(const HostileStep& step)
    {
        const bool isComponent = step.type->Is(TypeOf<Component>());
        const std::string part = R"("type": ")" + std::string(step.type->name) + R"(", "fields": )" + step.text;
        const std::string path = std::filesystem::current_path() / ("hostile" + std::to_string(progress.step));
        std::ofstream(path) << R"({"assets": [{"id": 1, "names": ["it"], )"
                            << (isComponent ? R"("type": "Template", "objects": [{"components": [{)" + part + "}]}]" : part)
                            << "}]}";
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(path);
        std::filesystem::remove(path);
        const Ref<Object> asset = bundle ? bundle->LoadAsset("it", isComponent ? TypeOf<GameObject>() : *step.type) : nullptr;
        if (!asset) return "refused";
        loaded.push_back(Instantiate(asset.Get()));
        return "loaded";
    }

    const std::vector<HostileStep>& steps;
    const Samples& samples;
    Progress& progress;

    const Type* type = nullptr;  // of `it`
    Subject kind = Subject::Class;
    Ref<Referable> it;
    bool hadSubject = false;
    std::vector<Ref<Object>> loaded;
};

class HostileValues : public SampleGame
{
protected:
    ~HostileValues() override { log.lines.clear(); }  // errors are what was asked for

    /// Has the game show as many kinds of objects as it can: the tour's chapters, without their tidying up, and all entities.
    void FillGame()
    {
        std::istringstream chapters(Lua<std::string>("tour.contents()"));
        for (std::string name; chapters >> name;) {
            if (name == "updates" || name == "application") continue;  // they restart the game
            Run("tour.play('" + name + "')");
            for (int frame = 0; frame < 900 && Lua<std::string>("tour.state()") == "playing"; ++frame) {
                Play(Frame);
                if (frame % 30 == 0) samples->AddReachable();
            }
            for (const Ref<Object>& object : LivingObjects()) {  // a film would be decoded in each frame of each copy
                if (const auto film = object.As<Player::VideoPlayerController>()) film->SetEnabled(false);
            }
        }
        Run(R"(
            local entities = require "game.entities"
            crowd = {dz.me.entity, dz.me.motor}
            function bring(kind, id)
                entities.request(kind, function(entity)
                    crowd[#crowd + 1] = entity
                    entities.setUp(entity, id, "neighbour", {16, 3, 16, -16, 0, 8, 0})
                end)
            end
            arrays = {}
            for _, number in ipairs {1, -1, 2^31 - 1} do _, arrays[number] = share(200, number) end
            _, arrays.nan = share(200, 0 / 0)
        )");
        int id = 9100;
        for (const std::string_view kind : Manager::EntityManager::KindNames()) {
            if (kind != "MainPlayer" && kind != "DropItem") Run(Format("bring('{0}', {1})", kind, ++id));
        }
        Play(2);
        for (int i = 1; i <= Lua<int>("#crowd"); ++i)
            samples->Add(LuaState::current()->DoString("return crowd[" + std::to_string(i) + "]"));
        samples->AddReachable();
        samples->AddForParameters();
        Run("gone = Host.GameObject.Create('gone') gone:Destroy()");
        Play(Frame);
        Run("collectgarbage()");  // or each copy would touch, and so copy, the whole heap for that
        for (const LogType type : {LogType::Error, LogType::Assertion, LogType::Exception})
            Log::SetTrace(type, Log::Trace::None);  // nobody reads the stacks of all these errors
    }

    /// The steps from `first` to before `end`.
    struct Task {
        int first, end;
        bool isCareful = false;
    };

    void Start(const Task& task)
    {
        while (running.size() >= std::thread::hardware_concurrency()) Finish();
        void* const shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        ASSERT_NE(shared, MAP_FAILED);
        Copy copy{task, static_cast<Progress*>(shared), folder.path + "/copy" + std::to_string(copies++)};
        copy.progress->step = task.first;
        std::cout << std::flush;
        const pid_t id = fork();
        ASSERT_GE(id, 0);
        if (id == 0) BeCopy(copy);
        running.emplace(id, copy);
    }

    void FinishAll()
    {
        while (!running.empty()) Finish();
    }

    std::optional<Samples> samples;
    std::vector<HostileStep> steps;

private:
    struct Copy {
        Task task;
        Progress* progress;
        std::string output;
    };

    [[noreturn]] void BeCopy(const Copy& copy) const
    {
        const int output = open(copy.output.c_str(), O_CREAT | O_WRONLY, 0600);
        if (dup2(output, STDOUT_FILENO) < 0 || dup2(output, STDERR_FILENO) < 0 || chdir(folder.path.c_str())) _exit(1);
        Limits::Begin();
        try {
            Walker(steps, *samples, *copy.progress).Run(copy.task.end, copy.task.isCareful);
        } catch (const std::exception& error) {
            Limits::Fail(error.what());
        }
        _exit(0);
    }

    void Finish()
    {
        const auto ended = running.find(wait(nullptr));
        if (ended == running.end()) return;
        const Copy copy = ended->second;
        running.erase(ended);
        const Progress at = *copy.progress;
        munmap(copy.progress, sizeof(Progress));
        if (!at.isDone) {
            Report(copy, at);
            // What died in the frames after a whole class walks through that again, to find the step.
            const auto isLast = [this](int step) { return steps[static_cast<size_t>(step)].isLast(); };
            if (isLast(at.step) && !copy.task.isCareful) {
                int first = at.step;
                while (first > copy.task.first && !isLast(first - 1)) --first;
                Start({first, at.step, true});
            }
            if (at.step + 1 < copy.task.end) Start({at.step + 1, copy.task.end, copy.task.isCareful});
        } else if (getenv("WALK")) {
            std::cout << ReadWholeFile(copy.output).value_or("");
        }
        std::filesystem::remove(copy.output);
    }

    /// Names the step, and what the sanitizers said with the innermost calls.
    void Report(const Copy& copy, const Progress& at) const
    {
        constexpr const char* subjects[] = {"the class", "one of the game", "a new one", "content"};
        const HostileStep& step = steps[static_cast<size_t>(at.step)];
        std::ostringstream report;
        report << step.type->name << " (" << subjects[static_cast<int>(step.subject)]
               << "): " << (at.isPlaying ? "in the frames after " : "") << (step.isLast() ? "all its steps" : step.text) << '\n';
        std::ifstream output(copy.output);
        int calls = 0;
        for (std::string line; std::getline(output, line);) {
            const bool isError = line.find("ERROR: ") != line.npos || line.find("runtime error: ") != line.npos;
            if (isError) calls = 0;
            if (isError || (line.starts_with("    #") && line.find("/src/") != line.npos && calls++ < 6)) report << line << '\n';
        }
        ADD_FAILURE() << report.str();
    }

    std::map<pid_t, Copy> running;
    int copies = 0;
};

}

TEST_ALONE(HostileValues, LeaveTheGameRunning)
{
    constexpr size_t StepsOfCopy = 2000;
    samples.emplace();
    FillGame();
    Workers::Finish();  // a copy has only the main thread
    Jobs::SetThreads(0);

    // Classes that the game uses have a copy for themselves.
    const char* const wanted = getenv("WALK");
    std::vector<int> starts;
    for (const Type* type : Type::All()) {
        if (type->name.empty() || (wanted && type->name.find(wanted) == type->name.npos)) continue;
        const bool isFull = starts.empty() || steps.size() - static_cast<size_t>(starts.back()) > StepsOfCopy;
        if (isFull || samples->Has(*type)) starts.push_back(static_cast<int>(steps.size()));
        AddHostileSteps(steps, *type, *samples);
    }
    starts.push_back(static_cast<int>(steps.size()));
    for (size_t i = 0; i + 1 < starts.size(); ++i) {
        if (starts[i] < starts[i + 1]) Start({starts[i], starts[i + 1]});
    }
    FinishAll();
}
