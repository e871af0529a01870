/*
 * Stores baked controllers in three tiers and looks a path up in the permanent one first, then the
 * preloaded and the counted one. Only the counted tier is limited in size and tracks references,
 * which `Get` and `Add` raise and `Release` lowers.
 */
#include "character/animation/manager/controller_data_cache.h"

#include "core/text.h"

namespace Draxen::Manager
{

bool ControllerDataCache::Has(std::string_view path) const
{
    return permanentCtrlCache.contains(path) || preloadCtrlCache.contains(path) || ctrlCache.Contains(std::string(path));
}

ControllerDataCache::ControllerData ControllerDataCache::Get(std::string_view path)
{
    for (const NameMap<ControllerData>* tier : {&permanentCtrlCache, &preloadCtrlCache}) {
        if (const auto found = tier->find(path); found != tier->end()) return found->second;
    }
    auto* entry = ctrlCache.Find(std::string(path));
    if (!entry) throw std::out_of_range(Format("the controller {0} isn't cached", path));
    entry->IncRef();
    return entry->refObj();
}

void ControllerDataCache::Add(std::string_view ctrlPath, const ControllerData& constant, bool permanently)
{
    const std::string path(ctrlPath);
    if (permanently) {
        permanentCtrlCache[path] = constant;
    } else if (auto* entry = ctrlCache.Find(path)) {
        // The record already stored stays; the one passed in is ignored.
        entry->IncRef();
    } else {
        // With a capacity of 50, a full cache drops up to 25 unreferenced records. If all 50 are
        // referenced, the new one isn't stored.
        if (ctrlCache.Count() >= cacheSize) DecreaseCache();
        if (ctrlCache.Count() < cacheSize) ctrlCache.Add(path, DZ::Utils::ReferenceCount(constant));
    }
}

void ControllerDataCache::Release(const DZ::Animations::ControllerConstant* constant)
{
    // Matched by address, so a controller whose record has left the cache can't lower the count of
    // a newer record under the same path.
    for (auto& [path, entry] : ctrlCache) {
        if (entry.refObj().get() == constant) return entry.DecRef();
    }
}

/// Drops the oldest unreferenced records, up to half of the capacity.
void ControllerDataCache::DecreaseCache()
{
    int dropped = 0;
    for (const auto& [path, entry] : ctrlCache) {
        if (entry.HasRef()) continue;
        ctrlCache.Remove(path);
        if (++dropped >= cacheSize / 2) return;
    }
}

void ControllerDataCache::ChangeCacheSize(int newSize)
{
    cacheSize = newSize;
    for (const auto& [path, entry] : ctrlCache) {
        if (ctrlCache.Count() <= newSize) return;
        ctrlCache.Remove(path);
    }
}

}
