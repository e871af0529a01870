#pragma once

#include "core/singleton.h"
#include "host/scene/routine.h"
#include "resources/requests/message_box_request.h"

#include <string>
#include <vector>

namespace Draxen::InitScene
{

class MessageBoxView;

enum class ButtonEvent { LeftBtnClick, RightBtnClick, MaskBtnClick, RepairBtnClick };

/// Hears the clicks on a message box.
class IButtonEventListener
{
public:
    virtual ~IButtonEventListener() = default;
    virtual void OnButtonEvent(ButtonEvent event) = 0;
};

/// The message box of the start-up, before the game has an interface. Boxes stack, and the newest one shows.
///     const auto answer = MessageBoxProxy::Instance().Ask({.content = text, .leftBtnLabel = quit, .rightBtnLabel = retry});
///     co_await answer;
///     if (answer->isLeftButtonClicked) ...
class MessageBoxProxy : public Utility::TSingleton<MessageBoxProxy>, public IButtonEventListener
{
public:
    using ButtonEvent = InitScene::ButtonEvent;
    using MessageBoxRequest = Load::MessageBoxRequest;

    static constexpr char MessageBoxPrefabPath[] = "InitScene/Prefabs/MessageBox";

    struct Context {
        bool isModal = true;
        bool enableLoadingMode = false;  // a waiting note without buttons
        std::string title, content;
        std::string leftBtnLabel;  // an empty label hides its button
        Callback<void()> leftBtnAction;
        std::string rightBtnLabel;
        Callback<void()> rightBtnAction;
        bool hideWifiNotice = true;
        bool enableRepairBtn = false;
        std::string wifiText;  // empty for the usual notice
        Held<MessageBoxRequest> request;
    };

    /// Shows the box and starts its request, which is done once the player has answered.
    Held<MessageBoxRequest> Ask(Context context);
    /// With the buttons to quit and, on the right, to go on. It also offers the repair.
    Held<MessageBoxRequest> AskToGoOn(std::string title, std::string content, std::string rightBtnLabel);
    Held<MessageBoxRequest> Show(Context context);  // leaves it to the caller to start the request

    Routine ShowLoading(std::string content, float waitTime);  // seconds, also in a pause
    void Dismiss(const Held<MessageBoxRequest>& request);      // only the box that shows
    void CloseAll();                                           // without an answer

    void ShowRepairMessageBox();
    static void RepairAndReboot();

    const Context* CurrentContext() const { return contexts.empty() ? nullptr : &contexts.back(); }
    Held<MessageBoxRequest> CurrentRequest() const { return contexts.empty() ? nullptr : contexts.back().request; }
    bool CheckShow() const { return !contexts.empty(); }

    void EscapeClick();
    void OnButtonEvent(ButtonEvent event) override;

private:
    void Close(Held<MessageBoxRequest> request);
    void RefreshView();

    std::vector<Context> contexts;
    Ref<MessageBoxView> messageBoxView;
};

}
