#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <array>
#include <string>

namespace Draxen::Profile
{

/// Shows who holds how much memory, and refreshes that twice a second.
class MemoryWindow : public Component
{
public:
    static void ToggleMemoryProfilePanel();
    static int GetCoreMemStat();  // bytes of the native logic

protected:
    void Awake() override;
    void Update() override;
    void OnGui() override;

private:
    static void Close();
    void Refresh();
    void DrawContent(int id);

    inline static Ref<MemoryWindow> memoryWindow;
    Rect windowRect;
    Vector2 scrollPos;
    float updateTime = 0;  // seconds since the last refresh
    std::array<std::string, 9> displayResult;
};

}
