#include "programs/client/display.h"

#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/render/device_caps.h"
#include "host/scene/application.h"
#include "host/sound/sound_system.h"
#include "programs/client/options.h"

#include <thread>

using namespace host;

/// Stays without window where there is no screen that OpenGL can draw on.
void Display::OpenWindow(const Options& options)
{
    const bool wantsNone = options.isCheck || !options.picturesFolder.empty();
    if (!options.wantsWindow.value_or(!wantsNone && Window::HasScreen())) return;
    try {
        GlContext::AskForVersion();
        window = std::make_unique<Window>("Game", options.width, options.height);
        device = std::make_unique<GlDevice>(std::make_unique<GlContext>(*window->handle()));
    } catch (const std::runtime_error& error) {
        if (options.wantsWindow) throw;
        Log::Write(LogType::Warning, error.what());
        window = nullptr;
    }
}

Display::Display(const Options& options)
{
    OpenWindow(options);
    if (!window) ScreenInfo::width = options.width, ScreenInfo::height = options.height;
    if (!window && !options.picturesFolder.empty()) device = std::make_unique<GlDevice>();
    if (!device) return;
    device->FillCaps();
    if (!window) DeviceCaps::current().deviceName = "Pictures";  // nobody waits for them, so the game leaves nothing out
    RenderDevice::Use(device.get());
    SoundOptions::isHeard = window && !options.isCheck;
}

Display::~Display()
{
    RenderDevice::Use(nullptr);
}

std::optional<float> Display::AwaitFrame()
{
    constexpr double LeftToTheScreen = 0.001;  // its pictures wait for it; two waits of full length would miss some
    const double most = ScreenInfo::refreshRate, wanted = Application::targetFrameRate;
    const double rate = wanted > 0 ? std::min(wanted, most) : most;
    std::this_thread::sleep_until(last + std::chrono::duration<double>(1 / rate - LeftToTheScreen));
    if (window) {
        const bool isKnown = window->isAsleep();  // else the game has yet to hear of it, in one more frame
        constexpr float Nap = 0.1f;
        window->Poll(isKnown ? Nap : 0);
        if (isKnown && window->isAsleep()) return std::nullopt;
    }
    const Clock::time_point before = std::exchange(last, Clock::now());
    return std::chrono::duration<float>(last - before).count();
}

void Display::Poll()
{
    if (window) window->Poll();
}
