/*
 * Turns the commands of buffers and the draws of cameras into the few forms that a `RenderDevice`
 * takes. Targets are looked up by id and bound first, since blits and mesh draws take their area
 * from the bound viewport. Every draw then goes through `DrawPasses`, which adds the values of the
 * material, the globals and the matrices of `state`. A `Scope` puts `state` and the temporaries
 * back at its end. Commands that lack something they need are mostly counted in `skipped` and
 * otherwise ignored.
 */
#include "host/render/drawing/command_executor.h"

#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/light.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/render_settings.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>
#include <deque>

namespace host
{

namespace
{

const PropertyId MainTexture = PropertyKey("_MainTex").id;

Rect Whole(const Texture& texture, int mip = 0)
{
    // Each mip halves the size, but never below one pixel: a width of 100 is 12 at mip 3 and 1 at
    // mip 10.
    return {0, 0, static_cast<float>(std::max(texture.width() >> mip, 1)),
            static_cast<float>(std::max(texture.height() >> mip, 1))};
}

}

CommandExecutor& CommandExecutor::Get()
{
    static CommandExecutor& executor = *new CommandExecutor;
    return executor;
}

CommandExecutor::Scope::~Scope()
{
    // Only temporaries added beyond the remembered count are released, so those of an enclosing
    // scope live on.
    for (size_t i = temporaries; i < executor.temporaries.size(); ++i)
        RenderTexture::ReleaseTemporary(executor.temporaries[i].texture.Get());
    executor.temporaries.resize(temporaries);
    executor.state = before;
    // The device keeps its own binding, so it must be told of the restored one. Without a target
    // from before there is nothing to bind.
    if (before.targets.main()) executor.device().SetTargets(before.targets);
}

void CommandExecutor::Run(const CommandBuffer& buffer)
{
    // Draws carry this name in their origin while the buffer runs; it is cleared so that later
    // draws don't.
    state.buffer = buffer.name;
    buffer.Run(*this);
    state.buffer = {};
}

// ---- targets

Texture* CommandExecutor::Find(const TargetId& target) const
{
    switch (target.kind) {
        case TargetId::OfTexture: return target.texture.Get();
        case TargetId::Temporary:
            // Searched from the newest, so a temporary hides an older one with the same id. If
            // none fits, a global texture of that id is taken.
            for (size_t i = temporaries.size(); i-- > 0;) {
                if (temporaries[i].id == target.id && temporaries[i].texture) return temporaries[i].texture.Get();
            }
            return ShaderGlobals::GetTexture(target.id).Get();
        // `FindTarget` sends textures and temporaries back here, and this sends the other kinds
        // there. A new kind needs its own case in one of the two switches, or they would call each
        // other without end.
        default: return FindTarget(target).texture.Get();
    }
}

TargetPart CommandExecutor::FindTarget(const TargetId& target) const
{
    switch (target.kind) {
        case TargetId::None: return {};
        case TargetId::CameraTarget:
            if (target.isDepth) return state.cameraDepth;
            if (state.cameraColor.texture) return state.cameraColor;
            break;
        case TargetId::Current:
            if (target.isDepth) return state.targets.depth;
            if (state.targets.colorCount) return state.targets.colors[0];
            break;
        case TargetId::DisplayColor:
        case TargetId::DisplayDepth: break;
        // A texture that can't be drawn into gives a part without a texture, which callers take as
        // not found.
        default: return {dynamic_cast<RenderTexture*>(Find(target)), target.mip, target.slice};
    }
    // Reached by the display's own kinds, and by the camera's or current colour when there is
    // none.
    return {&RenderTexture::display()};
}

void CommandExecutor::SetRenderTarget(std::span<const TargetId> colors, const TargetId& depth, LoadAction load, StoreAction store,
                                      LoadAction depthLoad, StoreAction depthStore)
{
    TargetBinding targets;
    targets.load = load, targets.store = store, targets.depthLoad = depthLoad, targets.depthStore = depthStore;
    targets.depth = FindTarget(depth);
    for (const TargetId& color : colors.first(std::min<size_t>(colors.size(), TargetBinding::MaxColors))) {
        const TargetPart part = FindTarget(color);
        // Leaves before `state` or the device is touched, so the earlier binding stays whole when
        // one colour can't be found. `None` is no failure; it just takes no place among the
        // colours.
        if (!part.texture && color.kind != TargetId::None) return void(++skipped);
        if (part.texture) targets.colors[targets.colorCount++] = part;
    }
    // A colour target with depth bits brings its own depth when no other is given.
    if (targets.colorCount && !targets.depth.texture && targets.colors[0].texture->depthBits()) targets.depth = targets.colors[0];
    // A new binding resets the viewport to the whole main target, at the mip of the first colour.
    // A smaller viewport must therefore be set after the targets.
    if (const RenderTexture* main = targets.main())
        targets.viewport = Whole(*main, targets.colorCount ? targets.colors[0].mip : 0);
    for (int i = 0; i < targets.colorCount; ++i) targets.colors[i].texture->Create();
    state.targets = targets;
    device().SetTargets(targets);
}

void CommandExecutor::SetRenderTarget(const TargetId& color, const TargetId& depth)
{
    SetRenderTarget({&color, 1}, depth, LoadAction::Load, StoreAction::Store, LoadAction::Load, StoreAction::Store);
}

void CommandExecutor::SetViewport(const Rect& pixels)
{
    // The viewport is part of the binding, so a change sends all of it again; an equal one costs
    // nothing.
    if (state.targets.viewport == pixels) return;
    state.targets.viewport = pixels;
    device().SetTargets(state.targets);
}

// ---- draws

void CommandExecutor::DrawPasses(ResolvedDraw& draw, Material& material, int pass, const DrawOrigin& origin)
{
    // Callers have already filled the places of slot, renderer and lightmap. The material must
    // have a shader unless the caller has set one in `draw.values`.
    draw.material = &material;
    draw.values.places[ShaderValues::OfMaterial] = &material;
    draw.values.places[ShaderValues::OfAll] = &ShaderGlobals::values();
    draw.values.keywords = &material.keywords();
    // A replacement shader that `DrawSlot` has set is kept; the values still come from the
    // material.
    if (!draw.values.shader) draw.values.shader = material.shader().Get();
    draw.view = state.view, draw.projection = state.projection;
    // A number from 0 up draws just that pass, without asking whether it is enabled. A negative
    // one draws the forward passes in the shader's order.
    if (pass >= 0) {
        draw.pass = pass;
        device().Draw(draw, origin);
        return;
    }
    const Shader& shader = *draw.values.shader;
    // The material's switches for passes count only with its own shader; a replacement draws all
    // its forward passes.
    const bool isReplaced = material.shader().Get() != &shader;
    for (int i = 0; i < shader.passCount(); ++i) {
        if (!shader.IsForward(i) || !(isReplaced || material.IsPassEnabled(i))) continue;
        draw.pass = i;
        device().Draw(draw, origin);
    }
}

void CommandExecutor::DrawMesh(const MeshDraw& wanted)
{
    if (!wanted.material || !wanted.material->shader()) return void(++skipped);
    ResolvedDraw draw{.mesh = wanted.mesh,
                      .subMesh = wanted.subMesh,
                      .models = wanted.models,
                      .instances = wanted.instances,
                      .topology = wanted.topology,
                      .vertexCount = wanted.vertexCount,
                      .receivesShadows = wanted.receivesShadows,
                      .lightProbeUsage = wanted.lightProbeUsage,
                      .isFull = wanted.isFull,
                      .area = state.targets.viewport};
    if (wanted.arguments) {  // vertices, instances and further numbers of no interest here
        uint32_t counts[2];
        // The offset is in bytes and the buffer is read in numbers of four bytes: offset 20 starts
        // at number 5, so 5 is the vertex count and 6 the instances.
        wanted.arguments->GetData(std::span<uint32_t>(counts), static_cast<size_t>(wanted.argumentsOffset) / sizeof(uint32_t));
        draw.isIndirect = true;
        draw.instances = static_cast<int>(counts[1]);
        // With a mesh only the instance count is taken from the buffer.
        if (!wanted.mesh) draw.vertexCount = static_cast<int>(counts[0]);
    }
    draw.values.places[ShaderValues::OfSlot] = wanted.block;
    draw.values.places[ShaderValues::OfRenderer] = wanted.wholeBlock;
    DrawPasses(draw, *wanted.material, wanted.pass, {state.camera, wanted.origin, state.buffer, state.stage, -1});
}

/// What the scene's baked light says to the shaders of a renderer that has its place there.
static const PropertyValues* LightmapOf(const Renderer& renderer)
{
    const auto index = static_cast<size_t>(renderer.lightmapIndex);
    // The sign is tested on the original number, as the cast makes a huge index of a negative one.
    if (renderer.lightmapIndex < 0 || index >= LightmapSettings::lightmaps.size()) return nullptr;
    // Draws hold pointers to these values. A deque that grows at its end leaves its elements where
    // they are, which a vector would not.
    static auto& values = *new std::deque<PropertyValues>;
    if (values.size() <= index) values.resize(index + 1);
    static const PropertyKey color(LightmapSettings::ColorTexture);
    // Set anew at each call, so a lightmap exchanged in the settings shows at the next draw.
    values[index].SetTexture(color, LightmapSettings::lightmaps[index].color.Get());
    return &values[index];
}

/// The shadows are the sun's, and don't fall on what it doesn't light.
static bool IsShaded(const Renderer& renderer)
{
    const Light* sun = RenderSettings::sun.Get();
    // Without a sun only the renderer's own setting decides.
    return renderer.receiveShadows && (!sun || sun->cullingMask.Contains(renderer.gameObject().layer));
}

static ResolvedDraw DrawOf(const Renderer& renderer, const Mesh* mesh, int slot, int subMesh)
{
    // The draw points to the renderer's matrix, blocks and keywords instead of copying them, so it
    // must be used up before the renderer changes or goes.
    ResolvedDraw draw{.mesh = mesh,
                      .subMesh = subMesh,
                      .models = {&renderer.localToWorldMatrix(), 1},
                      .receivesShadows = IsShaded(renderer),
                      .lightProbeUsage = renderer.lightProbeUsage};
    draw.values.places[ShaderValues::OfSlot] = renderer.Block(slot);
    draw.values.places[ShaderValues::OfRenderer] = renderer.Block();
    draw.values.places[ShaderValues::OfLightmap] = LightmapOf(renderer);
    draw.values.rendererKeywords = &renderer.keywords();
    return draw;
}

void CommandExecutor::DrawRenderer(const Renderer* renderer, Material* material, int subMesh, int pass)
{
    if (!renderer || !material || !material->shader()) return void(++skipped);
    // The submesh number also chooses the slot whose block is used.
    ResolvedDraw draw = DrawOf(*renderer, renderer->mesh(), subMesh, subMesh);
    DrawPasses(draw, *material, pass, {state.camera, renderer, state.buffer, state.stage, -1});
}

void CommandExecutor::DrawSlot(const Renderer& renderer, const Mesh* mesh, Material& material, const Shader* replacement,
                               int slot, int subMesh)
{
    const Shader* shader = replacement ? replacement : material.shader().Get();
    if (!shader) return;
    ResolvedDraw draw = DrawOf(renderer, mesh, slot, subMesh);
    draw.values.shader = shader;
    // The buffer's name is left empty, and the slot is given, unlike in draws that come from
    // commands.
    DrawPasses(draw, material, ForwardPasses, {state.camera, &renderer, {}, state.stage, slot});
}

void CommandExecutor::Blit(const TargetId& source, const TargetId& destination, Material* material, int pass)
{
    // Looked up before the destination is bound, because binding changes what `Current` means.
    Texture* from = Find(source);
    if (!from && source.kind != TargetId::None) return void(++skipped);
    // `Current` with a bound colour keeps the binding and its viewport, so the blit may fill just
    // a part. Else the destination is bound and stays so afterwards; its old content isn't loaded,
    // as the blit covers it.
    if (destination.kind != TargetId::Current || !state.targets.colorCount) {
        if (!FindTarget(destination).texture) return void(++skipped);
        SetRenderTarget({&destination, 1}, {}, LoadAction::DontCare, StoreAction::Store, LoadAction::DontCare,
                        StoreAction::Store);
    }
    const Rect area = state.targets.viewport;
    if (!material) {
        // Without a material this is a plain copy, stretched when the sizes differ.
        if (from && state.targets.colorCount) device().Copy({from, state.targets.colors[0], Whole(*from, source.mip), area});
        return;
    }
    Ref<RenderTexture> before;  // what is painted onto itself is read as it was
    // A shader can't read reliably from the texture it is writing, so the source is first copied
    // to a temporary of the same description.
    if (const auto* own = dynamic_cast<const RenderTexture*>(from); own && own == state.targets.main()) {
        before = RenderTexture::GetTemporary(own->description);
        device().Copy({from, {before}, Whole(*from), Whole(*from)});
        from = before.Get();
    }
    DrawPicture(from, {0, 0, 1, 1}, area, material, pass);
    // Can go back at once, since the device keeps no pointers after the call.
    if (before) RenderTexture::ReleaseTemporary(before.Get());
}

void CommandExecutor::DrawPicture(Texture* from, const Rect& source, const Rect& area, Material* material, int pass)
{
    if (!material || !material->shader()) return void(++skipped);
    // One shared block serves all such draws, so the last picture must be removed first. It stands
    // in the slot's place, ahead of the material, and so its "_MainTex" wins; without a picture
    // the material's own is seen.
    picture.Clear();
    if (from) picture.SetTexture(MainTexture, from);
    ResolvedDraw draw{.models = {&Matrix4::Identity, 1}, .isFull = true, .area = area, .picture = from, .source = source};
    draw.values.places[ShaderValues::OfSlot] = &picture;
    DrawPasses(draw, *material, pass, {state.camera, nullptr, state.buffer, state.stage, -1});
}

void CommandExecutor::CopyTexture(const TargetId& source, const TargetId& destination)
{
    const Texture* from = Find(source);
    Texture* to = Find(destination);
    if (!from || !to) return void(++skipped);
    if (RenderTexture* target = dynamic_cast<RenderTexture*>(to)) {
        target->Create();
        // Both areas have the source's size, so nothing is stretched: a source of 64 pixels covers
        // 64 of a target of 128.
        device().Copy({from, {target, destination.mip, destination.slice}, Whole(*from), Whole(*from)});
    } else if (Texture2D* plain = dynamic_cast<Texture2D*>(to)) {
        plain->CopyFrom(*from);
    }
}

// ---- temporaries

void CommandExecutor::GetTemporary(PropertyId id, const RenderTextureDesc& description, FilterMode filter)
{
    const Ref<RenderTexture> texture = RenderTexture::GetTemporary(description);
    texture->name = PropertyName(id);
    texture->filterMode = filter;
    // Listed for `Find` and for the release by `Scope`; the global below lets shaders see it under
    // the same id.
    temporaries.push_back({id, texture});
    ShaderGlobals::SetTexture(id, texture.Get());
}

// ---- compute

void CommandExecutor::Dispatch(ComputeShader* shader, int kernel, int x, int y, int z)
{
    if (!shader || !shader->HasKernel(kernel)) return void(++skipped);
    device().Dispatch({shader,
                       kernel,
                       {x, y, z},
                       {.places = {&shader->Bound(kernel), nullptr, nullptr, &shader->numbers, &ShaderGlobals::values()},
                        .keywords = &shader->keywords()},
                       state.camera,
                       state.view,
                       state.projection});
}

void CommandExecutor::SetRandomWriteTarget(int slot, const Texture* texture)
{
    if (!texture) return void(++skipped);
    device().Signal({DeviceEvent::RandomWrite, texture->name, slot});
}

void CommandExecutor::SetRandomWriteTarget(int slot, ComputeBuffer* buffer, bool keepCounter)
{
    if (!buffer) return void(++skipped);
    // The counter starts again from 0 unless the caller wants to go on appending.
    if (!keepCounter) buffer->counter = 0;
    device().Signal({DeviceEvent::RandomWrite, buffer->name, slot});
}

}
