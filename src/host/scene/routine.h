#pragma once

#include "host/object/object.h"

#include <coroutine>

namespace host
{

class RoutinePromise;
class RunningRoutine;

/// Work that spans frames: a coroutine, begun by `Component::StartRoutine` or awaited by another one. A member routine
/// belongs to its object: that of an `Object` ends with it, a `Shared` is held until the routine has ended.
class Routine
{
public:
    using Frame = std::coroutine_handle<RoutinePromise>;

    explicit Routine(Frame frame) : frame(frame) {}
    Routine(Routine&& other) noexcept : frame(std::exchange(other.frame, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept
    {
        std::swap(frame, other.frame);
        return *this;
    }
    ~Routine();

    Frame Release() { return std::exchange(frame, nullptr); }

private:
    Frame frame;
};

/// A routine that was started. An empty one, from an inactive starter, counts as finished.
class RoutineRef
{
public:
    RoutineRef() = default;
    explicit RoutineRef(RunningRoutine* running);
    RoutineRef(const RoutineRef& other) : RoutineRef(other.running) {}
    RoutineRef(RoutineRef&& other) noexcept : running(std::exchange(other.running, nullptr)) {}
    RoutineRef& operator=(RoutineRef other) noexcept
    {
        std::swap(running, other.running);
        return *this;
    }
    ~RoutineRef();

    explicit operator bool() const { return running; }
    bool finished() const;  // after its end, a stop or an exception
    bool isDone() const { return finished(); }
    friend bool operator==(const RoutineRef& a, const RoutineRef& b) { return a.running == b.running; }

private:
    friend class Routines;
    RunningRoutine* running = nullptr;
};

// What a routine may wait for: these, another routine, and whatever is held or referred to and has `isDone()`.
// They are plain values and may be shared; the deadline belongs to the routine.
struct NextFrame {};
struct EndOfFrame {};
struct WaitSeconds {
    float seconds = 0;  // game time
};
struct WaitRealSeconds {
    float seconds = 0;
};

/// Runs what has been started. The frame loop calls it; components start and stop through it.
class Routines
{
public:
    /// Runs the first step. `starter`, a component or none, stops all of its own by `StopAll`.
    static RoutineRef Start(const Referable* starter, Routine routine);
    static void Stop(const RoutineRef& routine);
    static void StopAll(const Referable& starter);
    static void StopEverything();

    static void ResumeWaiting();  // those that wait for the next frame, a time or an object
    static void ResumeEndOfFrame();
    static void DropEnded();  // whose object has ended: their locals go before its memory does

private:
    static void Resume(bool atEndOfFrame);
};

/// What one wait needs; kept in the routine's frame while it waits.
struct RoutineWait {
    enum class For : uint8_t { Nothing, NextFrame, EndOfFrame, Time, RealTime, Object };
    For kind = For::Nothing;
    double until = 0;
    const void* object = nullptr;
    bool (*isDone)(const void* object) = nullptr;
};

class RoutinePromise
{
public:
    RoutinePromise() = default;
    template <class T, class... P>
        requires std::is_base_of_v<Referable, T>
    explicit RoutinePromise(T& object, P&...) : owner(&object), isOwned(true)
    {
        if constexpr (std::is_base_of_v<Shared, T>) {
            if (!object.ended()) held = const_cast<std::remove_const_t<T>*>(&object);
        }
    }
    template <class T, class... P>
        requires(!std::is_base_of_v<Referable, T>)
    explicit RoutinePromise(T&, P&...)
    {}

    Routine get_return_object() { return Routine(Routine::Frame::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception();

    struct Suspend {
        RoutineWait& wait;
        RoutineWait next;
        bool await_ready() const { return false; }
        void await_suspend(std::coroutine_handle<>) const { wait = next; }
        void await_resume() const {}
    };
    template <class H>
    struct SuspendFor {  // keeps what is waited for
        RoutineWait& wait;
        H object;
        bool await_ready() const { return IsDone(&object); }
        void await_suspend(std::coroutine_handle<>) const { wait = {RoutineWait::For::Object, 0, &object, &IsDone}; }
        void await_resume() const {}
        static bool IsDone(const void* object)
        {
            const H& it = *static_cast<const H*>(object);
            if constexpr (requires { it.isDone(); })
                return it.isDone();
            else
                return !it || it->isDone();  // a routine that has ended is done
        }
    };
    struct SuspendInto {
        RoutinePromise& outer;
        Routine inner;
        bool await_ready() const { return false; }
        void await_suspend(std::coroutine_handle<>) { outer.Enter(std::move(inner)); }
        void await_resume() const {}
    };

    Suspend await_transform(NextFrame) { return {wait, {RoutineWait::For::NextFrame}}; }
    Suspend await_transform(EndOfFrame) { return {wait, {RoutineWait::For::EndOfFrame}}; }
    Suspend await_transform(WaitSeconds time);
    Suspend await_transform(WaitRealSeconds time);
    SuspendInto await_transform(Routine inner) { return {*this, std::move(inner)}; }
    template <class H>
    SuspendFor<std::remove_cvref_t<H>> await_transform(H&& object)
    {
        return {wait, std::forward<H>(object)};
    }

private:
    friend class RunningRoutine;
    friend class Routines;

    void Enter(Routine inner);
    bool OwnerEnded() const { return isOwned && !owner; }

    RoutineWait wait;
    RunningRoutine* running = nullptr;
    RoutinePromise* outer = nullptr;
    Ref<const Referable> owner;
    Held<Shared> held;
    bool isOwned = false;
};

/// Parameters outlive the call that passed them, so they are values, `Ref` or `Held`.
template <class P>
inline constexpr bool isRoutineParameter =
    !std::is_reference_v<P> && !std::is_pointer_v<P> && !std::is_same_v<std::remove_const_t<P>, std::string_view>;

template <class... P>
struct RoutineTraits {
    static_assert((isRoutineParameter<P> && ...), "a routine takes values, Ref and Held");
    using promise_type = RoutinePromise;
};
template <class T, class... P>
struct RoutineTraits<T&, P...> {
    static_assert(std::is_base_of_v<Referable, std::remove_const_t<T>>,
                  "a routine is a member of an Object or a Shared, no lambda");
    static_assert((isRoutineParameter<P> && ...), "a routine takes values, Ref and Held");
    using promise_type = RoutinePromise;
};

}

template <class... P>
struct std::coroutine_traits<host::Routine, P...> : host::RoutineTraits<P...> {};
