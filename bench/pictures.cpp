/*
 * Times the shrinking of a 2048-pixel square texture to 512 against a plain loop that takes nine
 * weighted samples for each target pixel. Both start from the same generated picture, which is
 * made before the clock starts.
 */
#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "host/render/textures/texture.h"
#include "net/pictures/texture_manager.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

using namespace Draxen;

namespace
{

// Side must be a power of two, because the baseline wraps coordinates with the mask Side - 1.
constexpr int Side = 2048, Shrunk = 512;

std::vector<Color32> Noise()
{
    std::vector<Color32> pixels(Side * Side);
    // Red changes with each pixel, green every 32 and blue once a row. Pixel 2048, the first of
    // the second row, gets 0, 64, 1.
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = {uint8_t(i), uint8_t(i >> 5), uint8_t(i >> 11)};
    return pixels;
}

void CompressTexture(benchmark::State& state)
{
    const auto scripts = Make<Manager::LuaManager>();  // not started: nobody hears of the work
    const auto before = std::exchange(AppFacade::luaManager, scripts);
    const auto textures = Make<Manager::TextureManager>();
    const Ref<Texture2D> source = New<Texture2D>(Side, Side, TextureFormat::RGBA32, false);
    source->SetPixels32(Noise());
    for (auto _ : state) {
        DestroyNow(textures->CompressTexture(*source, Shrunk).Get());
        FreeEnded();
    }
    DestroyNow(source.Get());
    // Puts back the manager that was there before, for whatever runs next.
    AppFacade::luaManager = before;
}

void SampleNineTimes(benchmark::State& state)
{
    const std::vector<Color32> source = Noise();
    std::vector<Color32> target(Shrunk * Shrunk);
    // The mask wraps both ways: -1 becomes 2047 and 2048 becomes 0.
    const auto at = [&](int x, int y) { return Color(source[size_t((y & (Side - 1)) * Side + (x & (Side - 1)))]); };
    const auto sample = [&](int column, int row) {
        const float x = float(column) / (Shrunk - 1) * Side, y = float(row) / (Shrunk - 1) * Side;
        // Conversion to int cuts toward zero, so Side is added first to round down below zero too.
        // Column -1 gives x of about -4.008, left -5 and right about 0.992.
        const int left = int(x + Side) - Side, bottom = int(y + Side) - Side;
        const float right = x - float(left), up = y - float(bottom);
        return (at(left, bottom) * (1 - right) + at(left + 1, bottom) * right) * (1 - up) +
               (at(left, bottom + 1) * (1 - right) + at(left + 1, bottom + 1) * right) * up;
    };
    for (auto _ : state) {
        for (int i = 0; i < Shrunk * Shrunk; ++i) {
            Color sum;
            for (int dy = -1; dy <= 1; ++dy) {
                // The centre weighs 0.25, the four sides 0.125 and the corners 0.0625, which adds
                // up to 1 and keeps the brightness.
                for (int dx = -1; dx <= 1; ++dx)
                    sum = sum + sample(i % Shrunk + dx, i / Shrunk + dy) * ((dx ? 0.25f : 0.5f) * (dy ? 0.25f : 0.5f));
            }
            target[size_t(i)] = Color32(sum);
        }
        benchmark::DoNotOptimize(target.data());
    }
}

}

BENCHMARK(CompressTexture)->Unit(benchmark::kMillisecond);
BENCHMARK(SampleNineTimes)->Unit(benchmark::kMillisecond);
static const Ratio shrinking("CompressTexture", "SampleNineTimes", 1.5);
