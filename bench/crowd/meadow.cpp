/*
 * Puts a CountingDevice between the game and the GL device, boots the game on it, adds the
 * villagers and then measures twice. MeasureFrames runs first, while the device merely passes
 * calls on. MeasureDraws then switches the counting on, which slows each frame because the device
 * waits after the calls it counts. An optional picture is taken before either, so that it isn't
 * part of the numbers.
 */
#include "../booted_game.h"
#include "core/text.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/maths/mathx.h"
#include "host/render/device/gl/gl_device.h"
#include "host/render/materials/shader.h"
#include "programs/client/pictures.h"

#include <epoxy/gl.h>
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <map>

// Says what it takes to draw the meadow with ten people in sight, as the game sets itself up for this machine:
//     meadow [PICTURE FOLDER]
// The processor's time counts all its threads, whatever else the machine does. The second table waits for each draw, and so shows
// what each of them takes.

using namespace host;

namespace
{

// In milliseconds: 2 s and 500,000,000 ns give 2500.
double Now(clockid_t clock)
{
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

/// Hands everything on. While it counts, it waits for each call's end.
class CountingDevice : public RenderDevice
{
public:
    explicit CountingDevice(RenderDevice& device) : device(device) {}

    void SetTargets(const TargetBinding& targets) override
    {
        // Kept as text because Draw and the other calls aren't told the target. It is added to
        // their names until the next SetTargets, so the same shader gets a row for each target it
        // draws to.
        main = targets.main()
                   ? Draxen::Format(" -> {0} {1} x {2}", targets.main()->name, targets.main()->width(), targets.main()->height())
                   : "";
        device.SetTargets(targets);
    }
    void Clear(const ClearDesc& clear) override
    {
        Count([&] { device.Clear(clear); }, "clear");
    }
    void Draw(const ResolvedDraw& draw, const DrawOrigin& origin) override
    {
        Count([&] { device.Draw(draw, origin); }, draw.values.shader->name + " : " + std::to_string(draw.pass));
    }
    void Dispatch(const ResolvedDispatch& dispatch) override
    {
        Count([&] { device.Dispatch(dispatch); }, "dispatch");
    }
    void Copy(const CopyDesc& copy) override
    {
        Count([&] { device.Copy(copy); }, "copy");
    }
    void Fetch(const RenderTexture& target, PixelImage& pixels) override { device.Fetch(target, pixels); }
    void Signal(const DeviceEvent& event) override { device.Signal(event); }
    void EndFrame() override { device.EndFrame(); }
    bool showsPictures() const override { return device.showsPictures(); }

    struct Sum {
        int count = 0;
        double time = 0;
    };
    // Off until MeasureDraws, so that booting and MeasureFrames run without the waiting.
    bool isCounting = false;
    std::map<std::string, Sum> sums;

private:
    template <class F>
    void Count(F&& call, const std::string& name)
    {
        if (!isCounting) return call();
        // The processor time of the whole process, so work that the driver does on its own threads
        // is included.
        const double start = Now(CLOCK_PROCESS_CPUTIME_ID);
        call();
        // GL may return before the work is done. Without waiting here, a call's cost would fall on
        // a later one.
        glFinish();
        Sum& sum = sums[name + main];
        ++sum.count;
        sum.time += Now(CLOCK_PROCESS_CPUTIME_ID) - start;
    }

    RenderDevice& device;
    std::string main;
};

void Run(const std::string& script)
{
    Draxen::AppFacade::luaManager->DoString(script);
}

void Step(int frames)
{
    for (int i = 0; i < frames; ++i) FrameLoop::Step(BootedGame::Frame);
}

/// As a player finds it, with villagers before him.
void Fill()
{
    Run("tour.takeOrder()");
    // Two rows of five: i % 5 * 2 - 4 gives -4 to 4 in steps of 2, and the first five stand at
    // -13, the others at -10. Lua counts from 1, hence the + 1: villager 7 stands at 0 in the
    // second row as a "neighbour".
    Run(R"(
        local actors = require "game.actors"
        local looks = {"villager", "farmer", "neighbour", "smith", "citizen"}
        for i = 0, 9 do
            actors.Actor("Villager " .. i, Vector4(i % 5 * 2 - 4, 0, i < 5 and -13 or -10, 180), 1, looks[i % 5 + 1])
        end)");
    // Five seconds of the game, so that the newcomers' first frames aren't measured.
    Step(150);
}

void MeasureFrames()
{
    constexpr int Frames = 100;
    std::vector<double> times;
    const double all = Now(CLOCK_PROCESS_CPUTIME_ID), own = Now(CLOCK_THREAD_CPUTIME_ID);
    for (int i = 0; i < Frames; ++i) {
        // The wall clock here, and the processor's clocks around the whole loop: with several
        // threads the processor time of a frame can exceed its duration.
        const double start = Now(CLOCK_MONOTONIC);
        Step(1);
        // Waits for the GL work too, so that a frame's time doesn't leak into the next one.
        glFinish();
        times.push_back(Now(CLOCK_MONOTONIC) - start);
    }
    std::ranges::sort(times);
    // Sorted, so the first is the shortest and the one at index 50 the middle, which a few slow
    // frames hardly move.
    std::printf("%.1f ms a frame at best, %.1f in the middle\n", times.front(), times[Frames / 2]);
    std::printf("%.1f ms of the processor, of which the game's own thread takes %.1f\n",
                (Now(CLOCK_PROCESS_CPUTIME_ID) - all) / Frames, (Now(CLOCK_THREAD_CPUTIME_ID) - own) / Frames);
}

void MeasureDraws(CountingDevice& device)
{
    constexpr int Frames = 20;
    device.isCounting = true;
    Step(Frames);
    // The map is ordered by name, so its entries are copied to be sorted by time, the longest
    // first.
    std::vector<std::pair<std::string, CountingDevice::Sum>> sums(device.sums.begin(), device.sums.end());
    std::ranges::sort(sums, std::greater(), [](const auto& entry) { return entry.second.time; });
    std::printf("\n%8s %8s\n", "ms", "draws");
    for (const auto& [name, sum] : sums)
        std::printf("%8.2f %8.1f  %s\n", sum.time / Frames, 1.0 * sum.count / Frames, name.c_str());
}

}

int main(int argc, char** argv)
{
    Log::SetOutput([](const Log::Line& line) {
        if (line.type == LogType::Exception) Log::ToStderr(line);
    });
    GlDevice gl;
    gl.FillCaps();
    ScreenInfo::width = 1280, ScreenInfo::height = 720;
    CountingDevice device(gl);
    // The game has to find the device in use when it boots, so this comes before Ensure.
    RenderDevice::Use(&device);
    BootedGame::Ensure();
    Fill();
    if (argc > 1) Pictures(argv[1]).Take("meadow");
    MeasureFrames();
    MeasureDraws(device);
    // `_Exit` doesn't flush the standard streams, so the tables could be lost without this.
    std::fflush(stdout);
    std::_Exit(0);  // the game needn't end for this
}
