/*
 * Draws how far renderers have moved into a temporary texture, by comparing each matrix with the
 * one from the frame before. `Begin` reads the view, projection and targets from the executor's
 * state, so these must already be the camera's; it then sets the texture as the target that `Draw`
 * adds to. Two histories, one for cameras and one for renderers, outlast the frames and supply the
 * old matrices.
 */
#include "host/render/drawing/motion_picture.h"

#include "host/render/camera.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/time.h"

#include <cstring>
#include <unordered_map>

namespace host
{

namespace
{

/// The matrices of cameras or renderers, by their ids, as they were in this frame and the one before.
class History
{
public:
    const Matrix4& LastOf(const Object& object, const Matrix4& now)
    {
        Entry& entry = entries[object.Id()];
        // Shifts only on the first call in a frame, so that every sub-mesh and camera gets the
        // same old matrix. An object seen in frame 7 and next in frame 9 gets `now`, which counts
        // as no motion.
        if (entry.frame != Time::frameCount) entry.last = entry.frame == Time::frameCount - 1 ? entry.now : now;
        entry.now = now;
        entry.frame = Time::frameCount;
        return entry.last;
    }
    void ForgetHidden()
    {
        // Entries from the last frame must stay, since `LastOf` has yet to read them in this one.
        std::erase_if(entries, [](const auto& entry) { return entry.second.frame < Time::frameCount - 1; });
    }

private:
    struct Entry {
        Matrix4 now, last;
        int frame = -1;
    };
    std::unordered_map<int32_t, Entry> entries;
};

History& Cameras()
{
    static History& cameras = *new History;
    return cameras;
}

History& Models()
{
    static History& models = *new History;
    return models;
}

}

bool MotionPicture::Begin(const Camera& camera)
{
    CommandExecutor& executor = CommandExecutor::Get();
    if (!executor.device().ShowsMotion(camera)) return false;
    Cameras().ForgetHidden();
    Models().ForgetHidden();
    static const PropertyId lastView = PropertyKey("_LastWorldToClip").id,
                            picture = PropertyKey("_CameraMotionVectorsTexture").id;
    // Dividing the plain projection out leaves the jitter alone. Put on the old matrix too, it
    // cancels out: for a camera at rest the result equals the current projection times view.
    const Matrix4 plain = camera.nonJitteredProjection(), jitter = executor.state.projection * plain.Inverse();
    ShaderGlobals::SetMatrix(lastView, jitter * Cameras().LastOf(camera, plain * executor.state.view));

    const TargetPart& color = executor.state.cameraColor;
    const TargetPart& depth = executor.state.cameraDepth.texture ? executor.state.cameraDepth : color;
    const RenderTexture& drawn = color.texture ? *color.texture : RenderTexture::display();
    executor.GetTemporary(picture,
                          {.width = drawn.width(),
                           .height = drawn.height(),
                           .format = RenderTextureFormat::ARGBHalf,
                           .samples = depth.texture ? depth.texture->samples() : 1,  // else they can't go together
                           .linear = true},
                          FilterMode::Point);
    executor.SetRenderTarget(picture, depth.texture);
    executor.SetViewport(camera.pixelRect());
    // Clears color only, because the depth attached here is the one the camera has drawn with.
    executor.Clear({.color = true, .background = Color::Clear});
    return true;
}

void MotionPicture::Draw(const Renderer& renderer, int subMesh)
{
    if (renderer.motionVectorMode == MotionVectors::Camera || renderer.motionVectorMode == MotionVectors::ForceNone) return;
    const Matrix4& now = renderer.localToWorldMatrix();
    // Asked for before the test for rest, so that a renderer standing still keeps its history and
    // shows motion in the first frame it moves.
    const Matrix4& last = Models().LastOf(renderer, now);
    const auto* const skin = dynamic_cast<const SkinnedMeshRenderer*>(&renderer);
    // Bones can move the surface while the renderer's own matrix stays the same, so a skin with
    // bones is drawn regardless.
    if (!(skin && !skin->bones.empty()) && std::memcmp(&now, &last, sizeof now) == 0) return;
    static const Ref<Material> material = New<Material>(Shader::Find("Hidden/MotionVectors").Get());
    static const PropertyId lastModel = PropertyKey("_LastModelToWorld").id;
    material->SetMatrix(lastModel, last);
    CommandExecutor::Get().DrawRenderer(&renderer, material.Get(), subMesh, 0);
}

}
