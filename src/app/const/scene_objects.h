/*
 * Names, tags and template paths by which code and scene agree on certain objects. The link is the
 * text alone, so renaming an object or a constant on one side breaks it without a compile error.
 */
#pragma once

namespace Draxen::Const::GameConst
{

// Names of scene objects.
inline constexpr char MANAGER_HOLDER_NAME[] = "GameManager";  // carries the component managers
inline constexpr char WORLD_EFFECT_ROOT[] = "WorldEffectRoot";
inline constexpr char ENTITY_CACHE_ROOT[] = "EntityCacheRoot";
inline constexpr char SIMPLE_ENTITY_ROOT[] = "SimpleEntityRoot";
inline constexpr char MODEL_ROOT[] = "ModelRoot";
inline constexpr char POSITION_AGENT[] = "PositionAgent";  // carries an entity's position
inline constexpr char FLOAT_DECORATION_HANG_NAME[] = "HP_orna_float";
inline constexpr char NEAR_MODEL_HORSE_COLLIDER[] = "NearCameraCollider";

// A tag, not a name: several objects can carry it, so a lookup may meet more than one.
inline constexpr char TAG_MAINLIGHT[] = "MainLight";
inline constexpr char TAG_COLLIDER[] = "Collider";

// Roots of the interface: templates and the names of their copies.
inline constexpr char ROOT_CANVAS_PREFAB_MUL_RATIO[] = "Prefabs/UICanvasMulRatio";
// Equals the last part of the template's path, but neither constant is derived from the other.
inline constexpr char ROOT_CANVAS_GO_NAME_MUL_RATIO[] = "UICanvasMulRatio";
inline constexpr char ROOT_CANVAS_3D_PREFAB_MUL_RATIO[] = "Prefabs/UICanvas3D";
inline constexpr char ROOT_CANVAS_3D_GO_NAME_MUL_RATIO[] = "UICanvas3D";
// A full address with its extension, unlike the canvas paths above; a loader that takes one form
// need not take the other.
inline constexpr char ROOT_UI_3D_MODEL_PREFAB[] = "Adapter/Prefabs/UI3DModel.prefab";
inline constexpr char ROOT_UI_PREFAB_PREFAB[] = "Adapter/Prefabs/UIPrefabLight.prefab";
inline constexpr char PLAYER_SCENE_DISPLAY_PLAYER[] = "Adapter/Prefabs/DisplayPlayer.prefab";

}
