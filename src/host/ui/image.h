#pragma once

#include "host/ui/graphic.h"

namespace host
{

class Sprite;

enum class ImageType : int { Simple, Sliced, Tiled, Filled };
enum class FillMethod : int { Horizontal, Vertical, Radial90, Radial180, Radial360 };

/// Shows a sprite; without one, its plain colour.
class Image : public Graphic
{
public:
    Ref<Sprite> sprite() const { return sprite_; }
    void SetSprite(Sprite* sprite);
    Ref<Sprite> overrideSprite() const { return override_ ? override_ : sprite_; }  // what is shown
    void SetOverrideSprite(Sprite* sprite);                                         // none: the sprite itself

    ImageType type() const { return type_; }
    void SetType(ImageType type) { Set(type_, type); }
    bool preserveAspect() const { return preserveAspect_; }
    void SetPreserveAspect(bool preserve) { Set(preserveAspect_, preserve); }
    bool fillCenter() const { return fillCenter_; }  // of a sliced or tiled one with borders
    void SetFillCenter(bool fill) { Set(fillCenter_, fill); }

    float fillAmount() const { return fillAmount_; }  // 0 to 1
    void SetFillAmount(float amount) { Set(fillAmount_, Mathx::Clamp01(amount)); }
    FillMethod fillMethod() const { return fillMethod_; }
    void SetFillMethod(FillMethod method);
    /// Left or bottom 0, right or top 1. Of corners 0 is the lower left, of sides the bottom, and they go on clockwise.
    int fillOrigin() const { return fillOrigin_; }
    void SetFillOrigin(int origin) { Set(fillOrigin_, origin); }
    bool fillClockwise() const { return fillClockwise_; }
    void SetFillClockwise(bool clockwise) { Set(fillClockwise_, clockwise); }

    float pixelsPerUnit() const;  // of the sprite, in units of the canvas
    void SetNativeSize() override;
    Texture* mainTexture() const override;
    SizeHint sizeHint(int axis) override;
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<Image>& t);

protected:
    void OnEnable() override;

private:
    void ShowOther(Ref<Sprite>& now, Sprite* to);
    void NeedAtlas();
    Rect PictureArea(const Sprite& sprite) const;
    void BuildSliced(VertexStream& mesh, const Sprite& sprite) const;
    void BuildTiled(VertexStream& mesh, const Sprite& sprite) const;
    void BuildFilled(VertexStream& mesh, const Rect& area, const Vector4& uv) const;

    Ref<Sprite> sprite_, override_;
    ImageType type_ = ImageType::Simple;
    FillMethod fillMethod_ = FillMethod::Radial360;
    int fillOrigin_ = 0;
    float fillAmount_ = 1;
    bool preserveAspect_ = false, fillCenter_ = true, fillClockwise_ = true;
    bool isWaiting = false;  // for the atlas of its sprite
};

/// Shows a texture.
class RawImage : public Graphic
{
public:
    Ref<Texture> texture() const { return texture_; }
    void SetTexture(Texture* texture);
    Rect uvRect() const { return uvRect_; }
    void SetUvRect(const Rect& rect) { Set(uvRect_, rect); }

    void SetNativeSize() override;
    Texture* mainTexture() const override;
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<RawImage>& t);

private:
    Ref<Texture> texture_;
    Rect uvRect_{0, 0, 1, 1};
};

}
