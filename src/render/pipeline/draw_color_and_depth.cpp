/*
 * Lets a camera draw one picture into given color and depth textures, then switches it off.
 * NeedUpdateTexture sets NEED, Update clears the targets and sets FINISH, and OnPostRender starts
 * a routine that disables the camera at the end of the frame and sets NO. Nothing in this class
 * enables the camera, so whoever asks for a picture has to.
 */
#include "render/pipeline/draw_color_and_depth.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/routine.h"
#include "render/owned_resources.h"

namespace Draxen::StaticScene
{

Ref<Camera> DrawColorAndDepth::camera() const
{
    return gameObject().GetComponent<Camera>();
}

void DrawColorAndDepth::Awake()
{
    blankColor = New<RenderTexture>(1, 1, 0, RenderTextureFormat::ARGB32);
    blankDepth = New<RenderTexture>(1, 1, 24, RenderTextureFormat::Depth);
}

void DrawColorAndDepth::OnDestroy()
{
    DestroyOwned(blankColor);
    DestroyOwned(blankDepth);
    DZBehaviour::OnDestroy();
}

void DrawColorAndDepth::SetRenderTexture(Ref<RenderTexture> color, Ref<RenderTexture> depth, float nearClipping)
{
    colorRT = color;
    depthRT = depth;
    // The near plane is set even when a texture is null; the targets change only when both are
    // there.
    camera()->nearClip = nearClipping;
    if (color && depth) camera()->SetTargetBuffers(color->colorBuffer(), depth->depthBuffer());
}

void DrawColorAndDepth::ResetRenderTexture()
{
    // Both blanks are made together in Awake, so testing one covers the other.
    if (camera() && blankColor) camera()->SetTargetBuffers(blankColor->colorBuffer(), blankDepth->depthBuffer());
}

void DrawColorAndDepth::Update()
{
    if (clearState != ClearState::NEED) return;
    for (const Ref<RenderTexture>& target : {depthRT, colorRT}) {
        if (target) target->Clear(Color::Clear);
    }
    clearState = ClearState::FINISH;
}

void DrawColorAndDepth::OnPostRender()
{
    // In the states NO and NEED the picture is not this request's, so the camera stays as it is.
    if (clearState == ClearState::FINISH) StartRoutine(DisableCameraAfterFrame());
}

Routine DrawColorAndDepth::DisableCameraAfterFrame()
{
    co_await EndOfFrame{};
    // A new request has set NEED by now; disabling the camera would keep it from being drawn.
    if (clearState != ClearState::FINISH) co_return;  // another picture was asked for meanwhile
    camera()->SetEnabled(false);
    clearState = ClearState::NO;
}

void DrawColorAndDepth::Describe(TypeBuilder<DrawColorAndDepth>& t)
{
    t.Name("Draxen.StaticScene.DrawColorAndDepth").Base<DZBehaviour>();
}

static const Registered<DrawColorAndDepth> registered;

}
