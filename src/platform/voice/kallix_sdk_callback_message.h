#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace KallixSdk
{
using namespace ClientNames;

struct AudioFrameInfo;

/// Takes the voice kit's events, on the object that `SetCallbackModule` has named, and passes them to the scripts.
class KallixSdkCallbackMessage : public Component
{
public:
    void OnChatRoomSDKCallBack(std::string_view jsonstr);
    /// For a kit that sends its frames here and not to an `AudioFrameObserver`. Ignored while the voice manager's frame callback
    /// is off.
    void OnFrameCallback(std::string_view key, const AudioFrameInfo& frame, int64_t syncTimeStamp);

    static void Describe(TypeBuilder<KallixSdkCallbackMessage>& t);
};

}
