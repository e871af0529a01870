#include "ui/effects/panels/post_combustion.h"

#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "render/property_id.h"

namespace Draxen
{

namespace
{

struct BurnValue {
    const char* name;
    float PostCombustion::* field;
    PropertyId (*property)();
};

constexpr BurnValue burnValues[] = {
    {"Alpha", &PostCombustion::Alpha, [] { return "_Alpha"_id; }},
    {"Brightness", &PostCombustion::Brightness, [] { return "_Brightness"_id; }},
    {"LineWidth", &PostCombustion::LineWidth, [] { return "_LineWidth"_id; }},
    {"USpeed", &PostCombustion::USpeed, [] { return "_USpeed"_id; }},
    {"VSpeed", &PostCombustion::VSpeed, [] { return "_VSpeed"_id; }},
    {"MUSpeed", &PostCombustion::MUSpeed, [] { return "_MUSpeed"_id; }},
    {"MVSpeed", &PostCombustion::MVSpeed, [] { return "_MVSpeed"_id; }},
    {"Distortion", &PostCombustion::Distortion, [] { return "_UStrength"_id; }},
    {"SourceDistortion", &PostCombustion::SourceDistortion, [] { return "_VStrength"_id; }},
    {"Burst", &PostCombustion::Burst, [] { return "_Burst"_id; }},
};

}

void PostCombustion::Start()
{
    const Ref<Image> image = gameObject().GetComponent<Image>();
    if (!image || !combustMaterial) return;
    anim = gameObject().InParents<ClipPlayer>();
    renderMaterial = image->material();
    const Vector2 size = image->rectTransform().rect().size();
    combustMaterial->SetVector("_Transform"_id, rect ? Vector4{size.x, size.y, 1, 1} : Vector4::Zero);

    const Vector2Int pixels{Mathx::ToInt(size.x / size.y * static_cast<float>(RTSize)), RTSize};
    textures.first = TexturePair::Borrow(pixels, RenderTextureFormat::R8, "PostCombustion Blend0");
    textures.second = TexturePair::Borrow(pixels, RenderTextureFormat::R8, "PostCombustion Blend1");
}

void PostCombustion::Update()
{
    if (!anim || !anim->IsPlaying("ui_3rd_bkg_close")) return;
    const Ref<RenderTexture> burnt = textures.Step(*combustMaterial);
    combustMaterial->SetTexture("_BlendTexture"_id, burnt.Get());
    renderMaterial->SetTexture("_MainTex"_id, burnt.Get());
    combustMaterial->SetFloat("_T"_id, Time::sinceSceneLoad());
    for (const BurnValue& value : burnValues) combustMaterial->SetFloat(value.property(), this->*value.field);
}

void PostCombustion::Describe(TypeBuilder<PostCombustion>& t)
{
    t.Name("PostCombustion").Base<Component>();
    t.Saved("combustMaterial", &PostCombustion::combustMaterial);
    t.Saved("rect", &PostCombustion::rect);
    t.Saved("RTSize", &PostCombustion::RTSize);
    for (const BurnValue& value : burnValues) t.Saved(value.name, value.field);
    t.Method("SetBurnLod", &PostCombustion::SetBurnLod);
}

static const Registered<PostCombustion> registered;

}
