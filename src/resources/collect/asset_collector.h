#pragma once

#include "core/singleton.h"
#include "resources/collect/colletor_base.h"

#include <unordered_set>

namespace DZ::AssetCollect
{

/// Records single uses of assets in sessions: each use once a session.
class AssetCollector : public Draxen::Utility::TSingleton<AssetCollector>, public ColletorBase
{
public:
    enum SessionType : int { NormalAssetCollect, MissingAssetCollect };

    std::string Session;  // its id; empty before the first one

    void Start(std::string_view project, std::string_view branch, std::string_view platform,
               std::unique_ptr<Serialize::ISerializer> newSerializer, int threadCount);
    void CreateSession();
    void Collect(std::string_view name, std::string_view path, std::string_view type, std::string_view tag);  // in this scene
    void Collect(std::string_view name, std::string_view path, std::string_view type, std::string_view scene,
                 std::string_view tag);
    void Stop();

private:
    int counter = 0;
    std::unordered_set<std::string> collected;  // what tells the uses of this session apart
};

}
