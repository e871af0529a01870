/*
 * Keeps a copy on the device of textures whose pixels live on the processor, and builds
 * framebuffers out of such copies. GlTexture::Updated is the way in: it keeps or rebuilds the
 * copy, loads what was written since, and hands it to those who bind, attach or read it. Drawing
 * only sets flags; Bind later joins the samples and remakes the mips, and Read joins the samples.
 * GlTargets finds its framebuffers by the numbers of the copies in them. Names belong to one
 * OpenGL context, so its number is compared before they are used again or deleted.
 */
#include "host/render/device/gl/gl_textures.h"

#include "host/device/log.h"
#include "host/render/device/gl/gl_context.h"

#include <epoxy/gl.h>
#include <algorithm>

namespace host
{

namespace
{

// `internal` is how the device stores a pixel, `format` and `type` how its bytes lie in memory.
// Allocate applies the swizzle for Alpha8 alone.
struct GlFormat {
    GLenum internal, format, type;
    GLint swizzle[4] = {GL_RED, GL_GREEN, GL_BLUE, GL_ALPHA};
};

/// How pixels on the processor are handed over.
GlFormat FormatOf(TextureFormat format)
{
    switch (format) {
        // The one byte is stored as red, and the swizzle hands it to programs as alpha with white
        // beside it: a byte of 255 reads as 1, 1, 1, 1 and a byte of 0 as 1, 1, 1, 0.
        case TextureFormat::Alpha8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE, {GL_ONE, GL_ONE, GL_ONE, GL_RED}};
        case TextureFormat::RGB24: return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE};
        // The packed type puts the first component, blue, into the highest byte and alpha into the
        // lowest. On a little-endian processor the bytes in memory are therefore A, R, G, B.
        case TextureFormat::ARGB32: return {GL_RGBA8, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8};
        case TextureFormat::R8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case TextureFormat::RG16: return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE};
        case TextureFormat::RHalf: return {GL_R16F, GL_RED, GL_HALF_FLOAT};
        case TextureFormat::RGHalf: return {GL_RG16F, GL_RG, GL_HALF_FLOAT};
        case TextureFormat::RGBAHalf: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
        case TextureFormat::RFloat: return {GL_R32F, GL_RED, GL_FLOAT};
        case TextureFormat::RGFloat: return {GL_RG32F, GL_RG, GL_FLOAT};
        case TextureFormat::RGBAFloat: return {GL_RGBA32F, GL_RGBA, GL_FLOAT};
        default: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
    }
}

int Scaled(int side, float scale)
{
    // Never below 1, so that there is always a pixel to draw into: 1920 at 0.75 gives 1440, and a
    // scale of 0 still gives 1.
    return std::max(Mathx::ToInt(static_cast<float>(side) * scale), 1);
}

// Leaves the new texture bound in the active unit. Allocate relies on that when it sets parameters
// or makes mips right after. The pixels are undefined until something is loaded or drawn.
uint32_t NewTexture(GLenum internal, GLenum format, GLenum type, int width, int height)
{
    GLuint name;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(internal), width, height, 0, format, type, nullptr);
    return name;
}

// Programs can't sample a renderbuffer, so one with several samples goes beside an ordinary
// texture, and CopySamples moves pixels between the two.
uint32_t NewSamples(GLenum internal, int samples, int width, int height)
{
    GLuint name;
    glGenRenderbuffers(1, &name);
    glBindRenderbuffer(GL_RENDERBUFFER, name);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, internal, width, height);
    return name;
}

/// Two targets for copying, after which those from before are bound again.
class CopyTargets
{
public:
    CopyTargets()
    {
        glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &readBefore);
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &drawBefore);
        // Fresh framebuffers, so that what callers attach, and the draw and read buffers they
        // choose, never changes those in use. Both settings belong to the framebuffer.
        glGenFramebuffers(2, names);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, names[0]);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, names[1]);
    }
    ~CopyTargets()
    {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<GLuint>(readBefore));
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, static_cast<GLuint>(drawBefore));
        // Deleting a framebuffer only lets go of what was attached; the textures and renderbuffers
        // stay.
        glDeleteFramebuffers(2, names);
    }
    CopyTargets(const CopyTargets&) = delete;

