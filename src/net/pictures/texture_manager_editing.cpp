/*
 * Edits pictures: the pixels are taken out into a PixelArray, a second array is computed from
 * them, and PutInto writes it to a texture. Shrinking and scaling share Resample and differ only
 * in the list of taps that tells it which source pixels to mix. Clipping, shader blending and
 * unreadable pictures go through Pictures::DrawAndRead instead. CompressTexture,
 * ExchangeTextureFormat and CoverMergeTexture can return the very texture they were given, so a
 * result isn't necessarily a new object that the caller may change or destroy on its own.
 */
#include "net/pictures/texture_manager.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/rect_transform.h"
#include "net/pictures/pictures.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

namespace
{

/// The pixels of a picture, the bottom row first.
struct PixelArray {
    PixelArray(int width, int height) : width(width), height(height)
    {
        // Comes before the casts below, which would turn a negative side into a huge count.
        CheckSides(width, height);
        pixels.resize(static_cast<size_t>(width) * static_cast<size_t>(height));
    }
    explicit PixelArray(Texture2D& texture)
        : width(texture.width()), height(texture.height()), pixels(Pictures::Readable(texture)->GetPixels32())
    {
        // Without this check, At would index into an empty vector.
        if (pixels.empty()) throw std::invalid_argument("the pixels of '" + texture.name + "' can't be read");
    }

    // At has no bounds check of its own, so coordinates that may lie outside must pass here first.
    // They are 64 bits wide so that sums with an offset and the product in At don't overflow an
    // int.
    bool Contains(int64_t x, int64_t y) const { return x >= 0 && x < width && y >= 0 && y < height; }
    Color32& At(int64_t x, int64_t y) { return pixels[static_cast<size_t>(y * width + x)]; }
    Color32 At(int64_t x, int64_t y) const { return pixels[static_cast<size_t>(y * width + x)]; }

    // The texture must have the sides of this array, since the pixels are handed over as one flat
    // run without them.
    Ref<Texture2D> PutInto(Ref<Texture2D> texture) const
    {
        texture->wrapMode = TextureWrap::Clamp;
        texture->SetPixels32(pixels);
        texture->Apply();
        return texture;
    }

    // Const, because the length of `pixels` and the index in At both depend on them.
    const int width, height;
    std::vector<Color32> pixels;
};

/// A row or column of the source and its share in a row or column of the target.
struct Tap {
    int index;
    float weight;
};
using Taps = std::vector<Tap>;

/// Adds the two pixels that a bilinear sample mixes along one side. `place` runs from 0 to 1 across it.
void AddSample(Taps& taps, float place, float weight, int side)
{
    // With side 4, place 0.375 gives position 1.5, so pixels 1 and 2 get half the weight each.
    // Places outside 0 to 1 are allowed: flooring keeps `beyond` from 0 to 1 for negative
    // positions too, and the clamps below repeat the edge pixel. The two shares add up to
    // `weight`.
    const float position = place * static_cast<float>(side);
    const int first = Mathx::FloorToInt(position);
    const float beyond = position - static_cast<float>(first);
    taps.push_back({std::clamp(first, 0, side - 1), weight * (1 - beyond)});
    taps.push_back({std::clamp(first + 1, 0, side - 1), weight * beyond});
}

/// Three samples with the weights 1/4, 1/2 and 1/4: along both sides they make the nine of the shrinking filter.
std::vector<Taps> SmoothTaps(int targetSide, int side)
{
    std::vector<Taps> all(static_cast<size_t>(targetSide));
    for (int i = 0; i < targetSide; ++i) {
        for (const int step : {-1, 0, 1}) {
            // The outer samples of the first and last pixel fall beyond the picture and count for
            // its edge. Shrinking 6 to 3, pixel 0 samples the places -0.5, 0 and 0.5, so source
            // pixel 0 gets 0.75 and pixel 3 gets 0.25. A target of one pixel samples the middle,
            // as the division would be by zero.
            const float place = targetSide > 1 ? static_cast<float>(i + step) / static_cast<float>(targetSide - 1) : 0.5f;
            AddSample(all[static_cast<size_t>(i)], place, step ? 0.25f : 0.5f, side);
        }
    }
    return all;
}

// One sample for each target pixel, at i / targetSide. From 4 to 2 the positions are 0 and 2, so
// pixels 1 and 3 add nothing; from 2 to 4 they are 0, 0.5, 1 and 1.5, and the last one repeats the
// edge.
std::vector<Taps> PlainTaps(int targetSide, int side)
{
    std::vector<Taps> all(static_cast<size_t>(targetSide));
    for (int i = 0; i < targetSide; ++i)
        AddSample(all[static_cast<size_t>(i)], static_cast<float>(i) / static_cast<float>(targetSide), 1, side);
    return all;
}

// Mixes each target pixel from the products of its row and column taps: 4 reads with PlainTaps, 36
// with SmoothTaps. The taps of one pixel have to add up to 1 along each side, or the picture gets
// brighter or darker.
PixelArray Resample(Texture2D& texture, int width, int height, std::vector<Taps> (*tapsOf)(int, int))
{
    const PixelArray source(texture);
    PixelArray target(width, height);
    // The column taps are the same for each row, so they are computed once.
    const std::vector<Taps> columns = tapsOf(width, source.width);
    // Runs through the target in storage order, which holds only while rows are the outer loop and
    // columns the inner one.
    auto pixel = target.pixels.begin();
    for (const Taps& rowTaps : tapsOf(height, source.height)) {
        for (const Taps& columnTaps : columns) {
            Color sum;  // from 0 to 255
            for (const Tap& row : rowTaps) {
                for (const Tap& column : columnTaps) {
                    const Color32 c = source.At(column.index, row.index);
                    sum = sum + Color(c.r, c.g, c.b, c.a) * (row.weight * column.weight);
                }
            }
            *pixel++ = Color32(sum * (1 / 255.0f));
        }
    }
    return target;
}

// A readable picture keeps its linear flag in the copy; an unreadable one has to be drawn to get
// at its pixels.
Ref<Texture2D> CopyOf(Texture2D& texture, TextureFormat format)
{
    if (!texture.isReadable()) return Pictures::DrawAndRead(texture, format);
    const Ref<Texture2D> copy = New<Texture2D>(texture.width(), texture.height(), format, false, texture.isLinear());
    copy->CopyFrom(texture);
    return copy;
}

/// An unreadable picture is drawn at the given size.
PixelArray PixelsOf(Texture2D& texture, int width, int height)
{
    // Here the given size is ignored: the array has the picture's own sides, and callers must take
    // the width for indexing from it.
    if (texture.isReadable()) return PixelArray(texture);
    const Rect area{0, 0, static_cast<float>(width), static_cast<float>(height)};
    const Ref<Texture2D> copy = Pictures::DrawAndRead(texture, width, height, area, TextureFormat::RGBA32);
    // The copy serves only to get the pixels out. Its destruction is put off because the next line
    // still reads it.
    DestroyLater(copy.Get());
    return PixelArray(*copy);
}

}

