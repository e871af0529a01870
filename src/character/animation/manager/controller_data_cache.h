#pragma once

#include "character/animation/names.h"
#include "core/containers/ordered_map.h"
#include "core/containers/reference_count.h"
#include "host/object/name_map.h"

namespace Draxen::Manager
{

/// Baked controllers by path: permanent ones, preloaded ones, and a limited number of counted ones. Controllers keep their
/// record alive themselves, so leaving the cache only means that it is read again.
class ControllerDataCache
{
public:
    using ControllerData = DZ::Animations::ControllerData;

    bool Has(std::string_view path) const;
    ControllerData Get(std::string_view path);  // a counted one gains a reference; throws for a path that isn't cached
    void Add(std::string_view path, const ControllerData& constant, bool permanently);
    void Release(const DZ::Animations::ControllerConstant* constant);
    void ChangeCacheSize(int newSize);

    NameMap<ControllerData> preloadCtrlCache;

private:
    void DecreaseCache();

    NameMap<ControllerData> permanentCtrlCache;
    OrderedMap<std::string, DZ::Utils::ReferenceCount<ControllerData>> ctrlCache;
    int cacheSize = 50;
};

}
