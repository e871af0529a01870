/*
 * Registers its object's renderer with UVnoiseManager as a noise part or a clear-colour part, as
 * postType says. OnEnable withdraws the other kind before registering, and OnDisable withdraws
 * both. Two flags pair each registration with one withdrawal, so repeated calls do no harm.
 */
#include "render/utility/add_post_part.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/passes/uv_noise_manager.h"
#include "render/utility/texture_baking.h"

namespace Draxen::GraphicUtility
{

static bool HasShader(const Material& material, std::string_view namePart)
{
    return material.shader() && material.shader()->NameContains(namePart);
}

Ref<Renderer> AddPostPart::renderer()
{
    // The lookup is repeated until a renderer turns up, and the set-up below runs only when one is
    // found.
    if (!renderer_ && (renderer_ = gameObject().GetComponent<Renderer>())) {
        renderer_->SetEnabled(true);  // templates may have it off to keep it out of the scene
        renderer_->LeaveOut(Renderer::OnlyInMask, true);
    }
    return renderer_;
}

Ref<Material> AddPostPart::material()
{
    return renderer() ? renderer_->sharedMaterial() : nullptr;
}

void AddPostPart::OnEnable()
{
    const Ref<Material> own = material();
    // A part with no material, or with the default one, is not registered.
    if (!own || own->NameEquals("Default-Material")) return;
    if (postType == POST_TYPE::CLEAR_COLOR) {
        UnregisterNoise();
        RegisterClearColor();
    } else {
        UnregisterClearColor();
        RegisterNoise();
    }
    // Runs for either type, but returns at once unless the part is a clear-colour one.
    if (HasShader(*own, "DepthEdgeFresnel")) RefreshClearColorLOD();
}

void AddPostPart::OnDisable()
{
    UnregisterNoise();
    UnregisterClearColor();
}

void AddPostPart::refreshPostType()
{
    // Withdrawing first makes OnEnable register again with the current material even if the type
    // is the same; the flag would otherwise skip it.
    OnDisable();
    OnEnable();
}

void AddPostPart::RegisterNoise()
{
    if (!std::exchange(noiseRegistered, true))
        UVnoiseManager::GetInstance().RegisterNoiseRenderer(renderer().Get(), material().Get(), this);
}

void AddPostPart::UnregisterNoise()
{
    // Uses the field rather than renderer(), so withdrawing never looks up or prepares a renderer.
    if (std::exchange(noiseRegistered, false)) UVnoiseManager::GetInstance().UnregisterNoiseRenderer(renderer_.Get(), this);
}

void AddPostPart::RegisterClearColor()
{
    if (!std::exchange(clearColorRegistered, true))
        UVnoiseManager::GetInstance().RegisterClearColorRenderer(renderer().Get(), material().Get(), this);
}

void AddPostPart::UnregisterClearColor()
{
    if (std::exchange(clearColorRegistered, false))
        UVnoiseManager::GetInstance().UnregisterClearColorRenderer(renderer_.Get(), this);
}

bool AddPostPart::ClearColorOn()
{
    return UVnoiseManager::clearColorQualityHigh;
}

void AddPostPart::RefreshClearColorLOD()
{
    if (postType != POST_TYPE::CLEAR_COLOR) return;
    // Has to run before the shader table is read below.
    UVnoiseManager::PrepareShader();
    const bool high = ClearColorOn();
    renderer()->LeaveOut(Renderer::OnlyInMask, high);
    SetEnabled(true);
    // Entry 0 goes with the mask, entry 1 with the renderer drawing itself. The material is
    // shared, so other renderers using it change too.
    material()->SetShader(UVnoiseManager::DepthEdgeFresnelLOD[high ? 0 : 1].Get());
}

void AddPostPart::ResetNoiseMaterialShader()
{
    Material& own = *material();
    // A shader whose name contains this part is kept. The material must exist here.
    if (!HasShader(own, "ParticleAddUVnoise")) own.SetShader(FindShader(UV_NOISE_SHADER).Get());
}

void AddPostPart::ResetClearColorMaterialShader()
{
    material()->SetShader(FindShader(CLEAR_COLOR_SHADER).Get());
}

void AddPostPart::Describe(TypeBuilder<AddPostPart>& t)
{
    t.Name("Draxen.GraphicUtility.AddPostPart").Base<Component>();
    // Only postType is saved; Awake and OnEnable rebuild the rest.
    t.Saved("postType", &AddPostPart::postType);
}

static const Registered<AddPostPart> registered;

}
