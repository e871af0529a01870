#pragma once

#include "host/device/window.h"
#include "host/render/device/gl/gl_device.h"

#include <chrono>
#include <optional>

struct Options;

/// What shows the game: a window, or a device whose pictures are only kept. Without either, draws are recorded.
class Display
{
public:
    explicit Display(const Options& options);  // to be made before the launch
    ~Display();

    bool hasWindow() const { return window != nullptr; }

    /// Sleeps until the next frame is due, and returns the seconds since the last one. None while nobody sees the game: frames
    /// stop in the background, as on a phone.
    std::optional<float> AwaitFrame();

    /// Takes what the player has done.
    void Poll();

private:
    void OpenWindow(const Options& options);

    using Clock = std::chrono::steady_clock;

    std::unique_ptr<host::Window> window;
    std::unique_ptr<host::GlDevice> device;
    Clock::time_point last = Clock::now();
};
