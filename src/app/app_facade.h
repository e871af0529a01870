#pragma once

#include "app/base_manager.h"
#include "app/managers.h"
#include "core/singleton.h"
#include "host/object/value.h"

#include <deque>
#include <span>
#include <unordered_map>

namespace Draxen::Entites
{
class EntityMainPlayer;
}

namespace Draxen::Manager
{
class WindowSizeManager;
}

namespace Draxen
{

/// Creates, orders, ticks and tears down every manager, and is the way to each of them.
class AppFacade : public Utility::Singleton<AppFacade>
{
public:
    using IManager = DZ::Core::IManager;
    using ManagerInfo = DZ::Core::ManagerInfo;

    // Reading one that isn't there yet gives none; using it throws `MissingObject`.
#define MANAGER(space, type, member, ...) inline static Ref<space::type> member;
#include "app/managers.def"
    inline static Ref<Manager::WindowSizeManager> winSizeManager;

    static AppFacade& instance() { return Instance(); }
    static Ref<Entites::EntityMainPlayer> me();  // none while there is no main player

    bool CreateManagerHolder();  // true when it made a new one
    void SetupManager();         // once
    void InitAllManager();
    void DestroyAllManager();
    void UpdateAllManager();
    void LateUpdateAllManager();
    void RegisterWinSizeManager(Manager::WindowSizeManager* winSizeMgr);

    /// Without an instance it makes one: a component on the holder, or a plain manager, which it keeps alive.
    template <class T>
    Ref<T> AddManager(float tickInterval, const Ref<T>& instance = {})
    {
        return Ref<T>::FromUntyped(Register(typeOf<T>, tickInterval, instance.Untyped()));
    }
    void SetupDAG();  // orders all that are registered

    IManager* GetManager(const Type& managerClass) const;
    const std::deque<ManagerInfo>& managers() const { return mgrInfos; }          // in the order of registration
    const std::vector<ManagerInfo*>& dependencyOrder() const { return dagList; }  // each before those it depends on
    bool IsInited() const { return isInited; }

    /// Calls a function of the scripts by its path, such as "dz.cmd.changeScene". A missing one and an error are logged.
    template <class... A>
    void CallLuaFunc(std::string_view func, const A&... args)
    {
        const Value values[sizeof...(A) + 1] = {Value::Of(args)...};
        CallScripts(func, {values, sizeof...(A)});
    }
    /// The same with its first result, or the default where there is none.
    template <class R, class... A>
    R InvokeLua(std::string_view func, const A&... args)
    {
        const Value values[sizeof...(A) + 1] = {Value::Of(args)...};
        return CallScripts(func, {values, sizeof...(A)}).template OrDefault<R>();
    }
    void ChangeScene(int sceneId);

    static void Describe(TypeBuilder<AppFacade>& t);

private:
    Referable* Register(const Type& managerClass, float tickInterval, Referable* instance);
    static Value CallScripts(std::string_view func, std::span<const Value> args);

    Ref<GameObject> mgrHolder;
    std::deque<ManagerInfo> mgrInfos;
    std::unordered_map<const Type*, ManagerInfo*> mgrDict;
    std::vector<ManagerInfo*> dagList;
    bool isInited = false;
};

}
