#pragma once

#include "app/boot/state_machine.h"
#include "core/singleton_mono.h"
#include "host/scene/routine.h"

namespace Draxen::GameState
{

/// The first object of the game: it drives the boot from state to state and outlives every scene and restart.
class Root : public Utility::TSingletonMono<Root>
{
public:
    enum class GameMode { Online, Offline };
    static constexpr int DefaultFPS = 30;

    GameMode CurrentGameMode = GameMode::Online;
    std::string CachedDeviceModel, CachedOperatingSystem;
    static int64_t BootTime();  // local ticks

    void StartGame(GameMode mode);

    template <class T>
    void ChangeState(const Value& data = {})
    {
        rootMachine.ChangeState<T>(data);
    }
    template <class T>
    void ChangeStateAsync(const Value& data = {})
    {
        rootMachine.ChangeStateAsync<T>(data);
    }
    Held<Common::StateMachine::State> GetCurrentState() const { return rootMachine.CurrentState; }

    // For what must outlive scenes and the managers' teardown.
    RoutineRef StartCoroutineJob(Routine routine) { return StartRoutine(std::move(routine)); }
    void StopCoroutineJob(const RoutineRef& routine) { StopRoutine(routine); }

    void SetWindowTitle();
    /// The path of a record file named after its time; its folder exists.
    static std::string GetEventLogFilePath(std::string_view prefix, int64_t time = BootTime());

    static void Describe(TypeBuilder<Root>& t);

protected:
    void Awake() override;
    void Update() override;

private:
    Routine LoadAppVersionInfo();
    void OnGameQuit();

    Common::StateMachine::StateMachine rootMachine;
};

}
