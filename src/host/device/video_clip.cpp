#include "host/device/video_clip.h"

#include "host/object/describe.h"
#include "host/scene/time.h"

namespace host
{

namespace
{

std::map<std::string, VideoClip::Info, std::less<>> known;

const VideoClip::Info* FindInfo(std::string_view url)
{
    static constexpr VideoClip::Info Any;
    auto found = known.find(url);
    if (found == known.end()) found = known.find(url.substr(url.rfind('/') + 1));
    if (found != known.end()) return &found->second;
    return VideoClip::playsEverything ? &Any : nullptr;
}

}

void VideoClip::Add(std::string_view urlOrFile, const Info& info)
{
    known.insert_or_assign(std::string(urlOrFile), info);
}

void VideoClip::RemoveAll()
{
    known.clear();
}

bool VideoClip::Open(std::string_view newUrl)
{
    url = newUrl;
    const Info* const found = FindInfo(newUrl);
    isOpen = found && found->length > 0;
    failed = !isOpen;
    if (isOpen) info = *found;
    openedAt = Time::frameCount;
    runs = false;
    base = 0;
    return isOpen;
}

bool VideoClip::IsReady() const
{
    return isOpen && Time::frameCount >= openedAt + 2;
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
    return runs ? base + (Time::realtimeSinceStartup() - startedAt) * speed_ : base;
}

void VideoClip::Settle()
{
    const bool still = playing();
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

bool VideoClip::playing() const
{
    return runs && !error() && (loop_ || Played() < info.length);
}

float VideoClip::Brightness(float across) const
{
    return isOpen && across * info.length < time() ? 1 : 0.85f * across;
}

void VideoClip::Play()
{
    if (!isOpen || playing()) return;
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
