#pragma once

#include "app/base_manager.h"
#include "update/launcher/message_box_proxy.h"

namespace Draxen
{
class UIButton;
}

namespace Draxen::InitScene
{

/// Shows the box on top of the stack of `MessageBoxProxy`, and reports the clicks.
class MessageBoxView : public DZ::Core::DZBehaviour
{
public:
    void Setup(IButtonEventListener* buttonListener);
    void Refresh(const MessageBoxProxy::Context& context);
    void EscapeClick();  // as the left button

    static void Describe(TypeBuilder<MessageBoxView>& t);

private:
    void RefreshDialog(const MessageBoxProxy::Context& context);
    void OnMaskBtnClick();
    void Report(ButtonEvent event);

    Ref<GameObject> dialogPanel, loadingPanel, wifiNoticeNode;
    Ref<Text> titleLabel, contentLabel, loadingLabel, wifiText;
    Ref<UIButton> leftBtn, rightBtn, maskBtn;
    Ref<Text> leftBtnLabel, rightBtnLabel;
    Ref<Text> leftBtnTimeLabel, rightBtnTimeLabel;  // templates name them; nothing writes them
    Ref<Button> repairBtn, disableUpdateBtn;        // the second may be missing
    Ref<IButtonEventListener> listener;
    bool isModal = false;
};

}
