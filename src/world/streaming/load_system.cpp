#include "world/streaming/load_system.h"

#include "app/app_facade.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/stream_manager.h"

#include <algorithm>

namespace Draxen::JobStream
{

namespace
{

int IdOf(int objId)
{
    return objId;
}

int IdOf(const FSMSystem::WaitingLoad& load)
{
    return load.objId;
}

/// Takes the last entries off the list and runs `action` on their assets. A new instance may call a script that leaves the
/// scene: the rest of them have then ended.
template <class Entry>
void IterListByLimit(const StreamManager& stream, std::vector<Entry>& list, int limit, void (AssetObject::*action)())
{
    const size_t count = std::min(list.size(), static_cast<size_t>(limit));
    if (count == 0) return;
    std::array<Ref<AssetObject>, LoadSystem::UNLOAD_TASK_PER_TICK> batch;
    for (size_t i = 0; i < count; ++i) batch.at(i) = &stream.GetAssetObjectById(IdOf(list[list.size() - count + i]));
    list.resize(list.size() - count);

    for (const Ref<AssetObject>& object : std::span(batch).first(count)) {
        if (object) (*object.*action)();
    }
}

int LoadCountPerTick(const FSMSystem& fsm)
{
    const int64_t room = int64_t{LoadSystem::ASYNC_TASK_LIMIT} - fsm.asyncCount();
    return static_cast<int>(std::clamp<int64_t>(room, 0, LoadSystem::LOAD_TASK_PER_TICK));
}

/// A fade that ends in the late update may complete a teleport too.
class LateNoticeSystem : public FrameSystem
{
public:
    LateNoticeSystem() : FrameSystem(FramePoint::LateUpdate, 0) {}

    void OnUpdate() override
    {
        if (AppFacade::jobStreamManager) AppFacade::jobStreamManager->NotifyScripts();
    }
};

const FrameSystems::Registered<LoadSystem> loads;
const FrameSystems::Registered<LateNoticeSystem> lateNotices;

}

void LoadSystem::OnUpdate()
{
    const Ref<StreamManager> stream = AppFacade::jobStreamManager;
    if (!stream || !stream->running) return;
    FSMSystem& fsm = *stream->fsmSys;

    if (!fsm.loadingListBase.empty())
        IterListByLimit(*stream, fsm.loadingListBase, LoadCountPerTick(fsm), &AssetObject::Load);
    else
        IterListByLimit(*stream, fsm.loadingListNormal, LoadCountPerTick(fsm), &AssetObject::Load);
    IterListByLimit(*stream, fsm.unloadingList, UNLOAD_TASK_PER_TICK, &AssetObject::Unload);
    IterListByLimit(*stream, fsm.refreshLodList, LOD_TASK_PER_TICK, &AssetObject::RefreshLod);

    const bool awaitsEvaluation = stream->tickInterMgr.CheckAllLayer();  // a script has just teleported or changed the scene
    const bool isLoading = !fsm.loadingListBase.empty() || !fsm.loadingListNormal.empty() || fsm.asyncCount() > 0;
    if (!isLoading && !awaitsEvaluation) stream->InvokeBaseLayerLoadDone();
    stream->NotifyScripts();
}

}
