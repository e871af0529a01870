#include "platform/device/uni_web_manager.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "core/engine/game_object_ex.h"
#include "host/device/screen_info.h"
#include "host/device/web_view.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "platform/account/web_pages.h"
#include "update/language.h"

namespace Draxen::Manager
{

void UniWebManager::Init()
{
    if (webGo) return;
    webGo = GameObject::Create("UniWebView");
    webGo->transform().SetParent(&AppFacade::gameManager->transform(), false);
    ScreenInfo::changed.Add(this, &UniWebManager::FillScreen);
}

void UniWebManager::Destroy()
{
    ScreenInfo::changed.Remove(this);
    DestroyLater(std::exchange(webGo, nullptr).Get());
    webView = nullptr;
    ClearMsgAct();  // a function of the scripts, which end with the managers
}

void UniWebManager::OpenURL(std::string_view url, bool immersiveMode)
{
    Load(webGo->AddComponent<WebView>(), url);
    Show(immersiveMode, !immersiveMode);
}

void UniWebManager::PreLoadURL(std::string_view url)
{
    Load(GameObjectEx::GetOrAddComponent<WebView>(*webGo), url);
}

void UniWebManager::OpenURLWithPreload(std::string_view url, bool immersiveMode)
{
    PreLoadURL(url);
    Show(immersiveMode, true);
}

void UniWebManager::Load(const Ref<WebView>& view, std::string_view url)
{
    webView = view;
    view->AddScheme("tarn");
    view->AddScheme("kerrowgl");
    if (!view->userAgent.ends_with(WebPages::gameUserAgent)) view->userAgent += std::string(" ") + WebPages::gameUserAgent;
    view->messageReceived = [this](Ref<WebView>, const WebView::Message& message) { msgAct(message.path); };
    view->shouldClose = [this](Ref<WebView> closing) {
        if (closing == webView) webView = NewestShown(closing);
        return true;
    };
    view->Load(url);
    FillScreen();
}

void UniWebManager::FillScreen()
{
    std::vector<Ref<WebView>> views;
    webGo->AddComponentsTo(views);
    for (const Ref<WebView>& view : views)
        view->frame = {0, 0, static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)};
}

void UniWebManager::Show(bool immersiveMode, bool toolbarMovesPage)
{
    webView->toolbar.isShown = !immersiveMode;
    webView->toolbar.isAnimated = webView->toolbar.isAtTop = false;
    webView->toolbar.movesPage = toolbarMovesPage;
    if (!immersiveMode) webView->toolbar.doneButton = Language::MANAGER_UNI_WEB_BACK;
    webView->Show({.fades = true, .seconds = 0.25f});
}

void UniWebManager::HideWebView()
{
    if (const Ref<WebView> view = NewestShown()) view->Hide({.fades = false, .seconds = 0.4f});
}

/// What the player sees. An immersive page has no button to close it, so the scripts must still reach it from below another.
Ref<WebView> UniWebManager::NewestShown(const Ref<WebView>& except) const
{
    std::vector<Ref<WebView>> views;
    if (webGo) webGo->AddComponentsTo(views);
    std::erase_if(views, [&](const Ref<WebView>& view) { return view == except || !view->isShown(); });
    return views.empty() ? nullptr : views.back();
}

std::string UniWebManager::CalWebLoginToken(std::string_view text)
{
    return WebPages::LoginToken(text);
}

void UniWebManager::Describe(TypeBuilder<UniWebManager>& t)
{
    t.Name("Draxen.Manager.UniWebManager").Base<DZ::Core::BaseManager>();
    t.Method("OpenURL", &UniWebManager::OpenURL);
    t.Method("HideWebView", &UniWebManager::HideWebView);
    t.Method("RegistMsgAct", &UniWebManager::RegistMsgAct);
    t.Method("ClearMsgAct", &UniWebManager::ClearMsgAct);
    t.Method("CalWebLoginToken", &UniWebManager::CalWebLoginToken);
    t.Method("IsWebViewExist", &UniWebManager::IsWebViewExist);
}

static const Registered<UniWebManager> registered;

}
