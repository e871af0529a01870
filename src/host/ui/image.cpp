/*
 * Turns a sprite or a texture into the vertices of a UI rectangle. The setters store a value and
 * mark the graphic; vertices are added when BuildMesh is called, which for a sprite picks plain,
 * sliced, tiled or filled geometry by its type. The sprite shown is the override where there is
 * one, else the sprite itself, and its pixels become canvas units through pixelsPerUnit. Images
 * whose atlas isn't to be had wait in one shared list until an atlas arrives, then ask again and
 * mark themselves.
 */
#include "host/ui/image.h"

#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/ui/canvas.h"
#include "host/ui/sprite_atlas.h"
#include "host/ui/vertex_stream.h"

#include <algorithm>

namespace host
{

// Serves both the sprite and its override. The atlas is asked for only while the image is active;
// for an inactive one OnEnable catches up.
void Image::ShowOther(Ref<Sprite>& now, Sprite* to)
{
    if (now == Ref<Sprite>(to)) return;
    now = to;
    if (IsActive()) NeedAtlas();
    MarkAll();
}

void Image::OnEnable()
{
    NeedAtlas();
    Graphic::OnEnable();
}

/// An atlas that isn't to be had now may come later.
void Image::NeedAtlas()
{
    // Allocated and not deleted, so the list outlives the destructors of other statics at exit.
    static auto& waiting = *new std::vector<Ref<Image>>;
    // The static makes the listener register once, at the first call, for all images together.
    static const int listening = AtlasRegistry::arrived.Add([](SpriteAtlas*) {
        // The list is emptied before the loop, because NeedAtlas below may push into it again
        // while the old entries are being visited.
        for (const Ref<Image>& image : std::exchange(waiting, {})) {
            if (!image) continue;
            // Cleared before asking again, or NeedAtlas couldn't put the image back in the list.
            // One that is inactive now just drops out, and OnEnable asks anew.
            image->isWaiting = false;
            if (image->IsActive()) image->NeedAtlas(), image->MarkAll();
        }
    });
    static_cast<void>(listening);
    // isWaiting keeps an image from standing in the list twice, however often it asks.
    if (!AtlasRegistry::Need(overrideSprite().Get()) && !std::exchange(isWaiting, true)) waiting.push_back(this);
}

void Image::SetSprite(Sprite* sprite)
{
    ShowOther(sprite_, sprite);
}

void Image::SetOverrideSprite(Sprite* sprite)
{
    ShowOther(override_, sprite);
}

void Image::SetFillMethod(FillMethod method)
{
    // An origin means a side for one method and a corner for another, so the old number isn't
    // carried over. Whoever wants both sets the method first.
    if (method != fillMethod_) fillOrigin_ = 0;
    Set(fillMethod_, method);
}

// A sprite of 200 on a canvas of 100 gives 2, so 64 of its pixels cover 32 canvas units. Where the
// sprite or the canvas is lacking, 100 stands in for it.
float Image::pixelsPerUnit() const
{
    const Sprite* shown = overrideSprite().Get();
    const Canvas* above = canvas();
    return (shown ? shown->pixelsPerUnit : 100) / (above ? above->referencePixelsPerUnit : 100);
}

void Image::SetNativeSize()
{
    const Sprite* shown = overrideSprite().Get();
    if (!shown) return;
    // With both anchors in one point the size delta is the size itself and not a difference from
    // the parent's.
    rectTransform().SetAnchorMax(rectTransform().anchorMin());
    rectTransform().SetSizeDelta(shown->rect.size() / pixelsPerUnit());
    MarkAll();
}

Texture* Image::mainTexture() const
{
    const Sprite* shown = overrideSprite().Get();
    Texture* texture = shown ? shown->texture.Get() : nullptr;
    return texture ? texture : Graphic::mainTexture();
}

SizeHint Image::sizeHint(int axis)
{
    const Sprite* shown = overrideSprite().Get();
    if (!shown) return {0, 0};
    const bool hasBorder = type_ == ImageType::Sliced || type_ == ImageType::Tiled;
    // Sliced and tiled pictures ask only for room for their two opposite borders, as the middle
    // can stretch or repeat. Borders of 12 and 8 at 2 pixels per unit make a preferred size of 10.
    const float size = hasBorder ? shown->border[axis] + shown->border[axis + 2] : shown->rect.size()[axis];
    return {0, size / pixelsPerUnit()};
}

Rect Image::PictureArea(const Sprite& sprite) const
{
    Rect area = rectTransform().rect();
    const Vector2 size = sprite.rect.size(), pivot = rectTransform().pivot();
    if (!preserveAspect_ || size.x <= 0 || size.y <= 0) return area;
    // The smaller ratio makes the picture fit both ways; the pivot then shares out the room left.
    // A 50 by 50 sprite in 200 by 100 is scaled by 2 to 100 by 100, and a pivot of 0.5 moves it 50
    // to the right.
    const float scale = std::min(area.width / size.x, area.height / size.y);
    const Vector2 fitted = size * scale, left = area.size() - fitted;
    return {area.x + left.x * pivot.x, area.y + left.y * pivot.y, fitted.x, fitted.y};
}

void Image::BuildMesh(VertexStream& mesh)
{
    const Sprite* shown = overrideSprite().Get();
    if (!shown) return Graphic::BuildMesh(mesh);
    const bool hasBorder = shown->border.SquaredLength() > 0;
    switch (type_) {
        case ImageType::Sliced:
            // Without borders a sliced picture is drawn like a simple one, which also makes it
            // heed preserveAspect; BuildSliced takes the whole rectangle.
            if (hasBorder) return BuildSliced(mesh, *shown);
            break;
        case ImageType::Tiled: return BuildTiled(mesh, *shown);
        case ImageType::Filled: return BuildFilled(mesh, PictureArea(*shown), shown->OuterUv());
        default: break;
    }
    mesh.AddRect(PictureArea(*shown), shown->OuterUv(), Color32(color()));
}

/// Nine parts: the corners keep their size, unless the rectangle is too small for them.
void Image::BuildSliced(VertexStream& mesh, const Sprite& sprite) const
{
    const Rect area = rectTransform().rect();
    const Vector4 outer = sprite.OuterUv(), inner = sprite.InnerUv();
    Vector4 border = sprite.border * (1 / pixelsPerUnit());
    for (const int axis : {0, 1}) {
        const float both = border[axis] + border[axis + 2], size = area.size()[axis];
        // Opposite borders shrink in proportion until they just meet. Borders of 30 and 10 in a
        // width of 20 are halved to 15 and 5, which leaves nothing for the middle.
        if (both > size && both > 0) border[axis] *= size / both, border[axis + 2] *= size / both;
    }
    // Four lines each way cut the rectangle, and u and v hold the matching cuts of the sprite
    // under the same indices. The part in a column lies between line n and n + 1.
    const float x[] = {area.x, area.x + border.x, area.xMax() - border.z, area.xMax()};
    const float y[] = {area.y, area.y + border.y, area.yMax() - border.w, area.yMax()};
    const float u[] = {outer.x, inner.x, inner.z, outer.z}, v[] = {outer.y, inner.y, inner.w, outer.w};
    for (int column = 0; column < 3; ++column) {
        for (int row = 0; row < 3; ++row) {
            if (column == 1 && row == 1 && !fillCenter_) continue;
            // Leaves out parts without any extent, as where a border is 0 or the borders have used
            // up the middle.
            if (x[column] >= x[column + 1] || y[row] >= y[row + 1]) continue;
            mesh.AddRect(Rect::MinMax(x[column], y[row], x[column + 1], y[row + 1]),
                         {u[column], v[row], u[column + 1], v[row + 1]}, Color32(color()));
        }
    }
}

void Image::BuildTiled(VertexStream& mesh, const Sprite& sprite) const
{
    constexpr float MostTiles = 100;  // along one side; beyond that they grow
    const Rect area = rectTransform().rect();
    const Vector4 uv = sprite.OuterUv();
    // A tile is at least a hundredth of the area, on each axis by itself, which bounds the number
    // of rectangles. In a width of 1000 a tile of 5 becomes 10 wide.
    const Vector2 size = Vector2::Max(sprite.rect.size() / pixelsPerUnit(), area.size() / MostTiles);
    // Written as a negation so that NaN ends here too, before the divisions by the size.
    if (!(size.x > 0 && size.y > 0)) return;
    const int columns = Mathx::CeilToInt(area.width / size.x), rows = Mathx::CeilToInt(area.height / size.y);
    for (int row = 0; row < rows; ++row) {
        const float y = area.y + static_cast<float>(row) * size.y, height = std::min(size.y, area.yMax() - y);
        for (int column = 0; column < columns; ++column) {
            // The last tile is cut, not squeezed: a width of 250 with tiles of 100 takes three
            // columns, the last 50 wide and showing the left half of the sprite.
            const float x = area.x + static_cast<float>(column) * size.x, width = std::min(size.x, area.xMax() - x);
            mesh.AddRect({x, y, width, height},
                         {uv.x, uv.y, Mathx::Lerp(uv.x, uv.z, width / size.x), Mathx::Lerp(uv.y, uv.w, height / size.y)},
                         Color32(color()));
        }
    }
}

namespace
{

/// Where a ray from `from` leaves the square of side 1. Angles count clockwise from the top.
Vector2 LeavesSquare(Vector2 from, float degrees)
{
    const float radians = degrees * Mathx::DegreesToRadians;
    // Sine for x and cosine for y make 0 degrees point up and 90 to the right.
    const Vector2 direction{std::sin(radians), std::cos(radians)};
    float distance = Mathx::Infinity;
    for (const int axis : {0, 1}) {
        // An axis along which the ray hardly moves is left out, as the division would blow up. Of
        // the two sides ahead the nearer one is the exit: from the middle at 90 degrees the
        // distance is 0.5 and the point (1, 0.5).
        if (std::fabs(direction[axis]) > 1e-6f)
            distance = std::min(distance, ((direction[axis] > 0 ? 1.0f : 0.0f) - from[axis]) / direction[axis]);
    }
    const Vector2 point = from + direction * distance;
    return {Mathx::Clamp01(point.x), Mathx::Clamp01(point.y)};
}

struct Sweep {
    Vector2 center;
    float start, whole;  // degrees
};

/// The whole turn of a radial fill, clockwise.
Sweep SweepOf(FillMethod method, int origin)
{
    static constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}}, sides[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
    // Keeps the index within the tables for every integer, negative ones too.
    const int turn = origin & 3;
    const float quarter = 90.0f * static_cast<float>(turn);
    switch (method) {
        // From the lower left corner the sweep goes from 0, up, to 90, right, and so stays inside
        // the square; each further corner turns it by 90. A half turn from the bottom goes from
        // -90 over the top to 90, and a full one starts straight down at 180.
        case FillMethod::Radial90: return {corners[turn], quarter, 90};
        case FillMethod::Radial180: return {sides[turn], quarter - 90, 180};
        default: return {{0.5f, 0.5f}, quarter + 180, 360};
    }
}

}

