#pragma once

#include "app/base_manager.h"
#include "host/object/values.h"

namespace Draxen::JobStream
{

/// Tells how far the streaming around a position has got.
class StreamRequest : public Shared
{
public:
    bool isDone = false;
    float progress = 0;  // 0 to 1

    static void Describe(TypeBuilder<StreamRequest>& t);
};

/// Streams the open world in chunks.
class StreamManager : public DZ::Core::BaseManager
{
public:
    int lightmapMode = 0;  // how the scene's baked light is made up

    bool CheckStreamScene(std::string_view sceneName) const;  // such scenes have a bundle of base layers
    void StopLoad(Scene* scene) {}                            // TODO(world): stop streaming, if this is the scene that streams

    // TODO(world): pass it to the load system, whose assets apply their shadow settings anew
    void RefreshAssetShadowReceiver() {}

    // TODO(world): stream around this position instead of the player's, for so many seconds
    void OpenProxy(float duration, Vector3 pos) {}
    void UpdateProxyPosition(Vector3 pos) {}
    void CloseProxy() {}
    bool ProxyEnabled() const { return false; }

    Held<StreamRequest> StartLoad(std::string_view sceneName, Vector3 pos) { return Make<StreamRequest>(); }
    Held<StreamRequest> LoadInSameScene(Vector3 pos) { return Make<StreamRequest>(); }  // around another position

    static void Describe(TypeBuilder<StreamManager>& t);
};

}
