#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Shows web pages over the whole screen. A page talks to the scripts by links of the schemes "tarn" and "kerrowgl".
class UniWebManager : public DZ::Core::BaseManager
{
public:
    void Init() override;
    void Destroy() override;

    void OpenURL(std::string_view url, bool immersiveMode);  // in a new view; an immersive one has no toolbar
    void PreLoadURL(std::string_view url);
    void OpenURLWithPreload(std::string_view url, bool immersiveMode);
    void HideWebView();
    bool IsWebViewExist() const { return static_cast<bool>(webView); }  // also while it is hidden

    void RegistMsgAct(Callback<void(std::string_view path)> act) { msgAct = std::move(act); }
    void ClearMsgAct() { msgAct = {}; }
    std::string CalWebLoginToken(std::string_view text);

    static void Describe(TypeBuilder<UniWebManager>& t);

private:
    void Load(const Ref<WebView>& view, std::string_view url);
    void Show(bool immersiveMode, bool toolbarMovesPage);
    void FillScreen();
    Ref<WebView> NewestShown(const Ref<WebView>& except = nullptr) const;

    Ref<GameObject> webGo;  // carries all the views
    Ref<WebView> webView;   // the newest; once that closes, the one that it covered
    Callback<void(std::string_view)> msgAct;
};

}
