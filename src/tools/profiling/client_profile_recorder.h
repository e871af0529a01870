#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::Profile
{

/// Figures for the scripts' performance records.
class ClientProfileRecorder : public Shared
{
public:
    static float frameRate();  // of this frame
    static int platformLevel(), qualityLevel();
    static double virtualMemorySize() { return 0; }  // it isn't measured
    static void ToggleMemoryProfilePanel();

    static void Describe(TypeBuilder<ClientProfileRecorder>& t);
};

/// The scripts mark here when they show an appearance. This build records nothing.
class AppearanceProfiler : public Shared
{
public:
    static void sendAppearancePerformanceInfo(int id, int physiqueId) {}
    static void stopRecord() {}

    static void Describe(TypeBuilder<AppearanceProfiler>& t);
};

}
