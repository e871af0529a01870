#pragma once

#include <memory>

namespace host
{

/// The plug-in of a display processor that interpolates frames. A device lacks it until `Define` is called. The native library
/// and `JavaHost` record the calls.
class FrameRatePeer
{
public:
    static constexpr char Library[] = "pwfrcplugin", JavaClassName[] = "com.draxen.frc.PluginJavaMethod";

    static std::shared_ptr<FrameRatePeer> Define();  // takes the place of the one before

    int apiLevel = 33, irisGeneration = 7, raApiVersion = 2;
    bool supportsGameFrc = true, supportsSeparateUi = true, supportsSuperResolution = true;
    bool canSwitchOn = true;  // while false, a switch-on gets no answer

    /// The client's handler gets the event at the start of the next frame. Switching interpolation sends 3 (on) or 2 (off).
    void Send(int eventId) const;

private:
    void (*handler)(int eventId) = nullptr;
};

}
