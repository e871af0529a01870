#pragma once

#include "core/names.h"
#include "host/render/materials/property_values.h"

/// The properties of the shaders that highlight a touched part of the face.
namespace Draxen::Face::TouchIds
{

inline const PropertyKey Lines("_FacialTouchTex"), Mask("_FacialTouchMask"), Part("_FacialTouchPart"), Flow("_FacialTouchFlow");
inline const PropertyKey Params("_FacialTouchParams");          // x to y: the mask values that light up; z: how strongly
inline const PropertyKey FlowParams("_FacialTouchFlowParams");  // x: how far the flow has come
inline const PropertyKey Position("_FacialTouchPos");           // in the world

}
