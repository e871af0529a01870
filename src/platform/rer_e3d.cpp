/*
 * Forwards calls to Java classes through the host's Java bridge and hands their answers back
 * unchanged. It keeps no state of its own.
 */
#include "platform/rer_e3d.h"

#include "host/kits/java.h"

namespace KrHubSdk
{

// Looked up again for each call, so no Java reference is held here between calls.
static JavaObject Sdk()
{
    return JavaClass("com.kerrow.krhubsdk.base.RerE3d").CallStatic<JavaObject>("getInst");
}

std::string RerE3d::getPropStr(std::string_view prop)
{
    return Sdk().Call<std::string>("getPropStr", prop);
}

int RerE3d::sendAnalyticsRecord(std::string_view json)
{
    return Sdk().Call<int>("sendAnalyticsRecord", json);
}

void RerE3d::krExtendFunc(std::string_view json)
{
    Sdk().Call("krExtendFunc", json);
}

void RerE3d::SetExtendFuncCallback(std::string_view className)
{
    Sdk().Call("setExtendFuncListener", JavaObject(className), 0);
}

bool RerE3d::IsEmulator()
{
    return JavaClass("com.kerrow.krhubsdk.base.HubSdkUtils").CallStatic<bool>("isEmulator", CurrentActivity());
}

// Read from the player class each time rather than kept.
JavaObject CurrentActivity()
{
    return JavaClass("com.draxen.qz31.Player").GetStatic<JavaObject>("currentActivity");
}

}
