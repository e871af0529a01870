#pragma once

#include "core/names.h"
#include "host/scene/game_object.h"

namespace Draxen::InitScene
{

/// A window of the launcher under the root canvas. The window and each of its nodes may be missing; then nothing happens.
class LauncherWindow
{
public:
    Ref<GameObject> go;

    // Both return whether there is a window now.
    bool Open(const Ref<GameObject>& prefab);
    bool OpenBuiltin(std::string_view prefabPath);
    void Close();
    bool IsOpen() const { return static_cast<bool>(go); }

    Ref<GameObject> Node(std::string_view path) const;
    template <class T>
    Ref<T> Find(std::string_view path) const
    {
        const Ref<GameObject> node = Node(path);
        return node ? node->GetComponent<T>() : nullptr;
    }
    void SetText(std::string_view path, std::string_view text) const;
    void SetActive(std::string_view path, bool active) const;
    void OnClick(std::string_view path, Callback<void()> action) const;  // in place of the button's other listeners
};

}
