#pragma once

#include "core/names.h"
#include "host/sound/sound_handles.h"

#include <string>

namespace Draxen::Audio
{

/// What the sound classes ask of the device, and places in the world as the sound system takes them.
class RuntimeUtils
{
public:
    /// Classes of devices; each has settings of its own.
    enum class Platform : int {
        None,
        PlayInEditor,
        Default,
        Desktop,
        Mobile,
        MobileHigh,
        MobileLow,
        Console,
        Windows,
        Mac,
        Linux,
        iOS,
        Android,
        WindowsPhone,
        XboxOne,
        PS4,
        WiiU,
        PSVita,
        AppleTV,
        UWP,
        Switch,
        Count
    };
    static Platform GetCurrentPlatform();

    static Attributes3D To3DAttributes(Vector3 position);
    static Attributes3D To3DAttributes(const Transform& object, const Body* body = nullptr);  // the body moves it
    static Attributes3D To3DAttributes(const Transform& object, const Body2D* body);

    static std::string GetPluginPath(std::string_view pluginName);
    static void EnforceLibraryOrder();  // the second library needs the first
};

/// How the sound system is set up on a class of devices.
struct SoundSettings {
    static const SoundSettings& Of(RuntimeUtils::Platform platform);

    int realChannels, virtualChannels;
    int sampleRate;
    int speakerMode = 2;      // stereo
    bool liveUpdate = false;  // lets the authoring tool change sounds while the game runs
    std::vector<std::string_view> plugins;
};

}
