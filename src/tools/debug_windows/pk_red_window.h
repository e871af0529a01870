#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <string>
#include <vector>

namespace Draxen::PKDebug
{

/// The main player's state in fights between players, as the scripts copy it here for a window.
struct PKRedDebugger {
    inline static int PKMode = 0;
    inline static int PKRedMode = 0;  // counts in mode 3
    inline static std::vector<std::string> FightBackList;
    inline static int EvilValue = 0;
    inline static bool IsPKRedGuilty = false;  // the evil value has reached its threshold
    inline static bool IsInPKRedFight = false;
    inline static int CurFrame = 0;  // of the logic
    inline static std::vector<std::string> ExtraInfo;

    static bool IsPKRedPanelOpen();
    static void OpenPKRedPanel(), ClosePKRedPanel();

    static void Describe(TypeBuilder<PKRedDebugger>& t);
};

/// Shows what `PKRedDebugger` holds.
class PKRedWindow : public Component
{
protected:
    void Awake() override;
    void OnGui() override;

private:
    void DrawContent(int id);

    Rect windowRect;
    Vector2 scrollPos;
};

}
