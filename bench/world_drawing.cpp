#include "booted_game.h"
#include "host/device/screen_info.h"
#include "host/render/device/gl/gl_device.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

using namespace host;

namespace
{

/// Hands everything on, and counts the draws and the time that all calls take.
class TimedDevice : public RenderDevice
{
public:
    explicit TimedDevice(RenderDevice& device) : device(device)
    {
        constexpr int Samples = 10'000;
        for (int i = 0; i < Samples; ++i) Time([] {});
        ofTheClock = std::exchange(time, {}) / Samples;
    }

    void SetTargets(const TargetBinding& targets) override
    {
        Time([&] { device.SetTargets(targets); });
    }
    void Clear(const ClearDesc& clear) override
    {
        Time([&] { device.Clear(clear); });
    }
    void Draw(const ResolvedDraw& draw, const DrawOrigin& origin) override
    {
        ++draws;
        Time([&] { device.Draw(draw, origin); });
    }
    void Dispatch(const ResolvedDispatch& dispatch) override
    {
        Time([&] { device.Dispatch(dispatch); });
    }
    void Copy(const CopyDesc& copy) override
    {
        Time([&] { device.Copy(copy); });
    }
    void Fetch(const RenderTexture& target, PixelImage& pixels) override { device.Fetch(target, pixels); }
    void Signal(const DeviceEvent& event) override { device.Signal(event); }
    void EndFrame() override
    {
        Time([&] { device.EndFrame(); });
        frames.push_back(std::exchange(time, {}).count() / static_cast<double>(std::max(std::exchange(draws, 0), 1)));
    }
    bool showsPictures() const override { return device.showsPictures(); }

    std::vector<double> frames;  // the microseconds of all calls of each, for each of its draws
    int draws = 0;               // in this frame

private:
    using Clock = std::chrono::steady_clock;  // that of the processor's time takes longer than most calls
    using Microseconds = std::chrono::duration<double, std::micro>;

    template <class F>
    void Time(F&& call)
    {
        const Clock::time_point start = Clock::now();
        call();
        time += Clock::now() - start - ofTheClock;
    }

    RenderDevice& device;
    Microseconds time{}, ofTheClock{};  // the latter: what looking at it takes
};

/// The first scene on a driver that draws nothing: what the device itself takes, with the driver's part of each call. The aim is
/// 5 microseconds a draw, in the frame in the middle: some are interrupted by other programs.
void DrawTheMeadow(benchmark::State& state)
{
    constexpr int FramesUntilAllIsLoaded = 30;
    BootedGame::Ensure();
    setenv("GALLIUM_NOOP", "1", 1);  // read by Mesa's drivers
    GlDevice gl;
    TimedDevice device(gl);
    RenderDevice::Use(&device);
    ScreenInfo::SetResolution(1280, 720, true);
    for (int i = 0; i < FramesUntilAllIsLoaded; ++i) FrameLoop::Step(BootedGame::Frame);
    device.frames.clear();
    for (auto _ : state) FrameLoop::Step(BootedGame::Frame);
    std::ranges::sort(device.frames);
    state.counters["us/draw"] = device.frames[device.frames.size() / 2];
    RenderDevice::Use(nullptr);
}
BENCHMARK(DrawTheMeadow)->Unit(benchmark::kMillisecond);

}
