/*
 * Puts logins and asset paths into the base class's queue, and goes past that queue straight to
 * the serializer to flush or clear. Paths are only queued while `Enable` is set, but logins always
 * are. The serializer must be a `PathSerializer` for flushing and clearing to do anything.
 */
#include "resources/collect/asset_uploader.h"

#include "app/app_facade.h"
#include "app/common_interface.h"
#include "platform/hub_sdk_manager.h"
#include "resources/collect/path_serializers.h"

namespace DZ::AssetCollect
{

void PathUploader::Start(std::string_view project, std::string_view branch, std::string_view platform,
                         std::unique_ptr<Serialize::ISerializer> newSerializer, int threadCount)
{
    ColletorBase::Start(project, branch, platform, std::move(newSerializer), threadCount);
    Enable = true;
    Login(Draxen::HubSdkManager::GetUdid(), "prelogin", "prelogin", 0);
}

Serialize::PathSerializer* PathUploader::pathSerializer() const
{
    // Null both while nothing runs and for another kind of serializer, so callers test the result.
    return dynamic_cast<Serialize::PathSerializer*>(serializer.get());
}

void PathUploader::SetEnable(bool enable)
{
    if (!enable && pathSerializer()) pathSerializer()->Clear();
    Enable = enable && serializer;
}

void PathUploader::Login(std::string_view udid, std::string_view account, std::string_view server, int level)
{
    Add(UserCollectInfo{std::string(udid), Branch, Platform, std::string(account), std::string(server), level});
}

void PathUploader::Flush(std::string_view server, int level)
{
    // This writes what the threads have already passed on. Records still in the queue end up in a
    // later flush.
    if (Enable && pathSerializer()) pathSerializer()->Flush(server, level);
}

void PathUploader::Clear()
{
    if (Enable && pathSerializer()) pathSerializer()->Clear();
}

void AssetUploader::Collect(std::string_view path)
{
    if (Enable) Add(AssetPathCollectInfo{NoCase::Lower(path)});
}

void AssetResLevelUploader::Collect(std::string_view path)
{
    // The level is read here, at the moment of use, because the queue may be worked off after it
    // has changed.
    if (Enable) Add(AssetPathLevelCollectInfo{NoCase::Lower(path), AppFacade::me() ? Draxen::CommonInterface::Lv : 0});
}

}
