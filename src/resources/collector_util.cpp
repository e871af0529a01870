/*
 * Derives the record folders from the persistent data path, and an upload's token from its file
 * name and a secret.
 */
#include "resources/collector_util.h"

#include "core/putil.h"
#include "core/utils.h"

namespace DZ::AssetCollect
{

std::string CollectorUtil::GetSerializeFileFolder()
{
    return Draxen::Utility::PUtil::persistentDataPath() + "/Record";
}

std::string CollectorUtil::GetAssetResLevelFileFolder()
{
    return GetSerializeFileFolder() + "/ResLevelRecord";
}

std::string CollectorUtil::GenerateAuthToken(std::string_view accessSecret, std::string_view fileName)
{
    // The secret follows the name directly: "a.txt" and "k" are hashed as "a.txtk".
    return Utils::Utils::GetMD5(std::string(fileName).append(accessSecret));
}

}
