#pragma once

#include "host/render/device/render_device.h"
#include "host/render/textures/render_texture.h"

#include <functional>
#include <vector>

namespace host
{

struct PixelArea;

constexpr bool IsDepth(RenderTextureFormat format)
{
    return format == RenderTextureFormat::Depth || format == RenderTextureFormat::Shadowmap;
}

/// A picture on the device, and for a render texture its depth.
class GlTexture : public DeviceCopy
{
public:
    static constexpr int WorkUnit = 16;  // of OpenGL's units the one for loading; programs read from those before it

    ~GlTexture() override;

    /// That of `texture`, into which all is loaded that has been written on the processor since. nullptr when its pixels are
    /// unknown.
    static GlTexture* Updated(const Texture& texture);

    void Bind(int unit, const Texture& texture);  // for a program to read
    bool IsReadyFor(const Texture& texture) const { return !areMipsOld && !areSamplesNewer && sampling == SamplingOf(texture); }
    void Fetch(PixelImage& pixels);  // which has its size
    /// As it is now, while the game goes on. Who calls the result waits until it is there.
    std::function<PixelImage()> FetchLater();
    void CopyDepth(const GlTexture& from, const Rect& area);  // of its pixels; to all of this one
    void NoteDrawn() { areMipsOld = hasMips && makesMips, areSamplesNewer = samples_ > 1; }

    uint32_t color() const { return color_; }  // 0 for those that have only depth
    uint32_t depth() const { return depth_; }
    uint32_t number() const { return number_; }  // no other one ever has it
    int samples() const { return samples_; }     // of each pixel
    Vector2 size() const { return {static_cast<float>(width), static_cast<float>(height)}; }
    Vector2 scale() const;  // of its sides against the texture's: `ScalableBuffers` may shrink them
    /// Makes it a part of the bound target.
    void Attach(uint32_t place, int mip) const;

private:
    bool HasWantedScale() const;
    bool Fits(const PixelImage& pixels) const;
    void Allocate(const Texture& texture, const PixelImage& pixels);
    void Load(const PixelImage& pixels, const PixelArea& area);
    void Fill(const Color& color);
    void CopySamples(bool fromPicture);
    void Read(TextureFormat wanted, std::byte* to);
    static int SamplingOf(const Texture& texture);
    void SetSampling(const Texture& texture);

    uint32_t color_ = 0, depth_ = 0, number_ = 0;
    uint32_t colorSamples = 0, depthSamples = 0;  // what is drawn into, where pixels have several
    int samples_ = 1;
    uint32_t context = 0;
    int width = 0, height = 0, format = -1;
    int fullWidth = 0, fullHeight = 0;
    bool isScalable = false;
    bool hasMips = false, makesMips = true;  // else the client draws them
    bool areMipsOld = false, areSamplesNewer = false;
    int sampling = -1;  // filter and edges, as they were set last
};

/// What is drawn into: some pictures and a depth together.
class GlTargets
{
public:
    /// False without anything to draw into.
    bool Bind(const TargetBinding& targets);
    void EndFrame();  // gives up those that are no longer used

private:
    struct Key {
        uint32_t colors[TargetBinding::MaxColors] = {};
        uint32_t depth = 0;
        int mip = 0;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct Entry {
        Key key;
        uint32_t name = 0;
        int idleFrames = 0;
    };
    Entry Make(const TargetBinding& targets, const Key& key) const;

    std::vector<Entry> entries;
};

}