void Image::BuildFilled(VertexStream& mesh, const Rect& area, const Vector4& uv) const
{
    if (fillAmount_ < 0.001f) return;
    // Takes a place in the unit square and maps it to the area and to the sprite alike, so a
    // partial fill cuts the picture and doesn't distort it.
    const auto point = [&](Vector2 at) {
        mesh.AddVertex({area.x + area.width * at.x, area.y + area.height * at.y}, Color32(color()),
                       {Mathx::Lerp(uv.x, uv.z, at.x), Mathx::Lerp(uv.y, uv.w, at.y)});
    };
    // Relies on Horizontal and Vertical being the first two values of the enum; the comparison
    // below then gives axis 0 or 1.
    if (fillMethod_ <= FillMethod::Vertical) {
        const int axis = fillMethod_ == FillMethod::Vertical;
        Vector2 low{0, 0}, high{1, 1};
        if (fillOrigin_ == 0)
            high[axis] = fillAmount_;
        else
            low[axis] = 1 - fillAmount_;
        point(low), point({low.x, high.y}), point(high), point({high.x, low.y});
        mesh.AddQuadTriangles();
        return;
    }
    // A fan around the centre, with a spoke at both ends and at each corner between them.
    const Sweep sweep = SweepOf(fillMethod_, fillOrigin_);
    const float length = sweep.whole * fillAmount_;
    // A counterclockwise fill is the same clockwise arc pushed to the far end of the sweep. A
    // third of a quarter turn from corner 0 covers 60 to 90 instead of 0 to 30.
    const float from = fillClockwise_ ? sweep.start : sweep.start + sweep.whole - length;
    static constexpr Vector2 corners[] = {{1, 1}, {1, 0}, {0, 0}, {0, 1}};
    // Two ends and at most four corners, which is just what the array holds.
    float spokes[6] = {0, length};
    int count = 2;
    for (const Vector2 corner : corners) {
        const Vector2 away = corner - sweep.center;
        // In a quarter fill the centre is itself a corner, and no angle leads there.
        if (away.SquaredLength() < 1e-6f) continue;
        const float angle = std::atan2(away.x, away.y) * Mathx::RadiansToDegrees;
        // Corners outside the arc, or practically on one of its ends, add no spoke. A full-turn
        // fill at one half from the bottom starts at 180 and is 180 long, which gives spokes at 0,
        // 45, 135 and 180.
        const float after = Mathx::Repeat(angle - from, 360);
        if (after > 1e-3f && after < length - 1e-3f) spokes[count++] = after;
    }
    std::sort(spokes, spokes + count);
    // Taken before the centre is added, so it is the centre's index even if the stream already
    // holds vertices.
    const int center = mesh.count();
    point(sweep.center);
    for (int i = 0; i < count; ++i) {
        point(LeavesSquare(sweep.center, from + spokes[i]));
        // Spoke i has the index center + i + 1, so each triangle joins a spoke to the one before
        // it; the first has none before it.
        if (i) mesh.AddTriangle(center, center + i, center + i + 1);
    }
}