// Draws the source on a canvas that takes the larger of the two widths and heights, and reads the
// clip's size from its middle. A picture of 800 x 600 with a clip of 400 x 400 gives the area at
// 200, 100. Only the sizes of the rectangles count, not their positions.
Ref<Texture2D> TextureManager::ClipImage(Texture& source, const RectTransform& sourceTrans, const RectTransform& clipTransform,
                                         TextureFormat format)
{
    const Rect shown = sourceTrans.rect(), clip = clipTransform.rect();
    const float width = std::trunc(std::max(clip.width, shown.width)), height = std::trunc(std::max(clip.height, shown.height));
    // The canvas is cut to whole pixels, so a clip 300.5 wide on a canvas of 300 would start at
    // -0.25 without the lower limit of 0.
    const Rect area{std::max(0.0f, (width - clip.width) / 2), std::max(0.0f, (height - clip.height) / 2), std::trunc(clip.width),
                    std::trunc(clip.height)};
    return Pictures::DrawAndRead(source, Mathx::ToInt(width), Mathx::ToInt(height), area, format);
}

// Shrinks a picture whose longer side exceeds maxPixel and keeps its proportions: 2000 x 1000 with
// a limit of 500 becomes 500 x 250. A picture within the limit comes back as the same object; then
// no file is written and the scripts aren't told.
Ref<Texture2D> TextureManager::CompressTexture(Texture2D& tex, int maxPixel, const std::string& path)
{
    const int longest = std::max(tex.width(), tex.height());
    if (longest <= maxPixel) return &tex;
    const float scale = static_cast<float>(maxPixel) / static_cast<float>(longest);
    // At least 1, since the short side of a very long picture could round to 0: 2000 x 1 at a
    // scale of 0.25 does.
    const auto shrunk = [&](int side) { return std::max(1, Mathx::RoundToInt(scale * static_cast<float>(side))); };
    const int width = shrunk(tex.width()), height = shrunk(tex.height());

    AppFacade::instance().CallLuaFunc("dz.cmd.onStartCompressTexture");
    const Ref<Texture2D> result = Resample(tex, width, height, SmoothTaps).PutInto(New<Texture2D>(width, height));
    if (!path.empty()) Log::Guard([&] { ReplaceFile(path, Pictures::AsText(result->EncodeToPng())); });
    return result;
}

