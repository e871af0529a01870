/*
 * Makes the back end that fits a play mode and starts requests on it. Init creates one or hands
 * back the last. Play stops the old video, stores the request and lets the subclass begin it.
 */
#include "platform/videoplayer/tarn_player.h"

#include "core/text.h"
#include "host/render/device_caps.h"
#include "platform/videoplayer/android_players.h"

namespace Live::Engine::TarnPlayer
{

static Held<TarnPlayer> Create(const PlayerSettings& settings)
{
    switch (settings.playMode) {
        case TarnPlayMode::ForWard:
            if (DeviceCaps::current().api == GraphicsApi::Vulkan) return Make<TarnPlayerAndroidVulkan>(settings);
            return Make<TarnPlayerAndroidOpenGL>(settings);
        case TarnPlayMode::BackGround: return Make<TarnPlayerAndroidBackGround>(settings);
        case TarnPlayMode::NewBackGround: return Make<NewTarnPlayerAndroidBackGround>(settings);
        default: throw std::invalid_argument("there is no video player for this mode");
    }
}

Held<TarnPlayer> TarnPlayer::Init(bool fake, const PlayerSettings& settings)
{
    static auto& last = *new Held<TarnPlayer>;
    if (!fake) last = Create(settings);
    return last;
}

int TarnPlayer::Play(PlayRequest next)
{
    Stop();
    request = std::move(next);
    // An owner compares this number with its own to see whether its video is still current. After
    // INT32_MAX it goes on at 1 instead of overflowing.
    index = index == INT32_MAX ? 1 : index + 1;
    Begin();
    return index;
}

int TarnPlayer::PlayVFS(std::string_view, int, int)
{
    throw std::logic_error("PlayVFS is not implemented");
}

std::string TarnPlayer::TextureName(std::string_view part) const
{
    // Without a slash, npos + 1 wraps to 0 and the whole url is used.
    return Format("TarnPlayerVideo{0}{1}", part, request.url.substr(request.url.rfind('/') + 1));
}

}
