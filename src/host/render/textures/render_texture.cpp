/*
 * Keeps textures that are drawn into, a pool of temporary ones and the texture that stands for the
 * screen. Pixels may be on the device and in image; isNewerOnDevice tells Pixels to fetch before
 * it returns. GetTemporary lends a free texture with an equal description or makes one,
 * ReleaseTemporary marks it free, and TrimPool destroys it once it has been free long enough. The
 * display is made at its first use and made anew when the screen changes size.
 */
#include "host/render/textures/render_texture.h"

#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/device/render_device.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/graphics.h"

#include <algorithm>

namespace host
{

namespace
{

// Counted in calls of TrimPool. The count is raised before it is compared, so the 15th call in a
// row that finds a texture free destroys it.
constexpr int FramesKept = 15;

struct Lent {
    Ref<RenderTexture> texture;
    bool isLent = true;
    int idleFrames = 0;
};

/// Lives to the end of the process: static objects of the client may give textures back then.
std::vector<Lent>& Pool()
{
    static std::vector<Lent>& pool = *new std::vector<Lent>;
    return pool;
}

}

/// Sizes that were worked out may fall below a pixel. Throws for one that no device has.
static RenderTextureDesc WithPixels(RenderTextureDesc description)
{
    // Half of a side of 1 is 0 in whole numbers and becomes 1 here. This comes before CheckSides,
    // which therefore gets no side below 1.
    description.width = std::max(description.width, 1);
    description.height = std::max(description.height, 1);
    CheckSides(description.width, description.height);
    return description;
}

RenderTexture::RenderTexture(const RenderTextureDesc& wanted) : description(WithPixels(wanted))
{
    wrapMode = TextureWrap::Clamp;
}

RenderTexture::RenderTexture(int width, int height, int depthBits, RenderTextureFormat format, bool linear)
    : RenderTexture({.width = width, .height = height, .format = format, .depthBits = depthBits, .linear = linear})
{}

RenderTexture::~RenderTexture() = default;

bool RenderTexture::Create()
{
    // A texture that exists keeps its contents, so pixels() can call this each time.
    if (isCreated) return true;
    isCreated = true;
    image = {PixelsOf(description.format), description.width, description.height};
    image.Fill({});
    // The image filled here is now the newer copy; with the flag left on, Pixels would overwrite
    // it by a fetch.
    isNewerOnDevice = false;
    NoteWritten();
    memory.Set(ImageSize(image.format, image.width, image.height));
    return true;
}

// Drops both copies of the pixels but keeps the description, so Create can make the texture again.
void RenderTexture::Release()
{
    isCreated = false;
    isNewerOnDevice = false;
    image = {};
    onDevice.copy.reset();
    memory.Set(0);
}

void RenderTexture::DiscardContents()
{
    // Drawing that was not fetched yet is dropped too.
    isNewerOnDevice = false;
    image.Fill({});
    NoteWritten();
}

const PixelImage* RenderTexture::Pixels() const
{
    // The flag is cleared before the fetch, so a call of Pixels from within it returns the image
    // and doesn't fetch again.
    if (std::exchange(isNewerOnDevice, false)) RenderDevice::current().Fetch(*this, image);
    return &image;
}

// The fetch comes before the caller writes, or it would later replace what was written. The change
// is noted once per call, so call this again for later writes instead of keeping the reference.
PixelImage& RenderTexture::pixels()
{
    Create();
    Pixels();
    NoteWritten();
    return image;
}

Ref<RenderTexture> RenderTexture::GetTemporary(const RenderTextureDesc& wanted)
{
    // The pooled textures hold corrected descriptions, so the wanted one is corrected before the
    // comparison: 0 by 0 finds a free 1 by 1.
    const RenderTextureDesc description = WithPixels(wanted);
    for (Lent& lent : Pool()) {
        RenderTexture* texture = lent.isLent ? nullptr : lent.texture.Get();
        if (!texture || !(texture->description == description)) continue;
        lent.isLent = true;
        texture->name = "TempBuffer";
        // The last borrower may have changed these settings.
        texture->filterMode = FilterMode::Bilinear;
        texture->wrapMode = TextureWrap::Clamp;
        return lent.texture;
    }
    const Ref<RenderTexture> texture = New<RenderTexture>(description);
    texture->name = "TempBuffer";
    texture->Create();
    Pool().push_back({texture});
    return texture;
}

Ref<RenderTexture> RenderTexture::GetTemporary(int width, int height, int depthBits, RenderTextureFormat format, bool linear)
{
    return GetTemporary({.width = width, .height = height, .format = format, .depthBits = depthBits, .linear = linear});
}

void RenderTexture::ReleaseTemporary(RenderTexture* texture)
{
    for (Lent& lent : Pool()) {
        // Null is tested apart, since an entry may have lost its texture and would compare equal
        // to it.
        if (!texture || lent.texture.Get() != texture) continue;
        lent.isLent = false;
        lent.idleFrames = 0;
    }
}

int RenderTexture::lentCount()
{
    return static_cast<int>(
        std::count_if(Pool().begin(), Pool().end(), [](const Lent& lent) { return lent.isLent && lent.texture; }));
}

void RenderTexture::TrimPool()
{
    std::erase_if(Pool(), [](Lent& lent) {
        if (!lent.texture) return true;
        // For a lent texture the test ends before the count is raised, so only free ones grow
        // older.
        if (lent.isLent || ++lent.idleFrames < FramesKept) return false;
        DestroyNow(lent.texture.Get());
        return true;
    });
}

Ref<RenderTexture> RenderTexture::active()
{
    RenderTexture* target = CommandExecutor::Get().state.targets.main();
    // The result can go straight back into SetActive, which takes null for the display.
    return target == &display() ? nullptr : target;
}

void RenderTexture::SetActive(RenderTexture* texture)
{
    CommandExecutor::Get().SetRenderTarget(texture ? TargetId(texture) : TargetId::DisplayColor, {});
}

void RenderTexture::Clear(const Color& color)
{
    const ActiveTargetScope target(this);
    Graphics::Clear(true, true, color);
}

RenderTexture& RenderTexture::display()
{
    static Ref<RenderTexture> display;
    if (!display) {
        display = New<RenderTexture>(ScreenInfo::width, ScreenInfo::height, 24);
        display->name = "Display";
        display->Create();
    }
    return *display;
}

// Initialising this constant is what subscribes the display to changes of the screen size.
static const int followsScreen =
    ScreenInfo::changed.Add([] { RenderTexture::SetDisplaySize(ScreenInfo::width, ScreenInfo::height); });

void RenderTexture::SetDisplaySize(int width, int height)
{
    RenderTexture& screen = display();
    if (screen.width() == width && screen.height() == height) return;
    // Release has to come first: Create returns at once for a texture that still counts as
    // created.
    screen.Release();
    screen.description.width = width, screen.description.height = height;
    screen.description = WithPixels(screen.description);
    screen.Create();
}

void ScalableBuffers::Resize(float x, float y)
{
    // The lower limit keeps a drawn area above nothing: 0 becomes 0.01, and 1.5 becomes 1.
    scaleX = Mathx::Clamp(x, 0.01f, 1);
    scaleY = Mathx::Clamp(y, 0.01f, 1);
}

void RenderTexture::Describe(TypeBuilder<RenderTexture>& t)
{
    t.Name("Host.RenderTexture").Base<Texture>();
    t.Constructor<int, int, int, RenderTextureFormat>();
    t.Method("Create", &RenderTexture::Create);
    t.Method("Release", &RenderTexture::Release);
    t.Method("GetTemporary", Overload<Ref<RenderTexture>(int, int, int, RenderTextureFormat, bool)>(&RenderTexture::GetTemporary),
             {Value::Of(0), Value::Of(0), Value::Of(false)});
    t.Method("ReleaseTemporary", &RenderTexture::ReleaseTemporary);
}

static const Registered<RenderTexture> registered;

}
