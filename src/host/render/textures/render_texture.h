#pragma once

#include "host/render/textures/texture.h"

namespace host
{

enum class TextureDimension : int { Tex2D, Tex3D, Cube, Array };

struct RenderTextureDesc {
    int width = 1, height = 1, slices = 1;
    RenderTextureFormat format = RenderTextureFormat::Default;
    int depthBits = 0;
    int samples = 1;
    TextureDimension dimension = TextureDimension::Tex2D;
    bool bindMultisampled = false;  // shaders see the samples; else they are resolved
    bool linear = false;            // no conversion from the colours of pictures
    bool mips = false, autoMips = true;
    bool randomWrite = false;
    bool dynamicScale = false;  // `ScalableBuffers` shrinks the drawn area
    bool memoryless = false;

    friend bool operator==(const RenderTextureDesc&, const RenderTextureDesc&) = default;
};

class RenderTexture;

/// One half of a render texture.
struct RenderBuffer {
    Ref<RenderTexture> texture;
    bool isDepth = false;
};

/// A texture that is drawn into. Its pixels take memory only once something writes more than one colour.
class RenderTexture : public Texture
{
public:
    RenderTextureDesc description;  // fixed once it is created

    RenderTexture() = default;
    explicit RenderTexture(const RenderTextureDesc& description);
    RenderTexture(int width, int height, int depthBits, RenderTextureFormat format = RenderTextureFormat::Default,
                  bool linear = false);
    ~RenderTexture() override;

    int width() const override { return description.width; }
    int height() const override { return description.height; }
    RenderTextureFormat format() const { return description.format; }
    int depthBits() const { return description.depthBits; }
    int samples() const { return description.samples; }

    bool Create();  // also done at the first use
    bool IsCreated() const { return isCreated; }
    void Release();
    void DiscardContents();
    RenderBuffer colorBuffer() { return {this, false}; }
    RenderBuffer depthBuffer() { return {this, true}; }

    /// Lends a texture of exactly this description, with unknown contents. Give it back by `ReleaseTemporary`.
    static Ref<RenderTexture> GetTemporary(const RenderTextureDesc& description);
    static Ref<RenderTexture> GetTemporary(int width, int height, int depthBits = 0,
                                           RenderTextureFormat format = RenderTextureFormat::Default, bool linear = false);
    static void ReleaseTemporary(RenderTexture* texture);
    static int lentCount();
    static void TrimPool();  // at the end of a frame: ends those that nobody wanted for a while

    /// Where `Graphics` draws and `Texture2D::ReadPixels` reads; none is the screen.
    static Ref<RenderTexture> active();
    static void SetActive(RenderTexture* texture);
    void Clear(const Color& color);  // and its depth; the active target stays
    /// What stands for the screen.
    static RenderTexture& display();
    static void SetDisplaySize(int width, int height);

    // Either copy of the pixels may be the newer one, that of the device or the one here. Whoever asks for the other fetches it.
    const PixelImage* Pixels() const override;
    PixelImage& pixels();                         // for those who draw by software
    void NoteDrawn() { isNewerOnDevice = true; }  // by the device

    static void Describe(TypeBuilder<RenderTexture>& t);

private:
    bool isCreated = false;
    mutable bool isNewerOnDevice = false;
    mutable PixelImage image;
};

/// Makes the target that is active now the active one again when the scope ends.
class ActiveTargetScope
{
public:
    ActiveTargetScope() = default;
    explicit ActiveTargetScope(RenderTexture* target) { RenderTexture::SetActive(target); }  // until then; none is the screen
    ActiveTargetScope(const ActiveTargetScope&) = delete;
    ~ActiveTargetScope() { RenderTexture::SetActive(before.Get()); }

private:
    const Ref<RenderTexture> before = RenderTexture::active();
};

/// Shrinks what is drawn of the textures with `dynamicScale`, never their size.
class ScalableBuffers
{
public:
    static void Resize(float scaleX, float scaleY);  // from the next frame on: what has been drawn is still read until then
    inline static float scaleX = 1, scaleY = 1;
    inline static Vector2 inThisFrame = Vector2::One;
};

}