private:
    GLint readBefore = 0, drawBefore = 0;
    GLuint names[2] = {};
};

/// Memory of the device into which it copies pixels.
class PixelBuffer
{
public:
    // Leaves the buffer bound for packing. FetchLater needs this, since its Read follows directly
    // and writes into whatever is bound there.
    explicit PixelBuffer(size_t size) : context(GlContext::living())
    {
        glGenBuffers(1, &name);
        glBindBuffer(GL_PIXEL_PACK_BUFFER, name);
        glBufferData(GL_PIXEL_PACK_BUFFER, static_cast<GLsizeiptr>(size), nullptr, GL_STREAM_READ);
    }
    ~PixelBuffer()
    {
        // In another context the same number may belong to a different buffer, so nothing is
        // deleted once the context has changed.
        if (context == GlContext::living()) glDeleteBuffers(1, &name);
    }
    PixelBuffer(const PixelBuffer&) = delete;

    // Waits until the device has filled the buffer. `bytes` must not be longer than the size it
    // was made with, and stays untouched when the context has changed.
    void CopyTo(std::span<std::byte> bytes) const
    {
        if (context != GlContext::living()) return;
        glBindBuffer(GL_PIXEL_PACK_BUFFER, name);
        glGetBufferSubData(GL_PIXEL_PACK_BUFFER, 0, static_cast<GLsizeiptr>(bytes.size()), bytes.data());
        glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    }

private:
    const uint32_t context;
    GLuint name = 0;
};

}

GlTexture::~GlTexture()
{
    // The names went with their context; deleting them in a new one could hit objects that have
    // the same numbers there.
    if (context != GlContext::living()) return;
    for (const GLuint name : {colorSamples, depthSamples}) {
        if (name) glDeleteRenderbuffers(1, &name);
    }
    for (const GLuint name : {color_, depth_}) {
        if (name) glDeleteTextures(1, &name);
    }
}

GlTexture* GlTexture::Updated(const Texture& texture)
{
    GlTexture* copy = static_cast<GlTexture*>(texture.onDevice.copy.get());
    // The usual way on each use: with nothing written and the size still right, the pixels aren't
    // even asked for.
    if (copy && copy->context == GlContext::living() && !texture.IsWritten() && copy->HasWantedScale()) return copy;

    const PixelImage* pixels = texture.Pixels();
    if (!pixels || !pixels->width) return nullptr;
    // What was written is taken in any case, even if the copy turns out to be new and gets the
    // whole picture instead.
    const PixelArea area = texture.TakeWritten();
    const bool isNew = !copy || !copy->Fits(*pixels);
    if (isNew) {
        auto made = std::make_unique<GlTexture>();
        copy = made.get();
        copy->Allocate(texture, *pixels);
        // Ends the copy from before. Its number isn't used again, so GlTargets can't mistake one
        // of its framebuffers for one with the new copy.
        texture.onDevice.copy = std::move(made);
    }
    copy->Load(*pixels, isNew ? PixelArea{0, 0, pixels->width, pixels->height} : area);
    if (const auto* picture = dynamic_cast<const Texture2D*>(&texture)) picture->DropUnpacked();
    return copy;
}

// Taken from the whole pixels that were allocated, so it includes their rounding: 960 of 1920
// gives 0.5.
Vector2 GlTexture::scale() const
{
    return {size().x / static_cast<float>(fullWidth), size().y / static_cast<float>(fullHeight)};
}

bool GlTexture::HasWantedScale() const
{
    // Compares sides in pixels instead of the scales, so a change too small to alter either side
    // doesn't cost a new copy.
    return !isScalable || (width == Scaled(fullWidth, ScalableBuffers::inThisFrame.x) &&
                           height == Scaled(fullHeight, ScalableBuffers::inThisFrame.y));
}

