#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

// What the renderers of the environment look up in other rooms. Each returns null while there is none.

namespace Draxen::Quality
{
struct SetSceneMat;
}

namespace Draxen::RenderPipeline
{
class SceneRenderTarget;
}

namespace Draxen
{

Ref<Camera> WeatherCamera();                 // the one that the weather follows
Ref<Transform> MainPlayerBody();             // the child "PlayerBody" of the main player
const Quality::SetSceneMat* SceneQuality();  // as the scripts applied it; valid until their next apply
Vector2Int WindowSize();                     // in pixels; the screen's while the window has no size

/// One user's request for a copy of the scene's depth that shaders can read.
class DepthResolveRequest
{
public:
    explicit DepthResolveRequest(uint32_t key) : key(key) {}

    void Raise(const Ref<Camera>& camera);  // stays with the first camera that has a scene render target
    void Withdraw();
    ~DepthResolveRequest() { std::erase(raised, this); }

private:
    const uint32_t key;
    inline static std::vector<const DepthResolveRequest*> raised;  // several may share a key
    Ref<RenderPipeline::SceneRenderTarget> srt;
};

}
