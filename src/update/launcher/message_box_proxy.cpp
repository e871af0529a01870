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

static MessageBoxProxy::Context ContextFor(const MessageBoxProxy::Question& question)
{
    return {.title = std::string(question.title),
            .content = std::string(question.content),
            .leftBtnLabel = std::string(question.left),
            .rightBtnLabel = std::string(question.right),
            .enableRepairBtn = question.enableRepair,
            .hideWifiNotice = question.hideWifi,
            .wifiText = std::string(question.wifiText)};
}

Held<MessageBoxRequest> MessageBoxProxy::Ask(const Question& question)
{
    const Held<MessageBoxRequest> request = Show(question);
    AppFacade::asyncManager->StartRequest(request);
    return request;
}

Held<MessageBoxRequest> MessageBoxProxy::AskToGoOn(std::string_view title, std::string_view content, std::string_view right)
{
    return Ask({.title = title, .content = content, .left = Language::BTN_QUIT, .right = right, .enableRepair = true});
}

Held<MessageBoxRequest> MessageBoxProxy::Show(const Question& question)
{
    return Show(ContextFor(question));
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
    const auto request = Show(Context{.enableLoadingMode = true, .content = content});
    co_await WaitRealSeconds{waitTime};
    if (!request->isDone()) Close(request);  // also from below a newer box: the player can't close it
}

void MessageBoxProxy::Dismiss(const Held<MessageBoxRequest>& request)
{
    if (request && request == CurrentRequest()) Close(request);
}

void MessageBoxProxy::CloseAll()
{
    for (const Context& context : std::exchange(contexts, {})) context.request->Resume();
    RefreshView();
}

void MessageBoxProxy::ShowRepairMessageBox()
{
    Context context = ContextFor({.title = Language::REPAIR_CLIENT_TITLE,
                                  .content = Language::REPAIR_CLIENT_CONTENT,
                                  .left = Language::BTN_CANCEL,
                                  .right = Language::BTN_OK});
    context.rightBtnAction = &RepairAndReboot;
    Show(std::move(context));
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
    Close(answered.request);
}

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
    if (!messageBoxView) {
        LauncherWindow window;
        if (!window.OpenBuiltin(MessageBoxPrefabPath)) return;
        messageBoxView = window.go->GetComponent<MessageBoxView>();
        messageBoxView->Setup(this);
    }
    messageBoxView->Refresh(contexts.back());
}

}
