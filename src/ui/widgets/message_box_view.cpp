/*
 * Fills a message box from a context and turns clicks into button events for one listener. Setup
 * has to run before Refresh, because it finds the text of the wifi notice that RefreshDialog
 * writes to. Refresh then chooses between the loading panel and the dialog and remembers whether
 * the box is modal, which later decides what a click on the mask does. Clicks and the escape
 * action leave through Report.
 */
#include "ui/widgets/message_box_view.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/text/text.h"
#include "ui/widgets/ui_button.h"
#include "update/language.h"

namespace Draxen::InitScene
{

static void Show(Component* widget, bool shown)
{
    // Accepts null, so widgets that a template lacks can be passed without a test.
    if (widget) widget->gameObject().SetActive(shown);
}

static void ShowButton(UIButton& button, Text& label, const std::string& caption)
{
    // An empty caption means the box has no such button; the label then keeps its old text, which
    // is hidden with it.
    Show(&button, !caption.empty());
    if (!caption.empty()) label.SetText(caption);
}

static void SetCaption(Button& button, std::string_view caption)
{
    // The button must have a child called "Text" with a Text component, as neither lookup is
    // checked.
    button.transform().Find("Text")->gameObject().GetComponent<Text>()->SetText(caption);
}

void MessageBoxView::Setup(IButtonEventListener* buttonListener)
{
    // Not among the saved fields, so it is looked up from the node on each Setup.
    if (wifiNoticeNode) wifiText = wifiNoticeNode->GetComponent<Text>();
    leftBtn->actionClick = Call(this, &MessageBoxView::Report, ButtonEvent::LeftBtnClick);
    rightBtn->actionClick = Call(this, &MessageBoxView::Report, ButtonEvent::RightBtnClick);
    maskBtn->actionClick = Call(this, &MessageBoxView::OnMaskBtnClick);
    // The actionClick handlers above are replaced by assignment, but onClick collects handlers.
    // Without clearing it, a second Setup would report each click twice.
    repairBtn->onClick.Clear();
    repairBtn->onClick.Add(this, &MessageBoxView::Report, ButtonEvent::RepairBtnClick);
    SetCaption(*repairBtn, Language::REPAIR_CLIENT_TITLE);
    if (disableUpdateBtn) {
        disableUpdateBtn->onClick.Clear();
        SetCaption(*disableUpdateBtn, Language::DISABLE_UPDATE_TITLE);
    }
    listener = buttonListener;
}

void MessageBoxView::Refresh(const MessageBoxProxy::Context& context)
{
    // Kept because OnMaskBtnClick runs later, when the context is no longer at hand.
    isModal = context.isModal;
    dialogPanel->SetActive(!context.enableLoadingMode);
    loadingPanel->SetActive(context.enableLoadingMode);
    Show(repairBtn.Get(), false);
    Show(disableUpdateBtn.Get(), false);
    // Loading mode uses the content alone. The title and the buttons keep their old values inside
    // the hidden dialog panel.
    if (context.enableLoadingMode)
        loadingLabel->SetText(context.content);
    else
        RefreshDialog(context);
}

void MessageBoxView::RefreshDialog(const MessageBoxProxy::Context& context)
{
    titleLabel->SetText(context.title);
    contentLabel->SetText(context.content);
    ShowButton(*leftBtn, *leftBtnLabel, context.leftBtnLabel);
    ShowButton(*rightBtn, *rightBtnLabel, context.rightBtnLabel);
    // The notice is optional, so everything the dialog needs in any case has to be set above this
    // line.
    if (!wifiNoticeNode) return;
    wifiNoticeNode->SetActive(!context.hideWifiNotice);
    if (context.hideWifiNotice) return;
    // An empty text in the context selects the default notice.
    if (context.wifiText.empty())
        wifiText->SetText(Language::DOWNLOAD_WIFI_NOTICE);
    else
        wifiText->SetText(context.wifiText);
}

void MessageBoxView::EscapeClick()
{
    // Reports directly, without asking whether the left button is shown or the box is modal.
    Report(ButtonEvent::LeftBtnClick);
}

void MessageBoxView::OnMaskBtnClick()
{
    // A modal box ignores clicks beside it; one that isn't modal leaves the reaction to the
    // listener.
    if (!isModal) Report(ButtonEvent::MaskBtnClick);
}

void MessageBoxView::Report(ButtonEvent event)
{
    // Without a listener, events are dropped.
    if (listener) listener->OnButtonEvent(event);
}

void MessageBoxView::Describe(TypeBuilder<MessageBoxView>& t)
{
    t.Name("Draxen.InitScene.MessageBoxView").Base<DZBehaviour>();
    t.Saved<Access::None>("titleLabel", &MessageBoxView::titleLabel);
    t.Saved<Access::None>("contentLabel", &MessageBoxView::contentLabel);
    t.Saved<Access::None>("leftBtn", &MessageBoxView::leftBtn);
    t.Saved<Access::None>("leftBtnLabel", &MessageBoxView::leftBtnLabel);
    t.Saved<Access::None>("leftBtnTimeLabel", &MessageBoxView::leftBtnTimeLabel);
    t.Saved<Access::None>("rightBtn", &MessageBoxView::rightBtn);
    t.Saved<Access::None>("rightBtnLabel", &MessageBoxView::rightBtnLabel);
    t.Saved<Access::None>("rightBtnTimeLabel", &MessageBoxView::rightBtnTimeLabel);
    t.Saved<Access::None>("wifiNoticeNode", &MessageBoxView::wifiNoticeNode);
    t.Saved<Access::None>("dialogPanel", &MessageBoxView::dialogPanel);
    t.Saved<Access::None>("loadingPanel", &MessageBoxView::loadingPanel);
    t.Saved<Access::None>("loadingLabel", &MessageBoxView::loadingLabel);
    t.Saved<Access::None>("repairBtn", &MessageBoxView::repairBtn);
    t.Saved<Access::None>("disableUpdateBtn", &MessageBoxView::disableUpdateBtn);
    t.Saved<Access::None>("maskBtn", &MessageBoxView::maskBtn);
}

static const Registered<MessageBoxView> registered;

}
