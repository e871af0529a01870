/*
 * Runs coroutines as stacks of frames: a started routine knows its innermost frame, and `outer`
 * leads from there to those that await it. `Start` runs the first step at once and lists the
 * routine only if it waits; each pass then takes the list out, resumes those that are due and puts
 * the others back in front. References count the users, and the last one to go destroys the frames
 * that are left. Stopping a routine from within itself only marks it, since a frame can't be
 * destroyed while it runs.
 */
#include "host/scene/routine.h"

#include "host/device/log.h"
#include "host/scene/time.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace host
{

/// A started routine with those it awaits. Its frames run one at a time, driven by `Advance`.
class RunningRoutine
{
public:
    const int32_t starter;  // id of the component, 0 for none
    int users = 0;
    RoutinePromise* inner = nullptr;  // the innermost frame, none once finished
    int sinceFrame = 0;
    bool isRunning = false;
    bool isStopped = false;
    bool hasFailed = false;

    explicit RunningRoutine(int32_t starter) : starter(starter) {}
    ~RunningRoutine()
    {
        // The map holds bare pointers, so this one must go before its memory does. One that ended
        // in its first step was never entered.
        const auto found = ByStarter().find(starter);
        if (found == ByStarter().end()) return;
        std::erase(found->second, this);
        if (found->second.empty()) ByStarter().erase(found);
    }
    /// Those that have begun to wait.
    static std::unordered_map<int32_t, std::vector<RunningRoutine*>>& ByStarter()
    {
        // Never freed, so routines released while statics are destroyed still find it.
        static auto& all = *new std::unordered_map<int32_t, std::vector<RunningRoutine*>>;
        return all;
    }

    bool finished() const
    {
        if (!inner || isStopped || hasFailed) return true;
        // Only the outermost owner decides. When that of an awaited routine has ended, `DropEnded`
        // takes its frame away and the outer one goes on.
        const RoutinePromise* outermost = inner;
        while (outermost->outer) outermost = outermost->outer;
        return outermost->OwnerEnded();
    }
    bool IsDue(bool atEndOfFrame) const
    {
        const RoutineWait& wait = inner->wait;
        if ((wait.kind == RoutineWait::For::EndOfFrame) != atEndOfFrame) return false;
        if (atEndOfFrame) return true;
        // A wait lasts at least until another frame: begun in frame 7, even one of 0 seconds isn't
        // due before frame 8.
        if (Time::frameCount == sinceFrame) return false;
        switch (wait.kind) {
            case RoutineWait::For::Time: return Time::time >= wait.until;
            case RoutineWait::For::RealTime: return Time::realtimeSinceStartup() >= wait.until;
            case RoutineWait::For::Object: return wait.isDone(wait.object);
            // Next frame, but also `Nothing`: that is what an outer frame has when the one it
            // awaited was dropped between two passes.
            default: return true;
        }
    }

    /// Runs until it waits or ends. True while it waits.
    bool Advance()
    {
        // Ends the routine on every way out except a wait, which sets `waits` first.
        struct Running {
            RunningRoutine& routine;
            bool waits = false;
            explicit Running(RunningRoutine& routine) : routine(routine) { routine.isRunning = true; }
            ~Running()  // also when a script error passes through
            {
                routine.isRunning = false;
                if (!waits) routine.End();
            }
        } running(*this);

        while (inner && !isStopped && !hasFailed) {
            // Cleared so that `Nothing` after resuming means that the frame has ended or awaits
            // another routine. If A awaits B, `Enter` makes B the innermost and the loop runs it;
            // once B is done, `Leave` brings A back and the loop resumes it.
            inner->wait = {};
            const auto frame = Routine::Frame::from_promise(*inner);
            if (!frame.done()) frame.resume();
            if (isStopped || hasFailed) break;
            if (inner->wait.kind != RoutineWait::For::Nothing) {
                sinceFrame = Time::frameCount;
                return running.waits = true;
            }
            // A frame stays suspended at its end, so it has to be destroyed here.
            if (Routine::Frame::from_promise(*inner).done()) Leave();
        }
        return false;
    }

    /// Ends the frames whose object has ended, with all that they await. True when an outer one can go on.
    bool DropEnded()
    {
        // Finds the outermost ended one, as the loop goes outwards. If A awaits B, B awaits C and
        // B's object has ended, C and B go and A can go on. If it is A's, nothing is left and the
        // result is false.
        RoutinePromise* ended = nullptr;
        for (RoutinePromise* frame = inner; frame; frame = frame->outer) {
            if (frame->OwnerEnded()) ended = frame;
        }
        if (!ended) return false;
        const RoutinePromise* next = ended->outer;
        while (inner != next) Leave();
        return inner;
    }

    void Leave()
    {
        // `inner` moves on first: destructors of the frame's locals may run code that gets back to
        // this routine.
        RoutinePromise* left = std::exchange(inner, inner->outer);
        Routine::Frame::from_promise(*left).destroy();
    }
    void End()
    {
        while (inner) Leave();
    }
    void Release()
    {
        if (--users > 0) return;
        // The destructor leaves frames alone, so they are destroyed before it.
        End();
        delete this;
    }
};

namespace
{

struct Lists {
    std::vector<RoutineRef> waiting;  // in the order in which they began to wait
    // While this isn't empty, a pass is under way.
    std::vector<RoutineRef> passing;  // those that a pass has taken out to look at
    std::vector<RoutineRef> staying;

    static Lists& Get()
    {
        static Lists& lists = *new Lists;
        return lists;
    }
};

}

Routine::~Routine()
{
    // Only a routine neither started nor awaited still has its frame; `Release` hands it over.
    if (frame) frame.destroy();
}

RoutineRef::RoutineRef(RunningRoutine* running) : running(running)
{
    if (running) ++running->users;
}

RoutineRef::~RoutineRef()
{
    if (running) running->Release();
}

bool RoutineRef::finished() const
{
    return !running || running->finished();
}

void RoutinePromise::unhandled_exception()
{
    // Thrown again to tell the types apart. A standard exception ends the whole routine, the
    // awaiting frames included; they don't get to catch it.
    try {
        throw;
    } catch (const std::exception& error) {
        running->hasFailed = true;
        Log::Write(error);
    }  // anything else is a script error on its way
}

RoutinePromise::Suspend RoutinePromise::await_transform(WaitSeconds time)
{
    // The deadline is fixed as the wait begins: 2.5 seconds from time 10 end at 12.5.
    return {wait, {RoutineWait::For::Time, Time::time + time.seconds}};
}

RoutinePromise::Suspend RoutinePromise::await_transform(WaitRealSeconds time)
{
    return {wait, {RoutineWait::For::RealTime, Time::realtimeSinceStartup() + time.seconds}};
}

void RoutinePromise::Enter(Routine inner)
{
    // The running routine owns the frame from here on. Nothing is resumed yet; the loop in
    // `Advance` does that.
    RoutinePromise& next = inner.Release().promise();
    next.running = running;
    next.outer = this;
    running->inner = &next;
}

RoutineRef Routines::Start(const Referable* starter, Routine routine)
{
    const Routine::Frame frame = routine.Release();
    if (!frame) return {};
    if (frame.promise().OwnerEnded()) {
        frame.destroy();
        return {};
    }
    auto* running = new RunningRoutine(starter ? starter->Id() : 0);
    // The first user, without which nothing would hold the routine during its first step.
    const RoutineRef ref(running);
    running->inner = &frame.promise();
    running->inner->running = running;
    if (!running->Advance()) return ref;
    Lists::Get().waiting.push_back(ref);
    if (starter) RunningRoutine::ByStarter()[running->starter].push_back(running);
    return ref;
}

void Routines::Stop(const RoutineRef& routine)
{
    if (!routine) return;
    routine.running->isStopped = true;
    // A running one is ended by `Advance` as soon as control returns there. Its entry in the lists
    // stays until a pass finds it without frames.
    if (!routine.running->isRunning) routine.running->End();
}

void Routines::StopAll(const Referable& starter)
{
    const auto found = RunningRoutine::ByStarter().find(starter.Id());
    if (found == RunningRoutine::ByStarter().end()) return;
    const std::vector<RoutineRef> those(found->second.begin(), found->second.end());  // ending one may start and stop others
    for (const RoutineRef& routine : those) Stop(routine);
}

void Routines::StopEverything()
{
    std::vector<RoutineRef> those;
    const Lists& lists = Lists::Get();
    // In the middle of a pass, routines are spread over all three. Slots that the pass has emptied
    // are skipped by `Stop`.
    for (const auto* list : {&lists.staying, &lists.passing, &lists.waiting})
        those.insert(those.end(), list->begin(), list->end());
    for (const RoutineRef& routine : those) Stop(routine);
}

/// Shows `step` all that wait. Those it returns true for stay where they are, ahead of those that begin to wait meanwhile.
template <class Step>
static void Pass(Step step)
{
    Lists& lists = Lists::Get();
    if (!lists.passing.empty()) return;  // called from inside a routine
    // Leaves `waiting` empty for those that begin to wait during the pass, so they aren't looked
    // at twice in it.
    lists.passing.swap(lists.waiting);
    for (size_t i = 0; i < lists.passing.size(); ++i) {
        const RoutineRef routine = lists.passing[i];
        if (!step(routine)) continue;
        lists.staying.push_back(std::move(lists.passing[i]));
        lists.passing[i] = {};
    }
    lists.passing.clear();
    // If B of A, B, C is resumed and waits again, the order becomes A, C, B.
    lists.staying.insert(lists.staying.end(), lists.waiting.begin(), lists.waiting.end());
    lists.waiting.swap(lists.staying);
    lists.staying.clear();
}

void Routines::Resume(bool atEndOfFrame)
{
    Pass([atEndOfFrame](const RoutineRef& ref) {
        RunningRoutine& routine = *ref.running;
        // When an awaited routine was dropped, the outer one goes on at once, in either pass and
        // without asking `IsDue`.
        const bool goesOn = routine.DropEnded();
        if (!routine.inner) return false;
        if (!goesOn && !routine.IsDue(atEndOfFrame)) return true;
        if (routine.Advance()) Lists::Get().waiting.push_back(ref);
        return false;
    });
}

void Routines::ResumeWaiting()
{
    Resume(false);
}

void Routines::ResumeEndOfFrame()
{
    Resume(true);
}

void Routines::DropEnded()
{
    for (const RoutineRef& ref : Lists::Get().waiting) {
        // A running frame can't be destroyed, so it is passed over.
        if (!ref.running->isRunning) ref.running->DropEnded();
    }
}

int CountWaitingRoutines()
{
    // Stopped ones may still be listed until the next pass, hence the check.
    return static_cast<int>(std::ranges::count(Lists::Get().waiting, false, &RoutineRef::finished));
}

// The comma expression sets the hook during static initialisation; the value itself has no use.
static const bool attached = (ObjectTable::beforeFree = &Routines::DropEnded, true);

}
