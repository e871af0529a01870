/*
 * Hands out objects by key and takes them back for reuse, or files them by type. Objects are
 * recycled on return, so those waiting are ready to go out.
 */
#include "core/keyed_object_pools.h"

#include "core/object_pools.h"

#include <algorithm>

namespace Draxen::Game
{

Held<Shared> GenericRecyleObjectPool::Take(std::string_view key, Maker make)
{
    auto& waiting = avaliableObjs[std::string(key)];
    if (waiting.empty()) {
        const Held<Shared> made = make();
        // Keeps an entry that is already there, so `First` goes on giving the same object.
        existObjs.try_emplace(std::string(key), made);
        return made;
    }
    const Held<Shared> oldest = waiting.front();
    waiting.pop_front();
    return oldest;
}

// Shares one object per key and doesn't remove it from those waiting.
Held<Shared> GenericRecyleObjectPool::First(std::string_view key, Maker make)
{
    Held<Shared>& first = existObjs[std::string(key)];
    if (!first) first = make();
    return first;
}

void GenericRecyleObjectPool::Return(std::string_view key, const Held<Shared>& obj)
{
    if (!obj) {
        DZ::Utils::GameLog::DevError("ObjectPool.Return Try to return null object of {0}", key);
        return;
    }
    auto& waiting = avaliableObjs[std::string(key)];
    // A second return would otherwise hand the same object to two takers.
    if (std::find(waiting.begin(), waiting.end(), obj) != waiting.end()) return;
    obj.As<IRecycle>()->Recycle();
    waiting.push_back(obj);
}

void TypeRecycleObjectPools::Recyle(const Held<Shared>& item)
{
    if (!item) return;
    item.As<IRecycle>()->Recycle();
    // `typeid` of the object itself gives its runtime type, not that of the handle.
    const Shared& object = *item;
    pools[typeid(object)].push_back(item);
}

}
