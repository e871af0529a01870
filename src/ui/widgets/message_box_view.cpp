#include "ui/widgets/message_box_view.h"

#include "host/object/describe.h"

namespace Draxen::InitScene
{

void MessageBoxView::Setup(IButtonEventListener* buttonListener)
{
    // TODO(ui/widgets): attach and label the buttons
    listener = buttonListener;
}

void MessageBoxView::Refresh(const MessageBoxProxy::Context& context)
{
    // TODO(ui/widgets): show the dialog or the waiting note
}

void MessageBoxView::EscapeClick()
{
    if (listener) listener->OnButtonEvent(ButtonEvent::LeftBtnClick);
}

void MessageBoxView::Describe(TypeBuilder<MessageBoxView>& t)
{
    t.Name("Draxen.InitScene.MessageBoxView").Base<DZBehaviour>();
}

static const Registered<MessageBoxView> registered;

}
