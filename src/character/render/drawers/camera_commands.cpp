/*
 * Keeps one lazily created command buffer in step with the cameras that run it, and adds helpers
 * for recording draws: a pass lookup cached per shader, a slot-to-submesh lookup and a shared
 * quad. Attaching gives the camera the buffer itself, so the buffer is taken off its cameras
 * before it is dropped.
 */
#include "character/render/drawers/camera_commands.h"

#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"

#include <algorithm>

namespace Draxen::Game
{

CameraCommands::CameraCommands(const char* name, CameraEvent event) : name(name), event(event) {}

CameraCommands::~CameraCommands()
{
    // After a move the old object has no cameras left, so its destructor detaches nothing.
    Detach();
}

CommandBuffer& CameraCommands::buffer()
{
    if (!buffer_) buffer_ = Make<CommandBuffer>(name);
    return *buffer_;
}

void CameraCommands::Clear()
{
    if (buffer_) buffer_->Clear();
}

void CameraCommands::Release()
{
    Detach();
    buffer_ = nullptr;
}

bool CameraCommands::isAttached() const
{
    return std::ranges::any_of(cameras, [](const Ref<Camera>& camera) { return static_cast<bool>(camera); });
}

bool CameraCommands::IsAttachedTo(Camera* camera) const
{
    return camera && std::ranges::find(cameras, Ref<Camera>(camera)) != cameras.end();
}

void CameraCommands::AttachTo(Camera* camera)
{
    if (!camera || IsAttachedTo(camera)) return;
    // Entries of cameras that no longer exist equal null, and go before a new one is added.
    std::erase(cameras, nullptr);
    camera->AddCommandBuffer(event, &buffer());
    cameras.push_back(camera);
}

void CameraCommands::Detach()
{
    for (const Ref<Camera>& camera : cameras) {
        if (camera) camera->RemoveCommandBuffer(event, buffer_.Get());
    }
    cameras.clear();
}

int PassCache::Find(const Material& material)
{
    // A new shader enters with -1, so a failed search is remembered too.
    const auto [entry, isNew] = passes.try_emplace(material.shader(), -1);
    int& pass = entry->second;
    if (!isNew) return pass;
    pass = material.FindPass(name);
    if (pass < 0 && !fallback.empty()) pass = material.FindPass(fallback);
    return pass;
}

int SubmeshOfSlot(const Renderer& renderer, size_t slot)
{
    // A negative subset means an unbound slot: slot 2 then gives submesh 2.
    const int bound = renderer.MaterialSubset(static_cast<int>(slot));
    return bound >= 0 ? bound : static_cast<int>(slot);
}

Mesh* FullScreenQuad()
{
    static constexpr Vector3 corners[] = {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
    // V runs downwards: the corners at y = 1 take v = 0.
    static constexpr Vector2 uvs[] = {{0, 1}, {0, 0}, {1, 0}, {1, 1}};
    static constexpr int indices[] = {0, 1, 2, 3};
    static Ref<Mesh> quad;
    if (quad) return quad.Get();
    quad = New<Mesh>();
    quad->name = "FullScreenQuad";
    quad->SetVertices(corners);
    quad->SetUvs(0, uvs);
    quad->SetIndices(indices, MeshTopology::Quads);
    return quad.Get();
}

}
