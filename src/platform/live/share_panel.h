#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "host/scene/routine.h"

namespace Draxen
{
class UIButton;
}

namespace Live::UGUI
{

/// Shares the room that is being watched through a messenger.
class SharePanel : public Component
{
public:
    Ref<Draxen::UIButton> closeBtn;
    Ref<Button> WebChatShareBtn, FriendShareBtn;
    Ref<Image> webChatImage, friendImage;
    std::string imageUrl;

    void OnStart();  // connects the buttons; the panel's owner calls it
    void CloseSharePanel();
    void WebChatShare() { Share(ChatChannel); }
    void FriendShare() { Share(FriendChannel); }
    bool IsEmpty() const { return !download || download.finished(); }

    void OnEnable() override;

    static void Describe(TypeBuilder<SharePanel>& t);

private:
    static constexpr int ChatChannel = 101, FriendChannel = 102;

    void Share(int channel);

    RoutineRef download;  // of the picture that goes with the link
};

}
