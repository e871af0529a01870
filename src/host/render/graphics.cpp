/*
 * Offers two ways to draw. Calls such as `Blit`, `DrawTexture` and `DrawMeshNow` go straight to
 * the command executor, while `DrawMesh` and its instanced and indirect forms only put an entry
 * into the mesh queue for cameras to draw later. The direct mesh and picture calls lean on the
 * state of `Immediate` for their material or matrices. `GpuProjection` stands apart and only
 * converts a matrix to the conventions of the current device.
 */
#include "host/render/graphics.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/drawing/mesh_queue.h"
#include "host/render/immediate.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"

namespace host
{

void Graphics::Execute(const CommandBuffer& buffer)
{
    const CommandExecutor::Scope scope(CommandExecutor::Get());
    CommandExecutor::Get().Run(buffer);
}

void Graphics::Clear(bool depth, bool color, const Color& background)
{
    if (!RenderTexture::active()) RenderTexture::SetActive(nullptr);
    CommandExecutor::Get().Clear({color, depth, background});
}

void Graphics::Blit(Texture* source, RenderTexture* destination, Material* material, int pass)
{
    CommandExecutor::Get().Blit(source, destination ? TargetId(destination) : TargetId::DisplayColor, material, pass);
}

void Graphics::CopyTexture(Texture* source, Texture* destination)
{
    CommandExecutor::Get().CopyTexture(source, destination);
}

void Graphics::DrawTexture(const Rect& area, Texture* picture, const Rect& source, Material* material, int pass)
{
    if (!picture) return;
    // Comes first because `ToPixels` below measures the current target.
    if (!RenderTexture::active()) RenderTexture::SetActive(nullptr);
    CommandExecutor::Get().DrawPicture(picture, source, Immediate::ToPixels(area),
                                       material ? material : &Immediate::plainMaterial(), pass);
}

void Graphics::DrawMeshNow(Mesh* mesh, const Matrix4& model, int subMesh)
{
    if (!mesh) return;
    // Uses what `Immediate::Use` set last, so that call has to come before this one.
    CommandExecutor::Get().DrawMesh(
        {.mesh = mesh, .subMesh = subMesh, .material = Immediate::material(), .pass = Immediate::pass(), .models = {&model, 1}});
}

void Graphics::DrawMesh(Mesh* mesh, const Matrix4& model, Material* material, const MeshOptions& options,
                        const PropertyValues* block)
{
    // A single mesh is a batch of one; the queue copies the matrix, so pointing at the parameter
    // is enough.
    DrawMeshInstanced(mesh, {&model, 1}, material, options, block);
}

/// Without what only indirect draws have.
static MeshQueue::Entry EntryFor(Mesh* mesh, Material* material, const Bounds& bounds, const Graphics::MeshOptions& options)
{
    return {.mesh = mesh,
            .material = material,
            .camera = options.camera,
            .subMesh = options.subMesh,
            .layer = options.layer,
            .shadows = options.shadows,
            .receiveShadows = options.receiveShadows,
            .lightProbeUsage = options.lightProbeUsage,
            .bounds = bounds};
}

void Graphics::DrawMeshInstanced(Mesh* mesh, std::span<const Matrix4> models, Material* material, const MeshOptions& options,
                                 const PropertyValues* block)
{
    // Incomplete calls are dropped silently. The check for no models also guards `models[0]`
    // below.
    if (!mesh || !material || models.empty()) return;
    // Starts with the first model's box and widens it for the others, so the batch has one box:
    // boxes from 0 to 1 and from 4 to 5 along x give 0 to 5.
    Bounds all = mesh->bounds.Placed(models[0]);
    for (const Matrix4& model : models.subspan(1)) all.Merge(mesh->bounds.Placed(model));
    MeshQueue::Get().Add(EntryFor(mesh, material, all, options), models, block);
}

void Graphics::DrawMeshInstancedIndirect(Mesh* mesh, Material* material, const Bounds& bounds, ComputeBuffer* arguments,
                                         int offset, const MeshOptions& options, const PropertyValues* block)
{
    if (!mesh || !material || !arguments) return;
    MeshQueue::Entry entry = EntryFor(mesh, material, bounds, options);
    entry.arguments = arguments, entry.argumentsOffset = offset;
    // The caller supplies the bounds, as the matrices say nothing here about where instances
    // stand. One identity matrix keeps `ModelsOf` from being empty for this entry.
    MeshQueue::Get().Add(std::move(entry), {&Matrix4::Identity, 1}, block);
}

void Graphics::SetRandomWriteTarget(int slot, ComputeBuffer* buffer, bool keepCounter)
{
    CommandExecutor::Get().SetRandomWriteTarget(slot, buffer, keepCounter);
}

void Graphics::SetRandomWriteTarget(int slot, RenderTexture* texture)
{
    CommandExecutor::Get().SetRandomWriteTarget(slot, texture);
}

void Graphics::ClearRandomWriteTargets()
{
    CommandExecutor::Get().ClearRandomWriteTargets();
}

void Graphics::PollOcclusion(const Callback<void(int query, bool visible)>& report)
{
    // Takes the list out before reporting, so a callback that leads to new queries doesn't disturb
    // the loop; those wait for the next call.
    const std::vector<int> finished = std::exchange(CommandExecutor::Get().occlusionQueries, {});
    for (const int query : finished) report(query, true);
}

Matrix4 Graphics::GpuProjection(const Matrix4& projection, bool intoTexture)
{
    const DeviceCaps& caps = DeviceCaps::current();
    Matrix4 gpu = projection;
    // Negating the second row turns the picture upside down: a point at clip y 0.5 lands at -0.5.
    if (caps.textureOriginAtTop && intoTexture) gpu.SetRow(1, gpu.Row(1) * -1.0f);
    // OpenGL keeps depth from -w to w. Elsewhere the third row becomes 0.5z + 0.5w, which takes -w
    // to 0 and w to w; with reversed depth it is -0.5z + 0.5w, which takes -w to w and w to 0.
    if (caps.api == GraphicsApi::OpenGLES2 || caps.api == GraphicsApi::OpenGLES3 || caps.api == GraphicsApi::OpenGLCore)
        return gpu;
    // Depth runs from 0 to 1 there, or from 1 to 0 for a finer far end.
    gpu.SetRow(2, gpu.Row(2) * (caps.reversedDepth ? -0.5f : 0.5f) + gpu.Row(3) * 0.5f);
    return gpu;
}

void Graphics::Describe(TypeBuilder<Graphics>& t)
{
    t.Name("Host.Graphics");
    // The defaults are repeated here because a pointer to a function doesn't carry those of its
    // declaration.
    t.Method("Blit", &Graphics::Blit, {Value(), Value::Of(-1)});
}

static const Registered<Graphics> registered;

}
