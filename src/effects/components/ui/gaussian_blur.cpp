/*
 * Replaces the picture of a raw image by a blurred copy while enabled, and puts it back
 * afterwards. `OnEnable` notes the original, counts itself among the active blurs and shows either
 * a fresh blur or the default picture. `OnDisable` undoes this in turn. The count is shared by all
 * instances, while the textures and the material belong to each one.
 */
#include "effects/components/ui/gaussian_blur.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "render/owned_resources.h"
#include "render/shared_assets.h"
#include "render/utility/texture_baking.h"

#include <algorithm>

namespace Draxen::Utility
{

static const PropertyKey DownSampleValue("_DownSampleValue");

void GaussianBlur::SetDownSampleNum(int halvings)
{
    // The blur computes `1 << downSampleNum` as an `int`, which 31 would overflow.
    if (halvings < 0 || halvings > 30)
        throw std::out_of_range(Format("GaussianBlur.DownSampleNum {0} is outside 0 to 30", halvings));
    downSampleNum = halvings;
}

void GaussianBlur::SetBlurIterations(int iterations)
{
    // Zero or less is accepted and skips the blur passes, which leaves just the shrunken picture.
    if (iterations > 100) throw std::out_of_range(Format("GaussianBlur.BlurIterations {0} is above 100", iterations));
    blurIterations = iterations;
}

Ref<Material> GaussianBlur::material()
{
    if (material_) return material_;
    material_ = New<Material>(GraphicUtility::FindShader(ShaderName).Get());
    material_->hideFlags = HideFlags::HiddenAndNotSaved;
    return material_;
}

Ref<RenderTexture> GaussianBlur::DoGuassianBlur(Texture& source)
{
    // Every halving is a shift, so 1920 becomes 480 at the default of 2. Small pictures stop at
    // one pixel, as a size of zero could not be drawn into.
    const int width = std::max(source.width() >> downSampleNum, 1), height = std::max(source.height() >> downSampleNum, 1);
    Ref<RenderTexture> current;
    const auto drawInto = [&](std::string name, Material* with, int pass) {
        // The new target is taken before the previous one goes back to the pool, so a step never
        // reads and writes the same texture. On return only the last target is still held.
        const Ref<RenderTexture> next = RenderTexture::GetTemporary(width, height);
        next->name = std::move(name);
        next->filterMode = FilterMode::Bilinear;
        Graphics::Blit(current ? current.Get() : &source, next.Get(), with, pass);
        ReturnToPool(current);
        current = next;
    };

    Material& blur = *material();
    // The spread shrinks with the picture: 6 at two halvings is 1.5. Each further iteration
    // reaches one more, so the default two use 1.5 and 2.5.
    const float spread = BlurSpreadSize / static_cast<float>(1 << downSampleNum);
    blur.SetFloat(DownSampleValue, spread);
    source.filterMode = FilterMode::Bilinear;
    drawInto(Format("GaussianBlur {0}x{1}", width, height), nullptr, -1);
    for (int i = 0; i < blurIterations; ++i) {
        blur.SetFloat(DownSampleValue, spread + static_cast<float>(i));
        drawInto("GaussianBlur Temp", &blur, 0);
        drawInto("GaussianBlur Temp", &blur, 1);
    }
    drawInto("GaussianBlur Dest", nullptr, -1);
    return current;
}

void GaussianBlur::Awake()
{
    image = gameObject().GetComponent<RawImage>();
}

void GaussianBlur::OnEnable()
{
    if (!image) return;
    ShowPicture();  // a copied object still shows the first one's blur
    originTex = image->texture();
    ++currentBlurCount;
    // Remembers that this one was counted, as `OnEnable` may have left before that. `OnDisable`
    // then lowers the count exactly once for each time it was raised.
    isCounted = true;
    if (ENABLE_GAUSSIAN_BLUR && currentBlurCount != MAX_GUASSIAN_BLUR_COUNT) {
        if (!originTex) return;
        blurTex = DoGuassianBlur(*originTex);
        blurTex->name = name() + " Guassian Blur RT";
        shownTex = blurTex;
    } else {
        // Without a default the image keeps its own picture, and `replacedTex` stays false, so
        // nothing is put back later.
        if (defaultTexPath.empty()) return;
        if (!blurTexDefault) blurTexDefault = SharedAssets::Load<Texture2D>(defaultTexPath);
        shownTex = blurTexDefault;
    }
    image->SetTexture(shownTex.Get());
    replacedTex = true;
}

void GaussianBlur::ShowPicture()
{
    // The original is only restored while the image still shows what was put there. A texture set
    // by other code in the meantime stays.
    const bool isReplaced = std::exchange(replacedTex, false) && image && image->texture() == shownTex;
    if (isReplaced) image->SetTexture(originTex.Get());  // else it has got another one meanwhile
}

void GaussianBlur::OnDisable()
{
    if (!std::exchange(isCounted, false)) return;
    --currentBlurCount;
    // The image must let go of the blurred texture before that returns to the pool, where it may
    // be handed out for other content.
    ShowPicture();
    // The default picture is kept while other blurs are active. An instance that is not the last
    // to go gives up its own in `OnDestroy`.
    if (currentBlurCount == 0) SharedAssets::Unload(std::exchange(blurTexDefault, nullptr));
    ReturnToPool(blurTex);
}

void GaussianBlur::OnDestroy()
{
    SharedAssets::Unload(std::exchange(blurTexDefault, nullptr));
    DestroyOwned(material_);
}

void GaussianBlur::Describe(TypeBuilder<GaussianBlur>& t)
{
    t.Name("Draxen.Utility.GaussianBlur").Base<Component>();
    t.Saved("defaultTexPath", &GaussianBlur::defaultTexPath);
    t.SavedProperty("DownSampleNum", &GaussianBlur::DownSampleNum, &GaussianBlur::SetDownSampleNum);
    t.Saved("BlurSpreadSize", &GaussianBlur::BlurSpreadSize);
    t.SavedProperty("BlurIterations", &GaussianBlur::BlurIterations, &GaussianBlur::SetBlurIterations);
    // These three travel with a copied object, whose `OnEnable` needs them to find the real
    // picture again instead of blurring a blur.
    t.Saved<Access::None>("replacedTex", &GaussianBlur::replacedTex);
    t.Saved<Access::None>("originTex", &GaussianBlur::originTex);
    t.Saved<Access::None>("shownTex", &GaussianBlur::shownTex);
}

static const Registered<GaussianBlur> registered;

}
