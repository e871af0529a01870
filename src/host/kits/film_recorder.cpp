/*
 * Films a texture or the display, at most 30 pictures a second, from a hook at the end of each
 * frame. Each picture is held in `addLatest` until the next one is due or the film stops, and only
 * then are its pixels asked for and given to the writer. Film time adds up the time between
 * frames, without pauses.
 */
#include "host/kits/film_recorder.h"

#include "host/render/device/render_device.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

#include <filesystem>

namespace host
{

FilmRecorder::~FilmRecorder()
{
    FrameLoop::RemoveHook(hook);
}

void FilmRecorder::Start(const std::string& path)
{
    const Texture* const source = Source();
    const Texture& shape = source ? *source : RenderTexture::display();
    const std::filesystem::path place = path;
    // Compares whole parts of the path: "a/../b" is refused, "a..b" is not.
    if (std::ranges::find(place, "..") != place.end()) throw std::runtime_error(path + " leads out of its folder");
    std::error_code error;
    std::filesystem::create_directories(place.parent_path(), error);
    if (std::filesystem::is_regular_file(path, error)) std::filesystem::remove(path, error);  // an old film may still be written
    film = std::make_shared<FilmWriter>(path, shape.width(), shape.height());
    isPaused = false;
    pictures = 0;
    seconds = 0;
    lastTime = Time::realtimeSinceStartup();
    constexpr int BeforeTheDevice = -15;
    hook = FrameLoop::AddHook(FramePoint::FrameEnd, BeforeTheDevice, [this] { AddPicture(); });
}

void FilmRecorder::Stop(Done done)
{
    if (!film) return;
    FrameLoop::RemoveHook(std::exchange(hook, 0));
    // The last picture is still held back and has to reach the writer before `Finish`.
    if (addLatest) std::exchange(addLatest, nullptr)();
    std::exchange(film, nullptr)->Finish(std::move(done));
}

void FilmRecorder::AddSound(std::string samples, int rate, int channels)
{
    if (film && !isPaused) film->AddSound(std::move(samples), rate, channels);
}

void FilmRecorder::UseTexture(const Ref<Texture>& wanted)
{
    texture = wanted;
    // Tells a chosen null, which films black, from no choice, which films the display.
    usesTexture = true;
}

const Texture* FilmRecorder::Source() const
{
    return usesTexture ? texture.Get() : &RenderTexture::display();
}

static std::function<PixelImage()> PixelsOf(const Texture* source)
{
    if (const auto* target = dynamic_cast<const RenderTexture*>(source)) return RenderDevice::current().FetchLater(*target);
    const PixelImage* const pixels = source ? source->Pixels() : nullptr;
    return [shown = pixels ? *pixels : PixelImage(TextureFormat::RGBA32, 16, 9, Color{0, 0, 0, 1})] { return shown; };
}

void FilmRecorder::AddPicture()
{
    constexpr double PicturesPerSecond = 30, Rounding = 1e-6, LongestStandstill = 1;  // a minimised game shows nothing
    // `lastTime` moves on during a pause too, so that the pause does not count afterwards.
    const double now = Time::realtimeSinceStartup(), passed = now - std::exchange(lastTime, now);
    if (isPaused) return;
    if (pictures > 0) seconds += std::min(passed, LongestStandstill);
    // The first picture is at 0 and sets `pictures` to 1, so the second is due at 1/30 of a
    // second.
    if (seconds * PicturesPerSecond + Rounding < static_cast<double>(pictures)) return;
    // Counts places in time rather than pictures made: after a standstill of one second it goes
    // from 1 to 31, and the places between stay empty.
    pictures = static_cast<int64_t>(seconds * PicturesPerSecond + Rounding) + 1;
    if (addLatest) addLatest();
    addLatest = [film = film, pixels = PixelsOf(Source()), time = seconds] { film->AddPicture(pixels(), time); };
}

}
