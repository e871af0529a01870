#include "booted_game.h"
#include "host/device/screen_info.h"
#include "host/render/device/gl/gl_device.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <ctime>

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
        ofTheClock = std::exchange(time, 0) / Samples;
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
    }
    bool showsPictures() const override { return device.showsPictures(); }

    int64_t draws = 0;
    double time = 0;  // microseconds of this thread, whatever else the machine does

private:
    template <class F>
    void Time(F&& call)
    {
        const double start = Now();
        call();
        time += Now() - start - ofTheClock;
    }
    static double Now()
    {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) * 1e-3;
    }

    RenderDevice& device;
    double ofTheClock = 0;  // what looking at it takes
};

/// The first scene on a driver that draws nothing: what the device itself takes. The aim is 5 microseconds a draw.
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
    device.draws = 0, device.time = 0;
    for (auto _ : state) FrameLoop::Step(BootedGame::Frame);
    state.counters["draws"] = benchmark::Counter(static_cast<double>(device.draws), benchmark::Counter::kAvgIterations);
    state.counters["us/draw"] = device.time / static_cast<double>(device.draws);
    RenderDevice::Use(nullptr);
}
BENCHMARK(DrawTheMeadow)->Unit(benchmark::kMillisecond);

}
