/*
 * Draws the renderers found in Awake with one outline material, through a command buffer on the
 * camera. Each Update copies the public fields to the material, records the draws anew and
 * attaches or detaches the buffer, so changes to parts, layer or camera show up by the next frame.
 * Awake must come first, as it makes the material that the other steps use.
 */
#include "render/utility/select_outline.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/utility/texture_baking.h"

namespace Draxen::Utility
{

static const PropertyId outlineColorId = Shader::PropertyToId("_OutlineColor");
static const PropertyId outlineWidthId = Shader::PropertyToId("_OutlineWidth");
static const PropertyId outlineGroupId = Shader::PropertyToId("_OutlineGroup");
static const PropertyId stencilId = Shader::PropertyToId("_Stencil");

void SelectOutline::Awake()
{
    gameObject().Collect(renderers);
    outlineMaterial = New<Material>(GraphicUtility::FindShader(OutlineShaderName).Get());
    outlineMaterial->enableInstancing = true;
}

void SelectOutline::OnEnable()
{
    RecordDraws();
    UpdateCommandbuffer();
}

void SelectOutline::RecordDraws()
{
    CommandBuffer& buffer = commands.buffer();
    buffer.Clear();
    // The pass is the outer loop, so the first pass of all renderers precedes the second of any:
    // for A and B the order is A0, B0, A1, B1.
    for (const int pass : {0, 1}) {
        for (const Ref<Renderer>& renderer : renderers) {
            // The list is never refreshed, so a renderer may be gone or hidden by now.
            if (!renderer || !renderer->gameObject().activeInHierarchy() || !renderer->sharedMaterial()) continue;
            for (int part = 0; part < renderer->materialCount(); ++part)
                buffer.DrawRenderer(renderer.Get(), outlineMaterial.Get(), part, pass);
        }
    }
}

void SelectOutline::Update()
{
    UpdateProperties();
    RecordDraws();
    UpdateCommandbuffer();
}

void SelectOutline::UpdateProperties()
{
    outlineMaterial->SetColor(outlineColorId, outlineColor);
    outlineMaterial->SetFloat(outlineWidthId, outlineWidth);
    // 0 becomes 1 and 300 becomes 255.
    const int group = std::clamp(outlineGroup, 1, 255);
    outlineMaterial->SetInt(outlineGroupId, group);
    // The result runs from 1 to 7 and is never 0: group 1 gives 2, 6 gives 7 and 7 gives 1. Groups
    // seven apart, such as 1 and 8, share a value.
    outlineMaterial->SetInt(stencilId, group % 7 + 1);  // three bits, as the others mark people and footprints
}

void SelectOutline::UpdateCommandbuffer()
{
    if (!commands.hasBuffer()) return;
    // The world camera is asked for only once the manager exists; until then the main camera
    // serves.
    const Ref<Camera> camera = AppFacade::cameraManager ? Manager::CameraManager::worldCamera() : Camera::Main();
    if (camera && camera->cullingMask.Contains(gameObject().layer))
        commands.AttachTo(camera.Get());
    else
        commands.Detach();
}

void SelectOutline::OnDestroy()
{
    DestroyLater(outlineMaterial.Get());
}

void SelectOutline::Describe(TypeBuilder<SelectOutline>& t)
{
    t.Name("Draxen.Utility.SelectOutline").Base<Component>();
    t.Saved("outlineColor", &SelectOutline::outlineColor);
    t.Saved("outlineWidth", &SelectOutline::outlineWidth);
    t.Saved("outlineGroup", &SelectOutline::outlineGroup);
}

static const Registered<SelectOutline> registered;

}
