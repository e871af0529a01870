/*
 * Draws interface text and, where it is wider than its box, rolls it sideways with a material of
 * its own. EnableAutoRoll makes that material, SetRollParameters measures text and box and writes
 * the result to it, and Roll turns the time since `rollStart` into the current offset. Update
 * drives both, and BuildMesh measures again after laying out new letters. Nothing rolls unless
 * `autoRoll` is set and the material exists, so setting the flag later also needs a call of
 * EnableAutoRoll.
 */
#include "ui/widgets/labels/ui_text.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/vertex_stream.h"
#include "render/property_id.h"
#include "resources/resources_manager.h"
#include "ui/effects/ui_outline.h"

namespace Draxen
{

static constexpr std::string_view RollShader = "Velmara Shaders/UI/UI Default Roll";
static constexpr std::string_view OutlineShader = "Velmara Shaders/UI/UIOutline";

void UIText::CopyMesh(Mesh* target)
{
    if (!target) return;
    VertexStream stream;
    BuildMesh(stream);
    stream.FillMesh(*target);
}

// With `autoRoll` off the material is made but not shown, as SetRollParameters returns early. A
// second call keeps the material and starts again at the head.
void UIText::EnableAutoRoll()
{
    if (AppFacade::resManager && !rollMaterial) {
        if (const Ref<Shader> shader = AppFacade::resManager->GetShaderByName(RollShader))
            rollMaterial = New<Material>(shader.Get());
    }
    rollStart = Time::time;
    SetRollParameters();
}

void UIText::DisableAutoRoll()
{
    // Without a roll material the text's present one was set by others, so it is left alone.
    if (!rollMaterial) return;
    DestroyLater(std::exchange(rollMaterial, nullptr).Get());
    SetMaterial(nullptr);
}

void UIText::SetRollParameters()
{
    if (!autoRoll || !rollMaterial) return;
    const Vector2 size = rectTransform().rect().size();
    const float width = preferredWidth(), excess = (width - size.x) * transform().localScale().x;
    // The alignment's remainder by 3 gives the share of the excess that hangs over on the left:
    // with an excess of 100, remainders 0, 1 and 2 start at 0, -50 and -100.
    const float start = -excess * static_cast<float>(static_cast<int>(alignment()) % 3) / 2;

    Vector3 corners[4];
    float left = std::numeric_limits<float>::lowest(), right = std::numeric_limits<float>::max();
    if (canvas()) {
        rectTransform().GetWorldCorners(corners);
        for (Vector3& corner : corners) corner = canvas()->rootCanvas()->transform().InverseTransformPoint(corner);
        left = corners[0].x, right = corners[2].x;
    }
    const Vector3 direction = (corners[0] - corners[3]).Normalized();
    inclined = !Mathx::Approximately(corners[0].y, corners[3].y);

    if (material() != rollMaterial) SetMaterial(rollMaterial.Get());
    // This is now the roll material, from which Roll reads the parameters back, so they must be
    // written before it is called.
    Material& shown = *materialForRendering();
    shown.SetFloat("_Inclined"_id, inclined ? 1 : 0);
    shown.SetFloat("_RollSpeed"_id, rollSpeed);
    const float change = std::abs(width - std::exchange(rollWidth, width));
    if (change > static_cast<float>(fontSize())) rollStart = Time::time;  // another text, not just another number in it
    shown.SetVector("_RollParams"_id, {rollHeadStopTime, rollTailStopTime, start, start + excess});
    shown.SetVector("_RollParams1"_id, {size.x, size.y, left, right});
    shown.SetVector("_RollParams2"_id, {direction.x, direction.y, corners[0].x, corners[0].y});
    shown.SetVector("_RollParams3"_id, {corners[1].x, corners[1].y, corners[3].x, corners[3].y});
    Roll();
}

/// By `_RollOffset` the letters and their pictures are drawn further left than they were laid out.
void UIText::Roll()
{
    const Vector4 params = rollMaterial->GetVector("_RollParams"_id);
    const float way = params.w - params.z;
    // One round is the head stop, the way and the tail stop: for 100 units at speed 10 with stops
    // of 1 second, 1 + 10 + 1 = 12 seconds.
    if (Time::time - rollStart > params.x + way / rollSpeed + params.y) rollStart = Time::time;
    const float time = static_cast<float>(Time::time - rollStart) - params.x;
    // The time is negative during the head stop and too long during the tail stop; the clamp holds
    // the text at either end.
    const float rolled = std::clamp(time * rollSpeed, 0.0f, std::max(way, 0.0f));
    // The way was measured with the scale but the offset is without it, hence the division. A
    // scale of 0 gives no way and so never divides.
    rollMaterial->SetFloat("_RollOffset"_id, way > 0 ? (params.z + rolled) / transform().localScale().x : 0);
}

void UIText::BuildMesh(VertexStream& mesh)
{
    AddGlyphs(mesh, 1);
    SetRollParameters();
}

Material* UIText::materialForRendering()
{
    Material* const base = material().Get();
    if (base && base->shader() && base->shader()->name == OutlineShader) {
        if (const Ref<UIOutline> outline = gameObject().GetComponent<UIOutline>()) outline->SetParams();
    }
    return base;
}

void UIText::OnEnable()
{
    Text::OnEnable();
    if (autoRoll) EnableAutoRoll();
}

void UIText::Update()
{
    if (updateRollPerFrame || inclined || Time::frameCount % 5 == 0) SetRollParameters();
    if (rollMaterial) Roll();
}

void UIText::OnDestroy()
{
    DestroyLater(rollMaterial.Get());
}

void UIText::Describe(TypeBuilder<UIText>& t)
{
    t.Name("Host.UI.UIText").Base<Text>();
    t.Saved("textStyle", &UIText::textStyle);
    t.Saved("autoRoll", &UIText::autoRoll);
    t.Saved("updateRollPerFrame", &UIText::updateRollPerFrame);
    t.Saved("rollHeadStopTime", &UIText::rollHeadStopTime);
    t.Saved("rollTailStopTime", &UIText::rollTailStopTime);
    t.Saved("rollSpeed", &UIText::rollSpeed);
    t.Method("CopyMesh", &UIText::CopyMesh);
    t.Method("EnableAutoRoll", &UIText::EnableAutoRoll);
    t.Method("DisableAutoRoll", &UIText::DisableAutoRoll);
    t.Method("SetRollParameters", &UIText::SetRollParameters);
}

static const Registered<UIText> registered;

}
