#pragma once

#include "core/names.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/ui/debug_gui.h"

namespace Draxen::GraphicUtility
{

/// A box in the corner of the screen for testers, with a button beside it that closes it.
class DebugPanel : public Component
{
protected:
    static constexpr int fontSize = 28;
    static constexpr float padding = 20;

    /// Each call makes another one, on an object that outlives scenes.
    template <class Panel>
    static Ref<Panel> Open(std::string_view objectName)
    {
        const Ref<GameObject> object = GameObject::Create(objectName);
        Scenes::KeepAcrossLoads(object.Get());
        return object->AddComponent<Panel>();
    }

    static GuiStyle Sized(GuiStyle style, int size = fontSize)
    {
        style.fontSize = size;
        return style;
    }
    static GuiStyle RedText();
    void DrawFrame(std::string_view title, Vector2 size);
};

}
