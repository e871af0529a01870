#pragma once

#include "host/render/textures/texture.h"

#include <string>
#include <vector>

namespace host
{

/// What one of the phone's cameras sees, as a texture. The run or a test holds a picture before them.
class CameraFeed : public Texture
{
public:
    struct Device {
        std::string name;
        bool isFrontFacing = false;
    };
    static inline std::vector<Device> devices{{"Camera 0", false}, {"Camera 1", true}};
    static inline bool isAuthorised = true;  // by the system, for this application
    static inline Ref<Texture> view;         // stretched to each feed; without one it is dark

    CameraFeed(std::string_view deviceName, int width, int height, int framesPerSecond = 0);
    /// What the first camera sees now, the bottom row first. Nothing without a camera, or without leave to use it.
    static std::vector<Color32> Snap(int width, int height);

    std::string deviceName;  // these count from the next `Play` on
    int requestedWidth, requestedHeight, requestedRate;

    void Play();
    void Stop();
    bool isPlaying() const { return playing; }
    int rotationAngle() const { return 0; }  // by which its picture must be turned to stand upright, in degrees
    bool isUpsideDown() const { return false; }

    int width() const override { return picture.width; }
    int height() const override { return picture.height; }
    std::vector<Color32> GetPixels32() const;  // the bottom row first
    const PixelImage* Pixels() const override;
    bool IsWritten() const override { return playing; }  // each frame anew

    static void Describe(TypeBuilder<CameraFeed>& t);

private:
    mutable PixelImage picture;  // drawn when it is looked at, once a frame
    mutable int drawnIn = -1;
    bool playing = false;
};

}
