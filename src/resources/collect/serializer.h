#pragma once

#include "resources/collect/collect_info.h"

namespace DZ::AssetCollect::Serialize
{

/// Puts records where they can be read later. It passes over kinds that it doesn't know.
class ISerializer
{
public:
    virtual ~ISerializer() = default;
    virtual void Open() {}
    virtual void Serialize(const CollectInfo& info) = 0;  // from several threads
    virtual void Close() {}
};

}
