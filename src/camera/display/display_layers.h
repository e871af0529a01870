#pragma once

#include "app/const/layer_define.h"

// The masks of the layers on which the interface draws characters.

namespace Draxen::DisplayLayers
{

inline constexpr int Body = 1 << Const::LayerDefine::LAYER_UI_3D_MODEL;
inline constexpr int Eyes = 1 << Const::LayerDefine::LAYER_UI_3D_MODEL_EYE;

}
