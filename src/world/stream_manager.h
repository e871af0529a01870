#pragma once

#include "app/base_manager.h"

namespace Draxen::JobStream
{

/// Streams the open world in chunks.
class StreamManager : public DZ::Core::BaseManager
{
public:
    int lightmapMode = 0;  // how the scene's baked light is made up

    bool CheckStreamScene(std::string_view sceneName) const;  // such scenes have a bundle of base layers
    void StopLoad(Scene* scene) {}                            // when it is the one that streams

    static void Describe(TypeBuilder<StreamManager>& t);
};

}
