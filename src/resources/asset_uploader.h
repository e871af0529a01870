#pragma once

#include "core/singleton.h"

#include <string>

namespace DZ::AssetCollect
{

/// Records which assets the game uses, for an upload. It holds what identifies the records; nothing is recorded yet.
template <class T>
class ColletorBase : public Draxen::Utility::TSingleton<T>
{
public:
    std::string Project, Branch, Platform;
    bool Enable = false;

    void Start(std::string_view project, std::string_view branch, std::string_view platform)
    {
        Project = project, Branch = branch, Platform = platform;
        Enable = true;
    }
    void Stop() { Enable = false; }

    void SetEnable(bool enable) { Enable = enable; }
    void Login(std::string_view udid, std::string_view account, std::string_view server, int level) {}
    void Flush(std::string_view server, int level) {}
    void Clear() {}
};

/// How often each asset is used.
class AssetUploader : public ColletorBase<AssetUploader>
{};

/// At which level a player first meets each asset.
class AssetResLevelUploader : public ColletorBase<AssetResLevelUploader>
{};

}
