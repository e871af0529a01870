#pragma once

#include "app/build_settings.h"

#include <string_view>

namespace Draxen
{

/// What the platform kit must know of a region before it starts.
struct HubSdkConfig {
    std::string_view gameId, payLogPath;
    Const::BuildSetting logUrl, billUrl, testBillUrl, analyticsUrl;
    void (*setOwnProperties)(std::string_view module);

    void SetSDKConfigBeforeSDKInit(std::string_view module) const;  // the scene object that receives the kit's messages
    void SetPublishBillUrl() const { SetBillUrl(billUrl); }
    void SetTestBillUrl() const { SetBillUrl(testBillUrl); }
    void SetVkstUrl() const;

private:
    void SetBillUrl(std::string_view endpoint) const;
};

extern const HubSdkConfig HubSdkConfigHMT;  // the region of this client
extern const HubSdkConfig HubSdkConfigQZ31;

}