// The storage keeps its size and format for life. A difference in any of these makes Updated build
// another copy.
bool GlTexture::Fits(const PixelImage& pixels) const
{
    return context == GlContext::living() && fullWidth == pixels.width && fullHeight == pixels.height &&
           format == static_cast<int>(pixels.format) && HasWantedScale();
}

void GlTexture::Allocate(const Texture& texture, const PixelImage& pixels)
{
    static uint32_t last = 0;
    // Counts from 1, because 0 in a key of GlTargets stands for a missing part.
    number_ = ++last;
    context = GlContext::living();
    const auto* target = dynamic_cast<const RenderTexture*>(&texture);
    isScalable = target && target->description.dynamicScale;
    width = fullWidth = pixels.width, height = fullHeight = pixels.height, format = static_cast<int>(pixels.format);
    if (isScalable)
        width = Scaled(width, ScalableBuffers::inThisFrame.x), height = Scaled(height, ScalableBuffers::inThisFrame.y);

    // Has to come before the first NewTexture, which binds: otherwise it would replace what a
    // program reads from the unit that was active last.
    glActiveTexture(GL_TEXTURE0 + WorkUnit);
    const auto* picture = dynamic_cast<const Texture2D*>(&texture);
    hasMips = target ? target->description.mips : picture && picture->mipmapCount() > 1;
    // Ordinary textures have theirs made on the device too, since Load hands over only the largest
    // level.
    makesMips = !target || target->description.autoMips;
    if (target && target->samples() > 1) {
        GLint most = 1;
        // OpenGL refuses more samples than the device has. Asking for 8 where 4 is the most gives
        // 4.
        glGetIntegerv(GL_MAX_SAMPLES, &most);
        samples_ = std::min(target->samples(), static_cast<int>(most));
    }
    if (target && (target->depthBits() || IsDepth(target->format()))) {
        depth_ = NewTexture(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, width, height);
        if (samples_ > 1) depthSamples = NewSamples(GL_DEPTH24_STENCIL8, samples_, width, height);
    }
    if (target && target->format() == RenderTextureFormat::Shadowmap) {  // a program gets the share that is nearer than asked for
        // Works on the depth texture that NewTexture has just bound. NewSamples binds a
        // renderbuffer only, so it doesn't get in the way; the colour texture would.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
    // Leaves color_ at 0, by which the other methods know that depth is the picture.
    if (target && IsDepth(target->format())) return;
    GlFormat layout = FormatOf(pixels.format);
    if (target && target->format() == RenderTextureFormat::RGB111110Float)  // software is slow with packed pixels
        layout.internal = GlContext::isSoftware() ? GL_RGB8 : GL_R11F_G11F_B10F;
    // Only the storage may differ from the processor's format here; OpenGL converts when pixels
    // are loaded or read.
    color_ = NewTexture(layout.internal, layout.format, layout.type, width, height);
    // Attach may be asked for any of these levels, and a framebuffer can't take one that has no
    // storage. Ordinary textures wait for Bind.
    if (target && hasMips) glGenerateMipmap(GL_TEXTURE_2D);  // makes room for them
    if (samples_ > 1) colorSamples = NewSamples(layout.internal, samples_, width, height);
    if (pixels.format == TextureFormat::Alpha8) glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, layout.swizzle);
}

