/*
 * Times one texture update of the Vulkan video player on a simulated Java side, and next to it the
 * plain copying of one picture's three planes. The player is first brought to a running state: a
 * clip is registered, played for three frames and updated once. Only then does SwapData become an
 * empty method and the timing begin.
 */
#include "host/device/video_clip.h"
#include "host/kits/java.h"
#include "host/kits/video_peer.h"
#include "host/render/materials/shader.h"
#include "host/scene/frame_loop.h"
#include "platform/videoplayer/android_players.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

#include <cstring>

using namespace Live::Engine::TarnPlayer;
using namespace host;

namespace
{

constexpr int Width = 1280, Height = 720;

/// The decoder repeats its first picture, and the shader has no pixel program: only the player's own work is left.
void VulkanVideoFrame(benchmark::State& state)
{
    VideoClip::Add("bench.mp4", {.width = Width, .height = Height, .length = 1e6});
    const auto player = Make<TarnPlayerAndroidVulkan>(PlayerSettings{.yuv = Shader::Find("Standard")});
    player->Play({.url = "bench.mp4"});
    for (int frame = 0; frame < 3; ++frame) FrameLoop::Step(1 / 30.0f);
    // Has to come before SwapData is replaced, while the peer's own method can still deliver the
    // first picture.
    player->UpdateVideoTexture();
    JavaHost::Define("com.kerrow.r38.tarn.TarnWrapperVulkan").Method("SwapData", [](JavaInstance&) {});

    for (auto _ : state) player->UpdateVideoTexture();
    // Without a picture the loop would have timed an update with nothing to do, so the result is
    // marked as an error.
    if (!player->CurTexture()) state.SkipWithError("no picture arrived");
    player->Stop();
    // The empty SwapData would otherwise stay defined for whatever runs next.
    VideoPeer::Define();
}

void CopyThreePlanes(benchmark::State& state)
{
    // 921600 bytes of brightness. Each colour plane has half the width and height, so a quarter of
    // that, 230400; together 1.5 bytes a pixel.
    constexpr size_t Luma = Width * Height;
    const std::vector<std::vector<uint8_t>> decoded{std::vector<uint8_t>(Luma, 1), std::vector<uint8_t>(Luma / 4, 1),
                                                    std::vector<uint8_t>(Luma / 4, 1)};
    auto copies = decoded;
    for (auto _ : state) {
        for (size_t i = 0; i < decoded.size(); ++i) std::memcpy(copies[i].data(), decoded[i].data(), decoded[i].size());
        benchmark::DoNotOptimize(copies.data());
        benchmark::ClobberMemory();
    }
}

}

BENCHMARK(VulkanVideoFrame);
BENCHMARK(CopyThreePlanes);
static const Ratio uploading("VulkanVideoFrame", "CopyThreePlanes", 2);
