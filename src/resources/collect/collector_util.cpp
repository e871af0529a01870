/*
 * Offers static entry points that hand uses, logins and the switch on to the uploader singletons,
 * and derives the folders and the token for uploads. Only `CollectResLevel` goes to the level
 * uploader; the switch and `Login` reach `AssetUploader` alone. It keeps no state of its own.
 */
#include "resources/collect/collector_util.h"

#include "app/app_facade.h"
#include "core/putil.h"
#include "core/text.h"
#include "core/utils.h"
#include "resources/collect/asset_uploader.h"
#include "resources/resources_manager.h"

namespace DZ::AssetCollect
{

void CollectorUtil::Collect(std::string_view path)
{
    AssetUploader::Instance().Collect(path);
}

void CollectorUtil::CollectUse(std::string_view owner, std::string_view path)
{
    const auto resources = AppFacade::resManager;
    const bool isForGamePlay = resources && resources->IsGamePlayResCollectEnable;
    const bool isForUpload = AssetUploader::Instance().Enable;
    // Leaves before the string is built, so a use costs next to nothing while both collections are
    // off.
    if (!isForGamePlay && !isForUpload) return;
    // Owner "Shop" and path "ui/a.png" make "Shop;ui/a.png", so one asset with two owners is
    // counted as two entries.
    const std::string use = Format("{0};{1}", owner, path);
    if (isForGamePlay) resources->CollectGamePlayRes(use);
    if (isForUpload) Collect(use);
}

void CollectorUtil::CollectResLevel(std::string_view path)
{
    AssetResLevelUploader::Instance().Collect(path);
}

void CollectorUtil::SetUploaderEnable(bool enable)
{
    AssetUploader::Instance().SetEnable(enable);
}

void CollectorUtil::Login(std::string_view udid, std::string_view account, std::string_view server, int level)
{
    AssetUploader::Instance().Login(udid, account, server, level);
}

std::string CollectorUtil::GetSerializeFileFolder()
{
    return Draxen::Utility::PUtil::persistentDataPath() + "/Record";
}

std::string CollectorUtil::GetAssetResLevelFileFolder()
{
    // A folder within the record folder, so level files lie apart from the files of counts.
    return GetSerializeFileFolder() + "/ResLevelRecord";
}

std::string CollectorUtil::GenerateAuthToken(std::string_view accessSecret, std::string_view fileName)
{
    // The name comes before the secret. Whoever checks the token has to join them in the same
    // order.
    return Utils::Utils::GetMD5(std::string(fileName).append(accessSecret));
}

}
