#pragma once

#include <memory>

namespace host
{

/// The plug-in of a display processor that interpolates frames, which a device has only once this is defined. Its calls stand
/// in the records of the native library and of `JavaHost`.
class FrameRatePeer
{
public:
    static constexpr char Library[] = "pwfrcplugin", JavaClassName[] = "com.draxen.frc.PluginJavaMethod";

    static std::shared_ptr<FrameRatePeer> Define();  // takes the place of the one before

    int apiLevel = 33, irisGeneration = 7, raApiVersion = 2;
    bool supportsGameFrc = true, supportsSeparateUi = true, supportsSuperResolution = true;

    /// It reaches the handler, if there is one, at the start of the next frame. Switching sends 3 (on) or 2 (off) by itself.
    void Send(int eventId) const;

private:
    void (*handler)(int eventId) = nullptr;
};

}
