/*
 * Names the folders, path patterns and name parts from which asset paths are put together. The
 * places `{0}` and `{1}` in a pattern are filled in by its user, in that order of meaning, so
 * swapping them changes which argument goes where.
 */
#pragma once

#include <string_view>

namespace Draxen::Const::GameConst
{

inline constexpr char RES_CHARACTER_ROOT[] = "character";
inline constexpr char RES_ITEM_ROOT[] = "item";
inline constexpr char RES_HOME_OBJECT_ROOT[] = "scene/home";
// The position is the number stored in the data: 0 is the item folder, 1 the character folder, 2
// the home objects. A new folder belongs at the end, since an insertion would shift the others.
inline constexpr std::string_view RES_PREFAB_LOAD_FOLDERS[] = {RES_ITEM_ROOT, RES_CHARACTER_ROOT,
                                                               RES_HOME_OBJECT_ROOT};  // by the folder number of a model part
inline constexpr char ACTOR_PATH_FMT[] = "adapter/actors/{0}.prefab";
inline constexpr char ENTITY_CONFIG_PATH[] = "adapter/actors/EntityConfig.prefab";
inline constexpr char MAIN_CAMERA_PATH[] = "adapter/actors/CameraBody.prefab";
inline constexpr char CAMERA_SHAKE_CURVE_PATH[] = "adapter/ani/camerashakecurve/{0}.prefab";
inline constexpr char CAMERA_SHAKE_ANIM_PATH[] = "adapter/ani/{0}.anim";
inline constexpr char DYNAMIC_BONE_MAT_EXT[] = ".dynamicboneprop";
inline constexpr char BAKED_ANIM_BINDING[] = "adapter/BakedAnimBindings/{0}.animationsetdat";
inline constexpr char FLY_SHOW_ANIM_PATH[] = "Character/{0}/ani/{1}.fbx";
inline constexpr char ASSET_NAME_SKELETON_SUFFIX[] = "_skeleton";
inline constexpr char SHADER_COLLECTION_PATH[] = "Shader/Assets/DZShaderCollection.asset";

inline constexpr char ANIMATOR_BYTES_FMT_WEAPON[] = "{0}/{1}.bytes";
inline constexpr char ANIMATOR_NPC_10004[] = "10004_npc_ani";
inline constexpr char ANIMATOR_NPC_10005[] = "10005_npc_ani";
inline constexpr char ANIMATOR_NPC_10006[] = "10006_npc_ani";
inline constexpr char ANIMATOR_NPC_COMMON[] = "10005_npc_common";
inline constexpr char CLIP_PATH_FMT[] = "Character/{0}.FBX";
// "npc" and "run" give "Character/npc/ani/run.FBX". `CLIP_PATH_FMT` gives the same path for the
// single argument "npc/ani/run".
inline constexpr char CLIP_DEFAULT_PATH_FMT[] = "Character/{0}/ani/{1}.FBX";
inline constexpr char ITEM_CLIP_PATH_FMT[] = "{0}.FBX";
inline constexpr char PUBG_ANIM_POSTFIX[] = "pubg";

}
