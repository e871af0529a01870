#include "platform/kit/sdk_call_back_to_lua.h"

#include "host/object/describe.h"

namespace Draxen
{

void SdkCallBackToLua::Describe(TypeBuilder<SdkCallBackToLua>& t)
{
    t.Name("SdkCallBackToLua").Base<Component>();
    t.Method<Access::None>("OnLoginDone", [](SdkCallBackToLua&, std::string_view krauthJson) { OnLoginDone(krauthJson); });
}

static const Registered<SdkCallBackToLua> registered;

}
