#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/object/no_case.h"
#include "host/object/object.h"

namespace Draxen::Manager
{

/// The templates, sprites or textures that a manager of the interface has loaded, by path.
template <class T>
class UIAssetCache
{
public:
    /// The cache is a part of `manager`: loads that finish after its destruction call nobody back.
    UIAssetCache(const Shared* manager, const char* conflictMessage) : manager(manager), conflictMessage(conflictMessage) {}

    Ref<T> Find(std::string_view path) const;
    /// What is cached, else loaded in the interface's session. Null when it is missing.
    Ref<T> Load(std::string_view path);
    /// Returns the id of the task, or 0 when the callback has run already.
    int64_t LoadAsync(std::string_view path, Callback<void(Ref<T>)> callback);
    /// Of two loads of one path the first one stays. Returns whether this asset was taken; null never is.
    bool Keep(std::string_view path, const Ref<T>& asset);

    bool Unload(std::string_view path, bool force, int sessionKey);  // false when the path isn't cached
    void UnloadAll();
    void Forget() { assets.clear(); }

private:
    const Shared* const manager;
    const char* const conflictMessage;
    NoCaseMap<Ref<T>> assets;
};

}
