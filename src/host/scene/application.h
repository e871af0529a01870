#pragma once

#include "host/object/event.h"

#include <string>

namespace host
{

template <class T>
class TypeBuilder;

/// The running program.
class Application
{
public:
    /// False only where a test edits scenes: then just the classes described with `RunsWhileEditing` get hooks.
    inline static bool playing = true;

    inline static std::string version = "1.0.0";
    inline static std::string platform = "Android";
    inline static int platformNumber = 11;             // the same, as servers know it
    static constexpr char engine[] = "Host/1.0";       // its name and version, as servers are told them
    inline static std::vector<std::string> arguments;  // of the process
    inline static bool isDebugBuild = false;
    inline static int targetFrameRate = -1;           // paces interactive runs only; -1: as the device likes
    inline static int backgroundLoadingPriority = 1;  // kept, without effect
    inline static bool isConsoleVisible = false;      // the developers' console on the screen; likewise

    /// Each comes after the hook of the same kind on the active components.
    inline static Event<bool> pauseChanged, focusChanged;
    inline static Event<> quitting;
    inline static Event<> lowMemory;

    /// Static functions of classes that run once in the process.
    inline static Event<> beforeFirstScene, afterFirstScene;
    static void Start(std::string_view firstScene);

    // these take effect at the next frame's start
    static void SetPaused(bool paused);
    static void SetFocused(bool focused);
    static void ReportLowMemory();
    static void Quit();  // runs the components' hooks, raises `quitting`, then destroys everything

    static void OpenUrl(std::string_view url) { openedUrls.emplace_back(url); }  // with whatever the system has for it
    inline static std::vector<std::string> openedUrls;                           // recorded: there is no browser here

    static bool hasQuit();

    static void Describe(TypeBuilder<Application>& t);

private:
    friend class FrameLoop;
    static void RaisePending();
    static void RunQuit();
    template <class F>
    static void TellComponents(uint64_t hook, F&& call);
};

}
