/*
 * Drives the web page by sending the platform kit small JSON messages through krExtendFunc, with
 * the action named in methodId. InitGMBridge registers the callback name for the way back, and
 * Describe lists only the calls that open, answer and close the page.
 */
#include "platform/kit/gm_bridge.h"

#include "host/object/describe.h"
#include "host/object/json.h"
#include "platform/kit/rer_e3d.h"

namespace Draxen
{

using KrHubSdk::RerE3d;

void GMBridge::InitGMBridge()
{
    RerE3d::SetExtendFuncCallback("com.draxen.qz31.ExtentFuncCallback");
}

void GMBridge::SetRoleId(std::string_view id)
{
    RerE3d::krExtendFunc(Json::Object({{"methodId", "krSetRoleId"}, {"roleId", id}}).Write());
}

void GMBridge::OpenWebView(std::string_view refer)
{
    // Sent before krOpenGMPage, so the translucent theme is already set when the page opens.
    RerE3d::krExtendFunc(R"({"methodId":"krSetGMProp","theme_translucent":"1"})");
    RerE3d::krExtendFunc(Json::Object({{"methodId", "krOpenGMPage"}, {"refer", refer}}).Write());
}

void GMBridge::SetToken(std::string_view token)
{
    RerE3d::krExtendFunc(Json::Object({{"methodId", "krSetGenTokenResponse"}, {"response", token}}).Write());
}

void GMBridge::CloseWebView()
{
    RerE3d::krExtendFunc(R"({"methodId":"krDestroy"})");
}

void GMBridge::Describe(TypeBuilder<GMBridge>& t)
{
    t.Name("GMBridge");
    t.Method("OpenWebView", &OpenWebView);
    t.Method("SetToken", &SetToken);
    t.Method("CloseWebView", &CloseWebView);
}

static const Registered<GMBridge> registered;

}