void GlTexture::Load(const PixelImage& pixels, const PixelArea& area)
{
    if (!color_ || area.IsEmpty()) return;  // depth is never written on the processor
    // Without bytes the image is one plain colour. A shrunk copy has no place for each pixel
    // either, so it is filled with that colour as well.
    if (pixels.bytes.empty() || width != fullWidth || height != fullHeight) return Fill(pixels.plain);
    const GlFormat layout = FormatOf(pixels.format);
    glActiveTexture(GL_TEXTURE0 + WorkUnit);
    glBindTexture(GL_TEXTURE_2D, color_);
    // Rows follow each other without padding. With the usual alignment of 4, a row of 5 pixels in
    // RGB24 would be taken for 16 bytes and not 15, and each row would slip further.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // The area may be narrower than the image: for columns 10 to 20 of 256, ten pixels are taken
    // from each row, and the next row starts 256 pixels on.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, pixels.width);
    glTexSubImage2D(GL_TEXTURE_2D, 0, area.left, area.bottom, area.right - area.left, area.top - area.bottom, layout.format,
                    layout.type, pixels.At(area.left, area.bottom));
    // This setting belongs to the context, so it would otherwise skew the next upload of another
    // width.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    areMipsOld = hasMips && makesMips;
    // Drawing goes on in the samples, so they need the loaded pixels too.
    if (samples_ > 1) CopySamples(true);
}

void GlTexture::Fill(const Color& color)
{
    // Attach changes the bound draw framebuffer, which must not be the one the caller is drawing
    // into.
    const CopyTargets targets;
    Attach(GL_COLOR_ATTACHMENT0, 0);
    // Scissor and colour mask limit a clear as well. Both are set aside so that every pixel is
    // reached, and put back as they were.
    const bool hasScissor = glIsEnabled(GL_SCISSOR_TEST);
    GLboolean mask[4];
    glGetBooleanv(GL_COLOR_WRITEMASK, mask);
    glDisable(GL_SCISSOR_TEST);
    glColorMask(true, true, true, true);
    // Reads four floats from here on, so r, g, b and a must follow each other in Color.
    glClearBufferfv(GL_COLOR, 0, &color.r);
    glColorMask(mask[0], mask[1], mask[2], mask[3]);
    if (hasScissor) glEnable(GL_SCISSOR_TEST);
    NoteDrawn();
}

// Changes the framebuffer bound for drawing. With several samples `mip` has no effect, as a
// renderbuffer has a single level.
void GlTexture::Attach(uint32_t place, int mip) const
{
    const bool isDepth = place == GL_DEPTH_STENCIL_ATTACHMENT;
    if (samples_ > 1)
        glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, place, GL_RENDERBUFFER, isDepth ? depthSamples : colorSamples);
    else
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, place, GL_TEXTURE_2D, isDepth ? depth_ : color_, mip);
}

