/*
 * Gives scripts a few performance figures, each read from its source at the moment of the call,
 * and a switch for the memory window. Nothing is stored here, and AppearanceProfiler offers the
 * scripts calls that do nothing.
 */
#include "tools/profiling/client_profile_recorder.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "tools/profiling/memory_window.h"

namespace Draxen::Profile
{

float ClientProfileRecorder::frameRate()
{
    // Taken from a single frame and not smoothed: 0.02 seconds give 50.
    return 1 / Time::unscaledDeltaTime;
}

int ClientProfileRecorder::platformLevel()
{
    // The quality manager must exist by now, as the pointer isn't tested; the same holds for
    // qualityLevel.
    return AppFacade::qualityManager->curPlatformLevel;
}

int ClientProfileRecorder::qualityLevel()
{
    return AppFacade::qualityManager->curQualityLevel;
}

void ClientProfileRecorder::ToggleMemoryProfilePanel()
{
    MemoryWindow::ToggleMemoryProfilePanel();
}

void ClientProfileRecorder::Describe(TypeBuilder<ClientProfileRecorder>& t)
{
    t.Name("Draxen.Profile.ClientProfileRecorder").Base<Shared>();
    t.Constructor<>();
    t.Property("frameRate", &frameRate, nullptr);
    t.Property("platformLevel", &platformLevel, nullptr);
    t.Property("qualityLevel", &qualityLevel, nullptr);
    t.Property("virtualMemorySize", &virtualMemorySize, nullptr);
    t.Method("ToggleMemoryProfilePanel", &ToggleMemoryProfilePanel);
}

void AppearanceProfiler::Describe(TypeBuilder<AppearanceProfiler>& t)
{
    t.Name("Draxen.Profile.AppearanceProfiler").Base<Shared>();
    t.Constructor<>();
    t.Method("sendAppearancePerformanceInfo", &sendAppearancePerformanceInfo);
    t.Method("stopRecord", &stopRecord);
}

static const Registered<ClientProfileRecorder, AppearanceProfiler> registered;

}
