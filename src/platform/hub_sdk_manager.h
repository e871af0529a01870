#pragma once

#include "app/base_manager.h"
#include "host/object/json.h"

namespace Draxen
{

/// Speaks to the platform kit: accounts, payment, records of what players do.
class HubSdkManager : public DZ::Core::BaseMonoManager
{
public:
    static std::string GetUdid();  // the device's id
    bool IsEmulator();

    // Each sends one record.
    void GenLog(std::string_view logType);
    void GenLog(std::string_view logType, int status, bool timestamp);
    void GenLog(std::string_view logType, std::string_view gbId, int status, bool timestamp);
    void GenInstallResPack(std::string_view resType, int status);
    void GenInstall();
    void GenActivation();
    void GenDeviceCompatiblity(bool astc, bool linear);

    void SetInstallTime();
    void SetActivationTime();
    static int CurrentTimestamp();  // seconds since 1970

    static void Describe(TypeBuilder<HubSdkManager>& t);

private:
    static void CollectEnvironment(Json& record);
    static void LogVKST(std::string_view action, Json record);
};

}
