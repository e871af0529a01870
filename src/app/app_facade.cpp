/*
 * Registers the managers, orders them by their dependencies and runs their life cycle. The holder
 * object has to exist before SetupManager, which creates the managers and then sorts them into
 * dagList. InitAllManager walks that list backwards and DestroyAllManager forwards, while the
 * ticks follow the order of registration. Updates do nothing until isInited is set.
 */
#include "app/app_facade.h"

#include "app/const/scene_objects.h"
#include "app/coroutine_manager.h"
#include "app/dag.h"
#include "app/global_updater.h"
#include "app/lua_manager.h"
#include "app/mem_gc_manager.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/string_util.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "net/http_manager.h"
#include "net/pictures/qr_code_manager.h"
#include "ui/framework/window_size_manager.h"

#include <stdexcept>

namespace Draxen
{

using DZ::Core::IManager;
using DZ::Core::ManagerInfo;
using DZ::Utils::GameLog;

Ref<Entites::EntityMainPlayer> AppFacade::me()
{
    return entityManager ? Entites::Live(entityManager->me()) : nullptr;
}

bool AppFacade::CreateManagerHolder()
{
    if (mgrHolder) return false;
    mgrHolder = GameObject::Find(GameConst::MANAGER_HOLDER_NAME);
    // An object of this name that is already in the scene is adopted, and the caller learns that
    // nothing was made.
    if (mgrHolder) return false;
    mgrHolder = GameObject::Create(GameConst::MANAGER_HOLDER_NAME);
    Scenes::KeepAcrossLoads(mgrHolder.Get());
    return true;
}

Referable* AppFacade::Register(const Type& managerClass, float tickInterval, Referable* instance)
{
    Held<Shared> made;
    // A component needs mgrHolder to live on; other classes are made directly, with made holding
    // the new manager until the return.
    if (!instance && managerClass.Built().Is(typeOf<Component>))
        instance = mgrHolder->AddComponent(managerClass).Get();
    else if (!instance)
        instance = (made = managerClass.Make()).Get();

    // The manager, mgrDict and dagList keep pointers to this entry. They stay valid because a
    // deque doesn't move its elements when it grows at the end.
    ManagerInfo& info = mgrInfos.emplace_back(dynamic_cast<IManager*>(instance), tickInterval);
    info.manager()->SetInfo(&info);
    if (!mgrDict.emplace(&managerClass, &info).second) {
        throw std::invalid_argument(std::string(info.managerName()) + " is already registered");
    }
    return instance;
}

static constexpr float Never = ManagerInfo::NO_TICK_INTERVAL;

void AppFacade::SetupManager()
{
// Each entry of the list becomes one AddManager call, so the order of the entries is also the
// order of ticking.
#define MANAGER(space, type, member, access, ...) member = AddManager<space::type>(__VA_ARGS__);
#include "app/managers.def"
    mgrHolder->AddComponent<GlobalUpdater>();
    SetupDAG();
}

void AppFacade::RegisterWinSizeManager(Manager::WindowSizeManager* winSizeMgr)
{
    winSizeManager = winSizeMgr;
}

IManager* AppFacade::GetManager(const Type& managerClass) const
{
    // The lookup is by the exact class; asking for a base class of a registered manager finds
    // nothing.
    const auto found = mgrDict.find(&managerClass);
    return found == mgrDict.end() ? nullptr : found->second->manager();
}

void AppFacade::SetupDAG()
{
    DAG<ManagerInfo*> dag;
    for (ManagerInfo& info : mgrInfos) {
        dag.AddNode(&info);  // also one whose dependencies are all missing
        for (const Type* needed : info.manager()->GetDeps()) {
            const auto dependency = mgrDict.find(needed);
            // A dependency that isn't registered is logged and left out, and the manager still
            // gets its place in the order.
            if (dependency != mgrDict.end())
                dag.AddEdge(&info, dependency->second);
            else
                GameLog::DevError("SetupDAG error, depMgr null {0}", needed->Built().ShortName());
        }
    }

    const std::vector<ManagerInfo*> cycle = dag.FindCyclePath();
    // Only a graph without a cycle can be sorted. Otherwise dagList keeps its former content and
    // the log shows the names along the cycle.
    if (cycle.empty()) {
        dagList = dag.TopologicalSort();
        return;
    }
    std::string path;
    for (const ManagerInfo* info : cycle) path.append(path.empty() ? "" : " -> ").append(info->managerName());
    GameLog::DevError("SetupDAG error, has cylce {0}", path);
}

template <void (IManager::*operation)()>
static void Call(const ManagerInfo& info, const char* failure)
{
    if (IManager* manager = info.manager()) Guarded(failure, [manager] { (manager->*operation)(); });
}

void AppFacade::InitAllManager()
{
    // Going backwards initializes a manager after those it depends on. The test comes before the
    // decrement, so three entries give 2, 1, 0 and the unsigned index never wraps inside the loop.
    for (size_t i = dagList.size(); i-- > 0;) Call<&IManager::Init>(*dagList[i], "InitAllManager Error ");
    isInited = true;
}

void AppFacade::DestroyAllManager()
{
    // Going forwards, a manager is destroyed while those it depends on are still there.
    for (ManagerInfo* info : dagList) Call<&IManager::Destroy>(*info, "DestroyAllManager Error ");
    isInited = false;
}

void AppFacade::UpdateAllManager()
{
    if (!isInited) return;
    const double now = Time::unscaledTime;
    // The first pass settles who is due, by one common time, before any manager runs. Lateness
    // isn't carried over: with an interval of 0.5 and frames of 0.2 seconds, a manager ticks at
    // 0.6 with a deltaTime of 0.6, and the next wait counts from there.
    for (ManagerInfo& info : mgrInfos) {
        const float diff = now - info.lastTick;
        info.active = diff >= info.interval;
        if (!info.active) continue;
        info.lastTick = now;
        info.deltaTime = diff;
    }
    for (ManagerInfo& info : mgrInfos) {
        if (info.active) Call<&IManager::CommonUpdate>(info, "UpdateAllManager Error ");
    }
}

void AppFacade::LateUpdateAllManager()
{
    if (!isInited) return;
    for (ManagerInfo& info : mgrInfos) {
        // The flag is the one that UpdateAllManager set, so a manager gets its late update only in
        // frames in which it was due.
        if (!info.active) continue;
        // The answer is kept for both calls, so that BeginSample and EndSample stay paired if
        // sampling is switched in between.
        const bool isSampled = SampleUtil::SampleOn();
        if (isSampled) SampleUtil::BeginSample(info.managerName());
        Call<&IManager::CommonLateUpdate>(info, "LateUpdateAllManager Error ");
        if (isSampled) SampleUtil::EndSample();
    }
}

void AppFacade::ChangeScene(int sceneId)
{
    CallLuaFunc("dz.cmd.changeScene", sceneId);
}

Value AppFacade::CallScripts(std::string_view func, std::span<const Value> args)
{
    return luaManager->Call(func, args);
}

void AppFacade::Describe(TypeBuilder<AppFacade>& t)
{
    t.Name("Draxen.AppFacade");
    t.Property<Access::Read>("instance", &AppFacade::instance, nullptr);
// The same list is expanded once more, now as fields for the scripts; entries with Access::None
// are left out.
#define MANAGER(space, type, member, access, ...) \
    if (Access::access != Access::None) t.Field<Access::access>(#member, &AppFacade::member);
#include "app/managers.def"
    t.Field<Access::Read>("winSizeManager", &AppFacade::winSizeManager);
}

static const Registered<AppFacade> registered;

}
