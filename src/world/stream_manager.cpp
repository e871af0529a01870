/*
 * Answers from the resource bundles whether a scene can be streamed, and registers the manager and
 * its request type under their names during static initialisation.
 */
#include "world/stream_manager.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "resources/resources_manager.h"

namespace Draxen::JobStream
{

bool StreamManager::CheckStreamScene(std::string_view sceneName) const
{
    // A scene named town asks for Level/town/town_0.asset, since {0} fills both places.
    return Manager::ResourcesManager::IsBundleExists(Format("Level/{0}/{0}_0.asset", sceneName));
}

void StreamManager::Describe(TypeBuilder<StreamManager>& t)
{
    t.Name("Draxen.JobStream.StreamManager").Base<DZ::Core::BaseManager>();
}

void StreamRequest::Describe(TypeBuilder<StreamRequest>& t)
{
    t.Name("Draxen.JobStream.StreamRequest").Base<Shared>();
    t.Field("isDone", &StreamRequest::isDone);
    t.Field("progress", &StreamRequest::progress);
}

static const Registered<StreamManager, StreamRequest> registered;

}
