/*
 * Works out the clip's time from the real-time clock when asked, so no step per frame moves it:
 * `base` is the clip's time at the moment `startedAt`. Changes of pace or place, other than
 * `Stop`, first go through `Settle`, which moves that pair to the present. `Open` prefers a file,
 * then the table `known`, then a download that ends in `OnFetched`. Pictures follow this time when
 * drawn, the sound by a hook at the end of the frame.
 */
#include "host/device/video_clip.h"

#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/films/film_pictures.h"
#include "host/films/film_sound.h"
#include "host/net/http_fetch.h"
#include "host/object/describe.h"
#include "host/render/textures/pixel_image.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

#include <filesystem>

namespace host
{

namespace
{

std::map<std::string, VideoClip::Info, std::less<>> known;

const VideoClip::Info* FindInfo(std::string_view url)
{
    auto found = known.find(url);
    // Without a slash `rfind` gives npos and adding 1 wraps to 0, so the whole name is looked up
    // again. "films/intro.mp4" falls back to "intro.mp4".
    if (found == known.end()) found = known.find(url.substr(url.rfind('/') + 1));
    return found != known.end() ? &found->second : nullptr;
}

/// Takes what a server sends into a file without a name, which ends with this.
class FilmFile : public DownloadHandler
{
public:
    static constexpr size_t MostBytes = 512 << 20;

    FilmFile() : DownloadHandler(MostBytes) {}

