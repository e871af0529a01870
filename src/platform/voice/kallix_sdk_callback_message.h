#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace KallixSdk
{
using namespace ClientNames;

/// Takes the voice kit's events, on the object that `SetCallbackModule` has named, and passes them to the scripts.
class KallixSdkCallbackMessage : public Component
{
public:
    void OnChatRoomSDKCallBack(std::string_view jsonstr);

    static void Describe(TypeBuilder<KallixSdkCallbackMessage>& t);
};

}
