#pragma once

#include "host/render/texture.h"

#include <string>

namespace host
{

/// What one of the phone's cameras sees, as a texture.
class PhoneCamera : public Texture
{
public:
    struct Device {
        std::string name;
        bool isFrontFacing;
    };
    inline static std::vector<Device> devices{{"Camera 0", false}, {"Camera 1", true}};
    static bool isAuthorized();  // by the player

    /// What stands before all of them. It fills their pictures; without one these are black.
    inline static PixelImage view;

    PhoneCamera(std::string_view device, int width, int height, int framesPerSecond = 30);

    std::string device;  // this and the size may change while it doesn't play
    int requestedWidth, requestedHeight, framesPerSecond;

    void Play();
    void Stop() { isPlaying_ = false; }
    bool isPlaying() const { return isPlaying_; }

    int width() const override { return picture.width; }
    int height() const override { return picture.height; }
    int rotationAngle() const { return 0; }    // degrees clockwise that bring the picture upright
    bool isMirrored() const { return false; }  // vertically
    std::vector<Color32> GetPixels32() const;
    const PixelImage* Pixels() const override;

    static void Describe(TypeBuilder<PhoneCamera>& t);

private:
    mutable PixelImage picture;
    bool isPlaying_ = false;
};

}
