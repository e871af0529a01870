/*
 * Hands out waiting objects and resets them on their return. Under a key they queue up, and a new
 * one is made only when none waits; the first one made also stays recorded, so it can be shared
 * while in use. Under a class they are stacked.
 */
#include "core/containers/keyed_object_pools.h"

#include "core/containers/object_pools.h"

#include <algorithm>

namespace Draxen::Game
{

namespace
{

/// What a map has under the key, which it copies the first time only.
template <class T>
T& Under(std::string_view key, std::map<std::string, T, std::less<>>& map)
{
    const auto known = map.find(key);
    return known != map.end() ? known->second : map.try_emplace(std::string(key)).first->second;
}

}

Held<Shared> GenericRecyleObjectPool::Take(std::string_view key, Maker make)
{
    auto& waiting = Under(key, avaliableObjs);
    if (waiting.empty()) {
        const Held<Shared> made = make();
        Held<Shared>& first = Under(key, existObjs);
        // `First` may have made one already, and that stays the key's shared object.
        if (!first) first = made;
        return made;
    }
    const Held<Shared> oldest = waiting.front();
    waiting.pop_front();
    return oldest;
}

Held<Shared> GenericRecyleObjectPool::First(std::string_view key, Maker make)
{
    Held<Shared>& first = Under(key, existObjs);
    if (!first) first = make();
    return first;
}

void GenericRecyleObjectPool::Return(std::string_view key, const Held<Shared>& obj)
{
    if (!obj) {
        DZ::Utils::GameLog::DevError("ObjectPool.Return Try to return null object of {0}", key);
        return;
    }
    auto& waiting = Under(key, avaliableObjs);
    // Queued twice, an object would go to two takers at once.
    if (std::find(waiting.begin(), waiting.end(), obj) != waiting.end()) return;
    obj.As<IRecycle>()->Recycle();
    waiting.push_back(obj);
}

void TypeRecycleObjectPools::Recyle(const Held<Shared>& item)
{
    if (!item) return;
    item.As<IRecycle>()->Recycle();
    // Through a reference, `typeid` names the object's own class, not the handle's type.
    const Shared& object = *item;
    pools[typeid(object)].push_back(item);
}

}
