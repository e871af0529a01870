#pragma once

#include "host/device/video_clip.h"
#include "host/scene/component.h"

namespace host
{

class RenderTexture;

/// The engine's own player: shows a clip in a texture, stretched to its size.
class VideoPlayer : public Component
{
public:
    std::string url;
    bool playOnAwake = true;
    Ref<RenderTexture> targetTexture;
    VideoClip clip;  // its position, speed, size and sound

    void Play();  // goes on where it was paused

    void Start() override;
    void Update() override;

    static void Describe(TypeBuilder<VideoPlayer>& t);

private:
    std::string opened;
    struct Drawn {
        int32_t texture = 0;
        int width = 0, height = 0;
        double time = -1;
        friend bool operator==(const Drawn&, const Drawn&) = default;
    };
    Drawn drawn;  // where the latest picture is, which needn't be drawn again
};

}
