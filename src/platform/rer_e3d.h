#pragma once

#include "core/names.h"

#include <string>
#include <string_view>

namespace KrHubSdk
{

/// The platform kit, a Java library of the phone.
class RerE3d
{
public:
    static std::string getPropStr(std::string_view prop);
    static int sendAnalyticsRecord(std::string_view strJson);  // 0 when the kit takes it
    static void krExtendFunc(std::string_view jsonStr);
    static void SetExtendFuncCallback(std::string_view className);  // of the Java object that hears the kit's answers
    static bool IsEmulator();
};

JavaObject CurrentActivity();

}
