/*
 * Fills in the kit's properties for one region before the kit starts. Each region is a constant
 * record of addresses and paths plus a function for its own settings. SetSDKConfigBeforeSDKInit
 * writes the shared properties first, then the billing and analytics addresses, and calls that
 * function last.
 */
#include "platform/kit/hub_sdk_config.h"

#include "app/const/services.h"
#include "core/text.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/rer_e3d.h"
#include "update/config/version_manager.h"

namespace Draxen
{

using KrHubSdk::ConstProp;
using KrHubSdk::RerE3d;

constinit const HubSdkConfig HubSdkConfigHMT{.gameId = "qz3hmt",
                                             .payLogPath = "/client/sdk/ff_log",
                                             .logUrl = BuildSetting("HMT_LOG_URL"),
                                             .billUrl = BuildSetting("HMT_BILL_URL"),
                                             .testBillUrl = BuildSetting("HMT_TEST_BILL_URL"),
                                             .analyticsUrl = BuildSetting("HMT_ANALYTICS_URL"),
                                             .setOwnProperties = [](std::string_view module) {
                                                 // The guest setting depends on the review mode at
                                                 // the moment of the call, so the version manager
                                                 // must know the mode by then.
                                                 if (Update::VersionManager::Instance().IsReviewMode())
                                                     RerE3d::setPropInt(ConstProp::ICAN_GUEST_LOGIN_NOT_BIND, 1);
                                                 RerE3d::setPropInt(ConstProp::ICAN_ACCOUNT_BIND_AUTO_LOGOUT, 1);
                                                 RerE3d::setCallbackModule(module);
                                             }};

constinit const HubSdkConfig HubSdkConfigQZ31{.gameId = "qz31",
                                              .payLogPath = "/client/sdk/pay_log",
                                              .logUrl = BuildSetting("QZ31_LOG_URL"),
                                              .billUrl = BuildSetting("QZ31_BILL_URL"),
                                              .testBillUrl = BuildSetting("QZ31_TEST_BILL_URL"),
                                              .analyticsUrl = BuildSetting("QZ31_ANALYTICS_URL"),
                                              .setOwnProperties = [](std::string_view module) {
                                                  RerE3d::setPropInt(ConstProp::DISABLE_AUTO_TIMEOUT_ALERT, 1);
                                                  // Set as the text "1", while the neighbouring
                                                  // switches are ints; the setter has to match the
                                                  // type.
                                                  RerE3d::setPropStr(ConstProp::COMPACT_FORCE_OPEN, "1");
                                                  RerE3d::setPropInt(ConstProp::HUBSDK_JF_GET_SDKUID, 1);
                                                  RerE3d::setCallbackModule(module);
                                                  RerE3d::setPropInt(ConstProp::CHANNEL_AUTH_MODE, 1);
                                              }};

void HubSdkConfig::SetSDKConfigBeforeSDKInit(std::string_view module) const
{
    const std::string logEndpoint(logUrl);
    RerE3d::setPropStr(ConstProp::JF_LOG_KEY, GameConst::JF_LOG_KEY);
    RerE3d::setPropStr(ConstProp::JF_GAMEID, gameId);
    RerE3d::setPropStr(ConstProp::JF_OPEN_LOG_URL, logEndpoint + "/client/sdk/open_log");
    // The pay log's path comes from the region, ff_log or pay_log, while the open log's path is
    // the same for both.
    RerE3d::setPropStr(ConstProp::JF_PAY_LOG_URL, logEndpoint + std::string(payLogPath));
    RerE3d::setPropInt(ConstProp::HUBSDK_JF_GATE, 1);
    // Starts with the live billing address. A later SetTestBillUrl overwrites the same three keys.
    SetPublishBillUrl();
    SetVkstUrl();
    // Runs last, so a region can override a shared property. There is no null check: every record
    // must supply the function.
    setOwnProperties(module);
}

void HubSdkConfig::SetBillUrl(std::string_view endpoint) const
{
    // With endpoint "host" and gameId "qz31" this gives "host/qz31/sdk", and the order address
    // becomes "host/qz31/sdk/create_order". The endpoint must not end in a slash, or it would be
    // doubled.
    const std::string gate = Format("{0}/{1}/sdk", endpoint, gameId);
    RerE3d::setPropStr(ConstProp::HUBSDK_JF_GATE_URL, gate);
    RerE3d::setPropStr(ConstProp::HUBSDK_CREATEORDER_URL, gate + "/create_order");
    RerE3d::setPropStr(ConstProp::HUBSDK_QUERYORDER_URL, gate + "/query_order");
}

void HubSdkConfig::SetVkstUrl() const
{
    RerE3d::setPropStr(ConstProp::HUBSDK_VKST_URL, std::string(analyticsUrl) + "/");
}

}
