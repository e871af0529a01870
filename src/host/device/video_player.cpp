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
    if (opened != url) {
        opened = url;
        clip.Open(url);
    }
    clip.Play();
}

void VideoPlayer::Update()
{
    if (!targetTexture || !clip.playing() || clip.width() == 0) return;
    PixelImage& image = targetTexture->pixels();
    image.Open();
    for (int x = 0; x < image.width; ++x) {
        const float brightness = clip.Brightness((x + 0.5f) / static_cast<float>(image.width));
        image.Set(x, 0, {brightness, brightness, brightness, 1});
    }
    for (int y = 1; y < image.height; ++y) std::copy(image.At(0, 0), image.At(0, 1), image.At(0, y));  // all rows are alike
}

void VideoPlayer::Describe(TypeBuilder<VideoPlayer>& t)
{
    t.Name("Host.VideoPlayer").Base<Component>();
    t.Saved("url", &VideoPlayer::url);
    t.Saved("playOnAwake", &VideoPlayer::playOnAwake);
    t.Saved("targetTexture", &VideoPlayer::targetTexture);
    t.Method("Play", &VideoPlayer::Play);
}

static const Registered<VideoPlayer> registered;

}
