#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// One graphic with its two looks.
struct GameObjectColor {
    static constexpr Color Gray{0.5f, 0.5f, 0.5f}, TextGray{0.8313f, 0.8274f, 0.8392f};

    Ref<GameObject> go;
    Color color = Color::White, grayColor = Gray;
    Color textGrayColor = TextGray;  // only shown while authoring
    Ref<Graphic> graphic;
    bool mStart = false;  // the colours were captured

    static void Describe(TypeBuilder<GameObjectColor>& t);
};

/// Switches a prepared list of graphics between their normal and their grey colours.
class GameObjectGrayState : public Component
{
public:
    std::vector<GameObjectColor> goColorList;
    bool isGray = false;

    void SetGray(bool gray);
    void ProcessChange();  // for authoring: completes the records

    static void Describe(TypeBuilder<GameObjectGrayState>& t);

private:
    void ResetDuplicates();
};

}