void RawImage::SetTexture(Texture* texture)
{
    if (texture_ == Ref<Texture>(texture)) return;
    texture_ = texture;
    MarkVertices();
    MarkMaterial();
}

Texture* RawImage::mainTexture() const
{
    return texture_ ? texture_.Get() : Graphic::mainTexture();
}

// Counts one unit for each texel in the part that uvRect shows, rounded to whole units: half of a
// 256 wide texture gives 128. Unlike Image it takes no account of pixels per unit.
void RawImage::SetNativeSize()
{
    const Texture* shown = texture_.Get();
    if (!shown) return;
    rectTransform().SetAnchorMax(rectTransform().anchorMin());
    rectTransform().SetSizeDelta({std::nearbyint(static_cast<float>(shown->width()) * uvRect_.width),
                                  std::nearbyint(static_cast<float>(shown->height()) * uvRect_.height)});
}

void RawImage::BuildMesh(VertexStream& mesh)
{
    mesh.AddRect(rectTransform().rect(), {uvRect_.x, uvRect_.y, uvRect_.xMax(), uvRect_.yMax()}, Color32(color()));
}

void Image::Describe(TypeBuilder<Image>& t)
{
    t.Name("Host.UI.Image").Base<Graphic>();
    t.SavedProperty("sprite", &Image::sprite_, &Image::sprite, &Image::SetSprite);
    t.SavedProperty("type", &Image::type_, &Image::type, &Image::SetType);
    t.SavedProperty("preserveAspect", &Image::preserveAspect_, &Image::preserveAspect, &Image::SetPreserveAspect);
    t.SavedProperty("fillCenter", &Image::fillCenter_, &Image::fillCenter, &Image::SetFillCenter);
    t.SavedProperty("fillMethod", &Image::fillMethod_, &Image::fillMethod, &Image::SetFillMethod);
    t.SavedProperty("fillOrigin", &Image::fillOrigin_, &Image::fillOrigin, &Image::SetFillOrigin);
    t.SavedProperty("fillAmount", &Image::fillAmount_, &Image::fillAmount, &Image::SetFillAmount);
    t.SavedProperty("fillClockwise", &Image::fillClockwise_, &Image::fillClockwise, &Image::SetFillClockwise);
    // Given by its getter and setter alone, without a field as the saved ones above have; the next
    // one can only be read.
    t.Property("overrideSprite", &Image::overrideSprite, &Image::SetOverrideSprite);
    t.Property("pixelsPerUnit", &Image::pixelsPerUnit, nullptr);
}

void RawImage::Describe(TypeBuilder<RawImage>& t)
{
    t.Name("Host.UI.RawImage").Base<Graphic>();
    t.SavedProperty("texture", &RawImage::texture_, &RawImage::texture, &RawImage::SetTexture);
    t.SavedProperty("uvRect", &RawImage::uvRect_, &RawImage::uvRect, &RawImage::SetUvRect);
}

static const Registered<Image, RawImage> registered;

}
