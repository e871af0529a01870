#pragma once

#include "core/singleton.h"
#include "resources/collect/colletor_base.h"

namespace DZ::AssetCollect
{

namespace Serialize
{
class PathSerializer;
}

/// Gathers the paths of used assets for an upload. Callers ask for `Enable` before they build a path.
class PathUploader : public ColletorBase
{
public:
    bool Enable = false;

    void Start(std::string_view project, std::string_view branch, std::string_view platform,
               std::unique_ptr<Serialize::ISerializer> newSerializer, int threadCount);
    /// Only one that was started can be switched on. Switched off, it drops what it has gathered since the last flush.
    void SetEnable(bool enable);
    void Login(std::string_view udid, std::string_view account, std::string_view server, int level);
    void Flush(std::string_view server, int level);
    void Clear();

private:
    Serialize::PathSerializer* pathSerializer() const;  // none for another kind
};

/// How often each asset is used.
class AssetUploader : public Draxen::Utility::TSingleton<AssetUploader>, public PathUploader
{
public:
    void Collect(std::string_view path);
};

/// At which level players first use each asset.
class AssetResLevelUploader : public Draxen::Utility::TSingleton<AssetResLevelUploader>, public PathUploader
{
public:
    void Collect(std::string_view path);
};

}
