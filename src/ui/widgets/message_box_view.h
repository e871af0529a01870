#pragma once

#include "app/base_manager.h"
#include "update/launcher/message_box_proxy.h"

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
    Ref<IButtonEventListener> listener;
};

}
