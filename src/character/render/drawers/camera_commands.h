#pragma once

#include "core/names.h"
#include "host/object/object.h"
#include "host/render/camera_event.h"

#include <unordered_map>
#include <vector>

namespace Draxen::Game
{

constexpr int LastOpaqueQueue = 2500;

/// A command buffer that runs at one event of the cameras it is attached to. It leaves those cameras when it ends.
class CameraCommands
{
public:
    CameraCommands(const char* name, CameraEvent event);
    CameraCommands(CameraCommands&&) = default;
    ~CameraCommands();

    bool hasBuffer() const { return static_cast<bool>(buffer_); }
    CommandBuffer& buffer();  // created at the first use
    void Clear();
    void Release();  // detaches and drops the buffer

    bool isAttached() const;  // to a camera that still exists
    bool IsAttachedTo(Camera* camera) const;
    void AttachTo(Camera* camera);  // at most once per camera; ignores null
    void Detach();

private:
    const char* name;
    CameraEvent event;
    Held<CommandBuffer> buffer_;
    std::vector<Ref<Camera>> cameras;
};

/// Finds the index of a named pass, once per shader.
class PassCache
{
public:
    explicit PassCache(std::string_view name, std::string_view fallback = {}) : name(name), fallback(fallback) {}

    int Find(const Material& material);  // -1 when its shader has neither pass

private:
    std::string_view name, fallback;
    std::unordered_map<Ref<Shader>, int> passes;
};

/// The submesh that a material slot is bound to, else the one of its own index.
int SubmeshOfSlot(const Renderer& renderer, size_t slot);

Mesh* FullScreenQuad();  // in clip space

}