    bool ReceiveData(std::string_view chunk) override
    {
        size += chunk.size();
        return file && size <= MostBytes && std::fwrite(chunk.data(), 1, chunk.size(), file.get()) == chunk.size();
    }
    std::string Path() const  // once it is complete
    {
        // Flushed because the film is read through a second opening of the file, which can't see
        // bytes still in this buffer. The path holds only while `file` is open, so `download` has
        // to keep the handler.
        return file && std::fflush(file.get()) == 0 ? "/proc/self/fd/" + std::to_string(fileno(file.get())) : "";
    }

private:
    const std::unique_ptr<FILE, int (*)(FILE*)> file{std::tmpfile(), &std::fclose};
    size_t size = 0;
};

}

void VideoClip::Add(std::string_view urlOrFile, const Info& info)
{
    known.insert_or_assign(std::string(urlOrFile), info);
}

void VideoClip::RemoveAll()
{
    known.clear();
}

VideoClip::~VideoClip()
{
    if (download) download->Abort();
    FrameLoop::RemoveHook(soundHook);
}

bool VideoClip::Open(std::string_view newUrl)
{
    url = newUrl;
    const Info* const found = FindInfo(newUrl);
    isOpen = found && found->length > 0;
    if (isOpen) info = *found;
    // The file is tried even if the table knows the address, and its facts then replace the
    // table's.
    isOpen = OpenFile(url) || isOpen;
    // `download` is emptied before `Abort`, so that an `OnFetched` from the old one finds no match
    // and returns.
    if (download) std::exchange(download, nullptr)->Abort();
    if (!isOpen && (url.starts_with("http://") || url.starts_with("https://"))) Fetch();
    failed = !isOpen;
    openedAt = Time::frameCount;
    runs = false;
    base = 0;
    return isOpen;
}

/// Relative paths lie among the application's assets or in the folder for persistent data.
bool VideoClip::OpenFile(std::string_view name)
{
    constexpr std::string_view Scheme = "file://";
    film = nullptr;
    sound = nullptr;
    const std::filesystem::path path = name.starts_with(Scheme) ? name.substr(Scheme.size()) : name;
    if (std::ranges::find(path, "..") != path.end()) return false;  // it leads out of them
    for (const std::filesystem::path folder : {HostPaths::streamingAssetsPath(), HostPaths::persistentDataPath()}) {
        std::error_code error;
        const std::filesystem::path file = folder / path;
        // The first folder with a film wins. An absolute path takes the folder's place when
        // joined, which is how a downloaded file under /proc is found.
        if (film || path.empty() || !std::filesystem::is_regular_file(file, error)) continue;
        Log::Guard([&] {
            film = std::make_shared<FilmPictures>(file.string());
            if (film->hasSound()) sound = std::make_shared<FilmSound>(file.string());
        });
    }
    if (sound && !soundHook) soundHook = FrameLoop::AddHook(FramePoint::FrameEnd, 0, [this] { FollowBySound(); });
    if (film) info = {film->width(), film->height(), film->length()};
    return film && info.length > 0;
}

void VideoClip::Fetch()
{
    download = Make<HttpFetch>(url);
    download->handler = Make<FilmFile>();
    download->completed.Add(this, &VideoClip::OnFetched);
    download->Send();
    // The preset length of 10 lets `Play` and `Seek` work before the film has come.
    info = {};
    isOpen = true;
}

void VideoClip::OnFetched(AsyncOperation* operation)
{
    if (download.Get() != operation) return;  // something else has been opened
    isOpen = download->result == HttpFetch::Result::Success && OpenFile(static_cast<const FilmFile&>(*download->handler).Path());
    failed = !isOpen;
    openedAt = Time::frameCount;
    // `Play` may have been called during the download. The clock starts on arrival, so that the
    // wait isn't counted.
    startedAt = Time::realtimeSinceStartup();
}

void VideoClip::FollowBySound()
{
    if (sound) sound->Follow(time(), playing() ? speed_ : 0, mute ? 0 : Mathx::Clamp01(volume));
}

bool VideoClip::IsReady() const
{
    return isOpen && !isFetching() && Time::frameCount >= openedAt + 2;
}

int VideoClip::width() const
{
    return IsReady() ? info.width : 0;
}

int VideoClip::height() const
{
    return IsReady() ? info.height : 0;
}

double VideoClip::length() const
{
    return IsReady() ? info.length : 0;
}

double VideoClip::Played() const
{
    // With `base` 3, 4 seconds since `startedAt` and speed 2 this gives 3 + 4 * 2 = 11, even for a
    // clip of 10 seconds.
    return runs && !isFetching() ? base + (Time::realtimeSinceStartup() - startedAt) * speed_ : base;
}

void VideoClip::Settle()
{
    // Read before anything changes, since it depends on the old `base`, `startedAt` and `runs`.
    // Storing the error next makes it last: a later `Seek` to before `failAt` doesn't clear it.
    const bool still = WouldPlay();
    failed = error();
    base = time();
    startedAt = Time::realtimeSinceStartup();
    runs = still;
}

double VideoClip::time() const
{
    const double played = Played();
    if (info.failAt >= 0 && played >= info.failAt) return info.failAt;
    return loop_ ? std::fmod(played, info.length) : std::min(played, info.length);
}

bool VideoClip::error() const
{
    return failed || (isOpen && info.failAt >= 0 && Played() >= info.failAt);
}

bool VideoClip::WouldPlay() const
{
    return runs && !error() && (loop_ || Played() < info.length);
}

float VideoClip::Brightness(float across) const
{
    // At 4 of 10 seconds, 0.3 across lies in the bar (3 < 4) and gives 1, while 0.5 gives 0.85 *
    // 0.5 = 0.425.
    return isOpen && across * info.length < time() ? 1 : 0.85f * across;
}

double VideoClip::pictureTime() const
{
    if (!film) return time();
    film->Show(time());
    return film->shownTime();
}

void VideoClip::Draw(PixelImage& target) const
{
    if (film) {
        film->Show(time());
        return film->Draw(target);
    }
    target.Open();
    for (int x = 0; x < target.width; ++x) {
        const float brightness = Brightness((static_cast<float>(x) + 0.5f) / static_cast<float>(target.width));
        target.Set(x, 0, {brightness, brightness, brightness, 1});
    }
    for (int y = 1; y < target.height; ++y) std::copy(target.At(0, 0), target.At(0, 1), target.At(0, y));  // all rows are alike
}

void VideoClip::Draw(uint8_t* y, uint8_t* u, uint8_t* v, int stride) const
{
    if (film) {
        film->Show(time());
        return film->Draw(y, u, v, stride);
    }
    constexpr float Black = 16, Range = 219;
    for (int x = 0; x < info.width; ++x) {
        const float brightness = Brightness((static_cast<float>(x) + 0.5f) / static_cast<float>(info.width));
        y[x] = static_cast<uint8_t>(Black + Range * brightness);
    }
    for (int row = 1; row < info.height; ++row) std::copy_n(y, info.width, y + row * stride);
}

void VideoClip::Play()
{
    if (!isOpen || WouldPlay()) return;
    Settle();
    if (base >= info.length) base = 0;
    runs = true;
}

void VideoClip::Pause()
{
    Settle();
    runs = false;
}

void VideoClip::Stop()
{
    runs = false;
    base = 0;
}

void VideoClip::Seek(double seconds)
{
    // A clip that has reached its end stays stopped, as `Settle` clears `runs`. One that still
    // runs goes on from the new place.
    Settle();
    base = std::clamp(seconds, 0.0, info.length);
}

void VideoClip::SetSpeed(float speed)
{
    Settle();
    speed_ = speed;
}

void VideoClip::SetLoop(bool loop)
{
    // Settled under the old setting: 23 seconds of a looping clip of 10 become 3 first. Otherwise
    // it would be at its end as soon as the loop is off.
    Settle();
    loop_ = loop;
}

void VideoClip::Describe(TypeBuilder<VideoClip>& t)
{
    t.Name("Host.VideoClip").Base<Shared>();
    t.Method("Add", [](std::string_view urlOrFile, double seconds) { Add(urlOrFile, {.length = seconds}); });
}

static const Registered<VideoClip> registered;

}
