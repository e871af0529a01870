/*
 * Keeps a stack of message boxes and shows the last one in a single view. Show pushes a context
 * with a new request and redraws. A click on either answer marks the request, runs that side's
 * action and closes the box, which resumes the request and redraws from what is left. The request
 * is also the box's identity: closing finds the context by it, wherever it lies in the stack.
 */
#include "update/launcher/message_box_proxy.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "core/putil.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "ui/widgets/message_box_view.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/launcher_window.h"

namespace Draxen::InitScene
{

using Load::MessageBoxRequest;

Held<MessageBoxRequest> MessageBoxProxy::Ask(Context context)
{
    const Held<MessageBoxRequest> request = Show(std::move(context));
    AppFacade::asyncManager->StartRequest(request);
    return request;
}

Held<MessageBoxRequest> MessageBoxProxy::AskToGoOn(std::string title, std::string content, std::string rightBtnLabel)
{
    return Ask({.title = std::move(title),
                .content = std::move(content),
                .leftBtnLabel = Language::BTN_QUIT,
                .rightBtnLabel = std::move(rightBtnLabel),
                .enableRepairBtn = true});
}

Held<MessageBoxRequest> MessageBoxProxy::Show(Context context)
{
    const Held<MessageBoxRequest> request = context.request = Make<MessageBoxRequest>();
    contexts.push_back(std::move(context));
    RefreshView();
    return request;
}

Routine MessageBoxProxy::ShowLoading(std::string content, float waitTime)
{
    if (waitTime <= 0) co_return;
    // The request serves as a handle to this box. CloseAll may finish it during the wait, hence
    // the check before closing.
    const auto request = Show({.enableLoadingMode = true, .content = content});
    co_await WaitRealSeconds{waitTime};
    if (!request->isDone()) Close(request);  // also from below a newer box: the player can't close it
}

void MessageBoxProxy::Dismiss(const Held<MessageBoxRequest>& request)
{
    if (request && request == CurrentRequest()) Close(request);
}

void MessageBoxProxy::CloseAll()
{
    // The stack is swapped for an empty one first, so a box added while the requests resume isn't
    // caught in the loop.
    for (const Context& context : std::exchange(contexts, {})) context.request->Resume();
    RefreshView();
}

void MessageBoxProxy::ShowRepairMessageBox()
{
    Show({.title = Language::REPAIR_CLIENT_TITLE,
          .content = Language::REPAIR_CLIENT_CONTENT,
          .leftBtnLabel = Language::BTN_CANCEL,
          .rightBtnLabel = Language::BTN_OK,
          .rightBtnAction = &RepairAndReboot});
}

void MessageBoxProxy::RepairAndReboot()
{
    AppFacade::hubSdkManager->GenLog(KrHubSdk::ConstProp::LogType::Repair);
    Update::DzUtil::StartRepairClient(false);
    Utility::PUtil::RebootGame(1000);
}

void MessageBoxProxy::EscapeClick()
{
    if (CheckShow() && messageBoxView) messageBoxView->EscapeClick();
}

void MessageBoxProxy::OnButtonEvent(ButtonEvent event)
{
    if (contexts.empty()) return;
    // The repair box goes on top, and the box that offered it stays below, still unanswered.
    if (event == ButtonEvent::RepairBtnClick) return ShowRepairMessageBox();
    if (event != ButtonEvent::LeftBtnClick && event != ButtonEvent::RightBtnClick) return;

    const Context answered = contexts.back();  // its action may show another box
    if (event == ButtonEvent::LeftBtnClick) {
        answered.request->isLeftButtonClicked = true;
        answered.leftBtnAction();
    } else {
        answered.request->isRightButtonClicked = true;
        answered.rightBtnAction();
    }
    // Closes by request, not by position: if the action of box A has put B on top, the last
    // context is now B, yet A is the one removed.
    Close(answered.request);
}

// Taken by value, so the request outlives the erased context even if the caller's handle lived in
// it.
void MessageBoxProxy::Close(Held<MessageBoxRequest> request)
{
    request->Resume();
    std::erase_if(contexts, [&](const Context& context) { return context.request == request; });
    RefreshView();
}

void MessageBoxProxy::RefreshView()
{
    if (contexts.empty()) {
        if (messageBoxView) DestroyNow(&messageBoxView->gameObject());
        return;
    }
    // If the prefab can't be opened, the view stays null and the boxes stay stacked; the next
    // refresh tries again.
    if (!messageBoxView) {
        LauncherWindow window;
        if (!window.OpenBuiltin(MessageBoxPrefabPath)) return;
        messageBoxView = window.go->GetComponent<MessageBoxView>();
        messageBoxView->Setup(this);
    }
    messageBoxView->Refresh(contexts.back());
}

}
