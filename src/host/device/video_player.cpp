/*
 * Opens the clip when `Play` meets a new address, then copies its picture into the texture in
 * `Update`, but only when the picture or the texture has changed.
 */
#include "host/device/video_player.h"

#include "host/object/describe.h"
#include "host/render/textures/render_texture.h"

namespace host
{

void VideoPlayer::Start()
{
    if (playOnAwake && !url.empty()) Play();
}

void VideoPlayer::Play()
{
    // A new `url` takes effect only here. The same one isn't opened again, so a paused clip keeps
    // its place.
    if (opened != url) {
        opened = url;
        clip.Open(url);
        // The new clip's first picture may have the same time as the last one drawn, so the record
        // is cleared.
        drawn = {};
    }
    clip.Play();
}

void VideoPlayer::Update()
{
    if (!targetTexture || !clip.playing() || clip.width() == 0) return;
    const Drawn now{targetTexture->Id(), targetTexture->width(), targetTexture->height(), clip.pictureTime()};
    if (std::exchange(drawn, now) != now) clip.Draw(targetTexture->pixels());
}

void VideoPlayer::Describe(TypeBuilder<VideoPlayer>& t)
{
    t.Name("Host.VideoPlayer").Base<Component>();
    t.Saved("url", &VideoPlayer::url);
    t.Saved("playOnAwake", &VideoPlayer::playOnAwake);
    t.Saved("targetTexture", &VideoPlayer::targetTexture);
    t.Method("Play", &VideoPlayer::Play);
    t.Method<Access::None>("OnShelved", [](VideoPlayer& player) { player.clip.Stop(); });
}

static const Registered<VideoPlayer> registered;

}