// Goes through the target pixels and looks up where each one comes from, so that rounding leaves
// no holes. The target keeps the source's sides: corners that turn out of them are lost, and
// pixels without a source keep their initial value.
Ref<Texture2D> TextureManager::RotateTexture(Texture2D& texture, float eulerAngles, TextureFormat format, bool linear)
{
    const PixelArray source(texture);
    PixelArray target(source.width, source.height);
    // Degrees to radians. At 90 degrees s is 1 and c about 0, so the pixel right of the middle
    // comes from the one below it: a positive angle turns counterclockwise.
    const float angle = eulerAngles / 57.295776f, s = std::sin(angle), c = std::cos(angle);
    const auto middleX = static_cast<float>(source.width / 2), middleY = static_cast<float>(source.height / 2);
    for (int y = 0; y < target.height; ++y) {
        for (int x = 0; x < target.width; ++x) {
            const float dx = static_cast<float>(x) - middleX, dy = static_cast<float>(y) - middleY;
            const int fromX = Mathx::ToInt(c * dx + s * dy + middleX), fromY = Mathx::ToInt(c * dy - s * dx + middleY);
            if (source.Contains(fromX, fromY)) target.At(x, y) = source.At(fromX, fromY);
        }
    }
    return target.PutInto(New<Texture2D>(target.width, target.height, format, false, linear));
}

// The two sides scale independently, so the proportions change unless the caller keeps them.
Ref<Texture2D> TextureManager::ScaleTexture(Texture2D& tex, int targetWidth, int targetHeight)
{
    return Resample(tex, targetWidth, targetHeight, PlainTaps)
        .PutInto(New<Texture2D>(targetWidth, targetHeight, tex.format(), false, true));
}

// Null stays null, and a texture that has the format already is returned itself, not copied.
Ref<Texture2D> TextureManager::ExchangeTextureFormat(Texture2D* tex, TextureFormat format)
{
    return !tex || tex->format() == format ? tex : CopyOf(*tex, format);
}

// Lays upTex over a corner of bgTex: pos 1 is bottom left, 2 top left, 3 top right, and other
// values bottom right. The offset counts inwards from that corner. Pixels replace the background
// and aren't blended with it.
Ref<Texture2D> TextureManager::CoverMergeTexture(Texture2D& bgTex, Texture2D& upTex, int pos, Vector2 offset, bool cover)
{
    // Alpha is a whole number here, so 25 is skipped and 26 is copied.
    constexpr float LeastAlpha = 0.1f * 255;
    const int width = std::min(upTex.width(), bgTex.width()), height = std::min(upTex.height(), bgTex.height());
    const PixelArray upper = PixelsOf(upTex, width, height);

    using enum TextureFormat;
    const TextureFormat format = bgTex.format();
    const bool isWritable = format == Alpha8 || format == RGB24 || format == RGBA32 || format == ARGB32;
    // With `cover`, a readable background in one of the four formats is changed in place and
    // returned. Otherwise the work is done on a copy, in RGB24 if the format isn't among the four,
    // which drops the alpha.
    const Ref<Texture2D> result = isWritable && cover && bgTex.isReadable() ? &bgTex : CopyOf(bgTex, isWritable ? format : RGB24);
    PixelArray background(*result);

    const int64_t offsetX = Mathx::ToInt(offset.x), offsetY = Mathx::ToInt(offset.y);
    // A background of 100 x 80, an upper picture of 20 x 10, pos 3 and an offset of 5, 5 give left
    // 75 and bottom 65.
    const int64_t left = pos == 1 || pos == 2 ? offsetX : background.width - offsetX - width;
    const int64_t bottom = pos == 2 || pos == 3 ? background.height - offsetY - height : offsetY;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Color32 pixel = upper.At(x, y);
            // A large or negative offset can push part of the upper picture over the edge; that
            // part is left out.
            if (pixel.a > LeastAlpha && background.Contains(left + x, bottom + y)) background.At(left + x, bottom + y) = pixel;
        }
    }
    return background.PutInto(result);
}

Ref<Texture2D> TextureManager::BlitTextures(Texture& src, const std::vector<Ref<Texture>>& targets,
                                            const std::vector<Vector4>& offsets)
{
    // Surplus offsets are ignored, but a missing one would be read past the end in the loop below.
    if (offsets.size() < targets.size()) throw std::invalid_argument("each picture to blend needs an offset");
    const Ref<Shader> shader = AppFacade::resManager->GetShaderByName("Velmara Shaders/Util/PhotoBlend");
    if (!shader) return nullptr;
    const Ref<Material> material = New<Material>(shader.Get());
    DestroyLater(material.Get());
    material->SetInt("_Pic_Length", static_cast<int>(targets.size()));
    for (size_t i = 0; i < targets.size(); ++i) {
        // The shader's names count from 1, so target 0 goes to _BlendTex1 and _BlendTex_ST1.
        material->SetTexture(Format("_BlendTex{0}", i + 1), targets[i].Get());
        material->SetVector(Format("_BlendTex_ST{0}", i + 1), offsets[i]);
    }
    return Pictures::DrawAndRead(src, TextureFormat::RGB24, material.Get());
}

}
