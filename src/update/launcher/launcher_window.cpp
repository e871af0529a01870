/*
 * Opens a prefab under the root canvas and reaches its nodes by path. Texts, visibility and clicks
 * all go through one lookup, which gives null for a closed window or a missing node, so callers
 * needn't check first.
 */
#include "update/launcher/launcher_window.h"

#include "app/app_facade.h"
#include "host/assets/builtin_content.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/button.h"
#include "host/ui/text/text.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/widgets/ui_button.h"

namespace Draxen::InitScene
{

bool LauncherWindow::Open(const Ref<GameObject>& prefab)
{
    // A null prefab leaves go as it is, so the result is still true if a window was open before.
    if (prefab) go = Utility::UIUtil::AddChild(&AppFacade::uiManager->uiRootCanvas()->gameObject(), prefab.Get());
    return IsOpen();
}

bool LauncherWindow::OpenBuiltin(std::string_view prefabPath)
{
    return Open(BuiltinContent::Load<GameObject>(prefabPath));
}

void LauncherWindow::Close()
{
    if (go) DestroyNow(go.Get());
    go = nullptr;
}

void LauncherWindow::SetText(std::string_view path, std::string_view text) const
{
    if (const Ref<Text> label = Find<Text>(path)) label->SetText(text);
}

void LauncherWindow::SetActive(std::string_view path, bool active) const
{
    if (const Ref<GameObject> node = Node(path)) node->SetActive(active);
}

void LauncherWindow::OnClick(std::string_view path, Callback<void()> action) const
{
    // UIButton is tried first and holds a single action. Button keeps a list of listeners, which
    // has to be cleared or the old ones would run as well.
    if (const Ref<UIButton> widget = Find<UIButton>(path)) {
        widget->actionClick = std::move(action);
    } else if (const Ref<Button> button = Find<Button>(path)) {
        button->onClick.Clear();
        button->onClick.Add(std::move(action));
    }
}

Ref<GameObject> LauncherWindow::Node(std::string_view path) const
{
    const Ref<Transform> node = go ? go->transform().Find(path) : nullptr;
    return node ? &node->gameObject() : nullptr;
}

}
