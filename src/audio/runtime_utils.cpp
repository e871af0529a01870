/*
 * Sorts the device into a weak or a strong class, which decides the sound settings, and turns
 * scene transforms into FMOD's 3D attributes. It also loads the native sound libraries, which must
 * happen before other calls into them.
 */
#include "audio/runtime_utils.h"

#include "core/putil.h"
#include "core/text.h"
#include "host/device/system_info.h"
#include "host/kits/java.h"
#include "host/physics/body.h"
#include "host/scene/transform.h"
#include "host/sound/sound_system.h"

#include <filesystem>
#include <fstream>

namespace Draxen::Audio
{

RuntimeUtils::Platform RuntimeUtils::GetCurrentPlatform()
{
    constexpr int Few = 5, Many = 7, FastKHz = 2'000'000;
    const int processors = SystemInfo::current().processorCount;
    // Up to 4 processors are weak and 8 or more strong. With 5 to 7 the top frequency decides:
    // 1,800,000 kHz is weak, 2,000,000 strong.
    if (processors < Few) return Platform::MobileLow;
    if (processors > Many) return Platform::MobileHigh;
    int kHz = 0;
    std::ifstream("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq") >> kHz;  // stays 0 when it can't be read
    return kHz < FastKHz ? Platform::MobileLow : Platform::MobileHigh;
}

Attributes3D RuntimeUtils::To3DAttributes(Vector3 position)
{
    Attributes3D attributes;
    attributes.position = position;
    return attributes;
}

Attributes3D RuntimeUtils::To3DAttributes(const Transform& object, const Body* body)
{
    return {object.position(), body ? body->velocity : Vector3(), object.forward(), object.up()};
}

Attributes3D RuntimeUtils::To3DAttributes(const Transform& object, const Body2D* body)
{
    // With one argument this is the overload for Body, which leaves the velocity at its default.
    Attributes3D attributes = To3DAttributes(object);
    if (body) attributes.velocity = {body->velocity.x, body->velocity.y, 0};
    return attributes;
}

std::string RuntimeUtils::GetPluginPath(std::string_view pluginName)
{
    // The application's name is the folder above the data path: /x/my.app/files and the plugin
    // reverb give /data/data/my.app/lib/libreverb.so.
    const std::filesystem::path data(Utility::PUtil::persistentDataPath());
    return Format("/data/data/{0}/lib/lib{1}.so", data.parent_path().filename().string(), pluginName);
}

void RuntimeUtils::EnforceLibraryOrder()
{
    const JavaClass system("java.lang.System");
    system.CallStatic("loadLibrary", "fmod");
    system.CallStatic("loadLibrary", "fmodstudio");

    // One harmless call into each makes sure that it is there.
    int now, peak;
    SoundSystem::GetMemoryStats(now, peak, true);
    Guid none;
    SoundSystem::ParseId("", none);
}

const SoundSettings& SoundSettings::Of(RuntimeUtils::Platform platform)
{
    static const SoundSettings weak{32, 256, 24000}, strong{64, 512, 48000};
    // Every class but MobileLow gets the strong settings.
    return platform == RuntimeUtils::Platform::MobileLow ? weak : strong;
}

}