/// Programs read the picture, into which the samples of each pixel are joined; what was loaded into it goes to all of them.
void GlTexture::CopySamples(bool fromPicture)
{
    // After copying in either direction the two hold the same, so nothing is left to join.
    areSamplesNewer = false;
    const CopyTargets targets;
    const GLenum picture = fromPicture ? GL_READ_FRAMEBUFFER : GL_DRAW_FRAMEBUFFER;
    const GLenum samples = fromPicture ? GL_DRAW_FRAMEBUFFER : GL_READ_FRAMEBUFFER;
    // Colour goes across where there is any, and depth only for a copy without it. Bind and Read
    // choose their picture by the same rule.
    const GLenum place = color_ ? GL_COLOR_ATTACHMENT0 : GL_DEPTH_STENCIL_ATTACHMENT;
    glFramebufferTexture2D(picture, place, GL_TEXTURE_2D, color_ ? color_ : depth_, 0);
    glFramebufferRenderbuffer(samples, place, GL_RENDERBUFFER, color_ ? colorSamples : depthSamples);
    // A framebuffer without colour has no buffer to draw into or read from, and some versions of
    // OpenGL call it incomplete unless told so.
    if (!color_) glDrawBuffer(GL_NONE), glReadBuffer(GL_NONE);
    // Equal rectangles and GL_NEAREST are required: samples can't be joined while scaling, and
    // depth can't be filtered.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, color_ ? GL_COLOR_BUFFER_BIT : GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

void GlTexture::CopyDepth(const GlTexture& from, const Rect& area)
{
    const CopyTargets targets;
    constexpr GLenum place = GL_DEPTH_STENCIL_ATTACHMENT;
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, place, GL_TEXTURE_2D, depth_, 0);
    if (from.samples_ > 1)
        glFramebufferRenderbuffer(GL_READ_FRAMEBUFFER, place, GL_RENDERBUFFER, from.depthSamples);
    else
        glFramebufferTexture2D(GL_READ_FRAMEBUFFER, place, GL_TEXTURE_2D, from.depth_, 0);
    glDrawBuffer(GL_NONE), glReadBuffer(GL_NONE);
    const Vector2 scale = from.scale();
    // `area` counts pixels of the full size, while `from` may be shrunk: at a scale of 0.5, x =
    // 100 starts at pixel 50. The size taken is that of this copy, so nothing is stretched.
    const int left = Mathx::RoundToInt(area.x * scale.x), bottom = Mathx::RoundToInt(area.y * scale.y);
    glBlitFramebuffer(left, bottom, left + width, bottom + height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

int GlTexture::SamplingOf(const Texture& texture)
{
    // One number for both, with room for four ways to wrap: filter 1 with wrap 2 gives 6.
    return static_cast<int>(texture.filterMode) * 4 + static_cast<int>(texture.wrapMode);
}

void GlTexture::SetSampling(const Texture& texture)
{
    static constexpr GLint edges[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
    const int wanted = SamplingOf(texture);
    // Parameters stay with the texture, so they are set only when they differ from last time. The
    // texture must already be bound in the active unit.
    if (std::exchange(sampling, wanted) == wanted) return;
    const bool isSharp = texture.filterMode == FilterMode::Point;
    // A filter that reads mips would leave a texture without them incomplete, and programs would
    // get black.
    const GLint small =
        hasMips ? (isSharp ? GL_NEAREST_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR) : (isSharp ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, small);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, isSharp ? GL_NEAREST : GL_LINEAR);
    // Indexed by the wrap mode; a value beyond the table takes the last entry instead of reading
    // past it.
    const GLint edge = edges[std::clamp(static_cast<int>(texture.wrapMode), 0, 2)];
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
}

void GlTexture::Bind(int unit, const Texture& texture)
{
    // Comes before the mips below, which are made from the joined picture.
    if (areSamplesNewer) CopySamples(false);
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, color_ ? color_ : depth_);
    SetSampling(texture);
    // Made here and not after each draw, so that many draws into a target cost one making when it
    // is next read.
    if (std::exchange(areMipsOld, false)) glGenerateMipmap(GL_TEXTURE_2D);
}

void GlTexture::Fetch(PixelImage& pixels)
{
    // A shrunk copy doesn't match the size of the texture, and then the pixels are left as they
    // are.
    if (context != GlContext::living() || pixels.width != width || pixels.height != height) return;
    pixels.bytes.resize(ImageSize(pixels.format, width, height));
    Read(pixels.format, pixels.bytes.data());
}

std::function<PixelImage()> GlTexture::FetchLater()
{
    PixelImage pixels(static_cast<TextureFormat>(format), width, height);
    const size_t size = ImageSize(pixels.format, width, height);
    // Shared because a std::function must be copyable and the buffer is not.
    const auto buffer = std::make_shared<PixelBuffer>(size);
    // With a buffer bound, the null pointer is an offset of 0 in it, and the call needn't wait for
    // the device.
    Read(pixels.format, nullptr);
    // Otherwise a later Fetch would have its address in memory taken for an offset in this buffer.
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    return [=]() mutable {
        pixels.bytes.resize(size);
        buffer->CopyTo(pixels.bytes);
        // Gives the image away, so the result is good for one call.
        return std::move(pixels);
    };
}

/// To that place in memory, or in the bound buffer.
void GlTexture::Read(TextureFormat wanted, std::byte* to)
{
    if (areSamplesNewer) CopySamples(false);
    const GlFormat layout = FormatOf(wanted);
    glActiveTexture(GL_TEXTURE0 + WorkUnit);
    glBindTexture(GL_TEXTURE_2D, color_ ? color_ : depth_);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // For depth only the type comes from the wanted format; the component is always depth.
    glGetTexImage(GL_TEXTURE_2D, 0, color_ ? layout.format : GL_DEPTH_COMPONENT, layout.type, to);
}

// ---- targets

bool GlTargets::Bind(const TargetBinding& targets)
{
    Key key;
    const auto numberOf = [](const TargetPart& part, bool wantsDepth) -> uint32_t {
        // Updated runs for each part on every Bind, so pixels written on the processor get there
        // before drawing starts. A part that lacks what is wanted counts as 0.
        const GlTexture* texture = part.texture && part.texture->Create() ? GlTexture::Updated(*part.texture) : nullptr;
        return texture && (wantsDepth ? texture->depth() : texture->color()) ? texture->number() : 0;
    };
    for (int i = 0; i < targets.colorCount; ++i) key.colors[i] = numberOf(targets.colors[i], false);
    key.depth = numberOf(targets.depth, true);
    // The mip of the first colour holds for all of them.
    key.mip = targets.colorCount ? targets.colors[0].mip : 0;
    // Compared with an empty key of the same mip, so a mip alone doesn't count as something to
    // draw into.
    if (key == Key{.mip = key.mip}) return false;

    auto entry = std::find_if(entries.begin(), entries.end(), [&](const Entry& known) { return known.key == key; });
    // The iterator is taken anew, because inserting may move the entries.
    if (entry == entries.end()) entry = entries.insert(entries.end(), Make(targets, key));
    entry->idleFrames = 0;
    glBindFramebuffer(GL_FRAMEBUFFER, entry->name);
    return true;
}

GlTargets::Entry GlTargets::Make(const TargetBinding& targets, const Key& key) const
{
    Entry entry{key};
    glGenFramebuffers(1, &entry.name);
    glBindFramebuffer(GL_FRAMEBUFFER, entry.name);
    GLenum buffers[TargetBinding::MaxColors];
    int samples = 0;
    for (int i = 0; i < targets.colorCount; ++i) {
        const GLenum place = GL_COLOR_ATTACHMENT0 + static_cast<GLenum>(i);
        // Keeps each output of a program at its index: with colours 0 and 2 the list is attachment
        // 0, none, attachment 2.
        buffers[i] = key.colors[i] ? place : GL_NONE;
        if (!key.colors[i]) continue;
        // Never null here: a number other than 0 means that Bind has just got this copy.
        const GlTexture& color = *GlTexture::Updated(*targets.colors[i].texture);
        color.Attach(place, key.mip);
        samples = color.samples();
    }
    glDrawBuffers(targets.colorCount, buffers);
    if (!samples) glReadBuffer(GL_NONE);  // there is no colour to read
    if (key.depth) {
        const GlTexture& depth = *GlTexture::Updated(*targets.depth.texture);
        // All parts of a framebuffer need equally many samples. With 4 for colour and 1 for depth,
        // drawing goes on without depth. `samples` is 0 only when there is no colour.
        if (!samples || samples == depth.samples()) depth.Attach(GL_DEPTH_STENCIL_ATTACHMENT, 0);  // else they can't go together
    }
    // The entry is kept all the same, so the message comes when a combination is made and not with
    // each draw.
    if (const GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER); status != GL_FRAMEBUFFER_COMPLETE)
        Log::Write(LogType::Error, "OpenGL can't draw into these pictures together: " + std::to_string(status));
    return entry;
}

void GlTargets::EndFrame()
{
    constexpr int FramesKept = 30;
    std::erase_if(entries, [](Entry& entry) {
        // Bind sets the count to 0. One last used in frame 100 has 1 at the end of that frame and
        // goes at the end of frame 129. Framebuffers of copies that were replaced leave this way
        // too.
        if (++entry.idleFrames < FramesKept) return false;
        glDeleteFramebuffers(1, &entry.name);
        return true;
    });
}

}
