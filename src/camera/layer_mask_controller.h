#pragma once

#include "core/names.h"

#include <cstdint>

namespace Draxen::Game
{

/// The owners of the camera manager's 32 layer controllers.
struct MaskControlID {
    enum : int {
        Default,
        StaticRender,
        EntityCombat,
        PPS,
        SceneUI,
        Cutscene,
        QTE,
        NPCNearMode,
        Question,
        Vehicle,
        DungeonVictory,
        Gourmet,
        ModelPuzzle,
        PartnerShow,
        ScenePuzzle,
        SocialShop,
        SceneIntro,
        CloudCard,
        Guild,
        MiniGame,
        All = 31,
    };
};

/// What one owner asks of the world camera's culling mask.
struct LayerMaskController {
    int hidenLayer = 0;             // one bit for each hidden layer
    int contrlLayer = 0;            // a whole mask
    bool absolutlyControl = false;  // `contrlLayer` is in force

    void Show(int layerId) { hidenLayer &= ~Bit(layerId); }
    void Hide(int layerId) { hidenLayer |= Bit(layerId); }
    void Control(int layer) { contrlLayer = layer, absolutlyControl = true; }
    void UnControl() { absolutlyControl = false; }

    static constexpr int Bit(int layerId) { return static_cast<int>(uint32_t{1} << (layerId & 31)); }
};

}
