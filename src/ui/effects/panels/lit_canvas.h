#pragma once

#include "core/names.h"
#include "render/pipeline/ui_lit_manager.h"

namespace Draxen::LitCanvas
{

// What lit panels ask of the root canvas.

Ref<GameObject> Root();  // null where there is none
Ref<Manager::UILitManager> LightManager();
Vector2 Size();
Vector2 SizeOf(const RectTransform& part);  // on the canvas, also in a window that is drawn larger
float HalfHeight();                         // in the world
Vector2 ReferenceResolution();
Vector2 ScreenSize();  // pixels

/// The angles, in degrees, of a light that shines at `point` on a plane `distance` ahead.
Vector3 AnglesTowards(Vector2 point, float distance);
void SetKeyword(Material* material, std::string_view keyword, bool on);  // ignores null

}
