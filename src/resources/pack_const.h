/*
 * Holds fixed names, file endings and folder paths, nearly all of them as compile-time constants,
 * so code that includes them has to be rebuilt after a change. Two paths are functions instead,
 * because they start from a folder that is asked for at run time. After the constants come an
 * enum, two holders of a type and a counter for waiting, none of which depends on another.
 */
#pragma once

#include "core/names.h"
#include "host/device/host_paths.h"

/// The vocabulary that the packing of resources and their loading share.
namespace Draxen::Pack
{

// All members are static, so this serves as a scope and no object of it is needed. The char arrays
// can't be compared with each other by ==, which would compare addresses; make a
// `std::string_view` of one of them first.
struct PackConst {
    // ---- Variants of a bundle for devices of different strength
    static constexpr char NORMAL_SUFFIX[] = ".nm";
    // The suffixes include the dot. `LOW_AB_VARIANT` and its neighbours further down name the same
    // variants without it.
    static constexpr char LOW_SUFFIX[] = ".lw";
    static constexpr char MOBILE_SUFFIX[] = ".mb";

    // ---- Kinds of source files
    static constexpr char ASSET_EXT[] = ".asset";
    static constexpr char PREFAB_EXT[] = ".prefab";
    static constexpr char SCENE_EXT[] = ".scene";
    static constexpr char FBX_EXT[] = ".fbx";
    static constexpr char MAT_EXT[] = ".mat";
    static constexpr char PNG_EXT[] = ".png";
    static constexpr char TGA_EXT[] = ".tga";
    static constexpr char JPG_EXT[] = ".jpg";
    static constexpr char EXR_EXT[] = ".exr";
    static constexpr char SHADER_EXT[] = ".shader";
    static constexpr char CONTROLLER_EXT[] = ".controller";
    static constexpr char TTF_EXT[] = ".ttf";
    static constexpr char OTF_EXT[] = ".otf";
    static constexpr char SPRITE_ATLAS_EXT[] = ".spriteatlasv2";

    // ---- Folders of the source project
    static constexpr char RES_ROOT[] = "Assets/Res/";
    // The folders written as constants here end in a slash, so a file's relative path can be
    // appended directly.
    static constexpr char CHAR_TEMP_ROOT[] = "Assets/ResTempCharacter/";
    static constexpr char EFFECT_TEMP_ROOT[] = "Assets/ResTempEffect/";
    static constexpr char EFFECT_WAIBAO_TEMP_ROOT[] = "Assets/ResWaiBaoEffect/";  // made outside the studio
    static constexpr char GUI_ATLAS_ROOT[] = "Assets/Res/GUI/atlas/";
    // Each call builds a new string. This one has no slash at its end, whereas `CODE_ROOT` has
    // one, so paths are appended to them differently.
    static std::string PROJECT_ROOT() { return HostPaths::dataPath() + "/.."; }
    static std::string CODE_ROOT() { return HostPaths::dataPath() + "/../../code/"; }

    // ---- Bundles that the client knows by name
    static constexpr char BUNDLE_MANIFEST[] = "bundles";
    static constexpr char SHADER_MAP_FILE_NAME[] = "shader_map.asset";
    // Its last part repeats `SHADER_MAP_FILE_NAME`, so the two have to change together.
    static constexpr char SHADER_MAP_BUNDLE[] = "shader/assets/shader_map.asset";
    // This is `SHADER_BLOB_REL_DIR` with "bundles/" in front; a change to one has to be made in
    // the other.
    static constexpr char SHADER_BLOB_ABS_DIR[] = "bundles/shader/blob/";  // in the packages

    // One empty list for the whole program. It lives until the program ends, so a function can
    // return a reference to it where there are no materials.
    static inline const std::vector<Ref<Material>> EMPTY_SHARED_MATS;

    // ---- Nothing here reads these: the tools that build the whole project go by them. What is deprecated is where a file was.
    static constexpr char NORMAL_AB_VARIANT[] = "nm";
    static constexpr char LOW_AB_VARIANT[] = "lw";
    static constexpr char MOBILE_AB_VARIANT[] = "mb";
    static constexpr char PC_AB_VARIANT[] = "pc";
    static constexpr char SPM_EXT[] = ".spm";  // trees
    static constexpr char META_EXT[] = ".meta";
    static constexpr char PSD_EXT[] = ".psd";
    static constexpr char TIF_EXT[] = ".tif";
    static constexpr char SHADER_INC_EXT[] = ".cginc";
    static constexpr char SHADER_HLSL_EXT[] = ".hlsl";
    static constexpr char SHADER_PACKAGE_EXT[] = ".shader_package";
    static constexpr char PATH_SPLITTOR[] = "/";
    static constexpr char MULTILINGUAL_PATH_SPLITTOR[] = "&&";  // between the languages of one path
    static constexpr char ASSET_ROOT[] = "Assets/";
    static constexpr char RES_LOW_ROOT[] = "Assets/ResLow/";
    static constexpr char RES_TEMP_ROOT[] = "Assets/ResTemp/";
    // A reference to the array rather than a copy, so it keeps the array's type and follows any
    // change to `GUI_ATLAS_ROOT`.
    static constexpr auto& ATLAS_ROOT_PATH = GUI_ATLAS_ROOT;
    static constexpr char SHADER_PATH[] = "Assets/Res/Shader/Shaders/";
    static constexpr char SHADER_PC_PATH[] = "Assets/Res/Shader/Shaders_Pc/";
    static constexpr char SHADER_MOBILE_PATH[] = "Assets/Res/Shader/Shaders_Mobile/";
    static constexpr char SHADER_LOW_PATH[] = "Assets/Res/Shader/Shaders_Low/";
    static constexpr char ENCODER_PATH[] = "LuaEncoder/";
    static constexpr char LANGUAGE_RES_PATH[] = "../multilingual/{0}/";  // {0}: the language
    static constexpr char SHADER_BUNDLE[] = "shader/shaders";
    static constexpr char SHADER_EXTRA[] = "ShaderExtra";
    static constexpr char SHADER_BLOB_REL_DIR[] = "shader/blob/";  // below the root of the bundles
    static constexpr char PACK_CONFIG_XML[] = "Assets/Res/Configs/config.xml";
    static constexpr char PACK_PREV_CONFIG_XML[] = "prev_config.xml";
    static constexpr char PACK_PREV_CONFIG_XML_deprecated[] = "BuildTools/prev_config.xml";
    // Unlike `PACK_CONFIG_XML`, this path doesn't begin with "Assets/", so the two can't be
    // appended to the same folder.
    static constexpr char PACK_FILTER_LIST_PATH[] = "Res/Configs/bundle_filter_list.json";
    static constexpr char MANIFEST_PATH[] = "bundle_manifest.json";
    static constexpr char MANIFEST_PATH_deprecated[] = "BuildTools/bundle_manifest.json";
    static constexpr char FILE_TIMESTAMP_CACHE_PATH[] = "bundle_file_timestamp_cache.txt";
    static constexpr char FILE_TIMESTAMP_CACHE_PATH_deprecated[] = "BuildTools/bundle_file_timestamp_cache.txt";
    static constexpr char SYNC_ASSET_REF_MANIFEST_PATH[] = "sync_asset_ref_bundle_manifest.json";
    static constexpr char SYNC_ASSET_REF_MANIFEST_PATH_deprecated[] = "BuildTools/sync_asset_ref_bundle_manifest.json";
    static constexpr char SYNC_ASSET_FILE_TIMESTAMP_CACHE_PATH[] = "sync_asset_file_timestamp_cache.txt";
    static constexpr char SYNC_ASSET_FILE_TIMESTAMP_CACHE_PATH_deprecated[] = "BuildTools/sync_asset_file_timestamp_cache.txt";
    static constexpr char BUILD_BUNDLE_LOCK_FILE_PATH[] = "build_bundle_lock.txt";
    static constexpr char CHECK_SVN_OUTPUT[] = "svn_diffs.xml";
    static constexpr char ASSET_REF_SVN_DIFF_OUTPUT[] = "asset_ref_svn_diffs.xml";
    static constexpr char FORCE_REBUILD_SVN_DIFF_OUTPUT[] = "force_rebuild_svn_diffs.xml";
    static constexpr char DELETED_BUNDLE_INFO_FILE_NAME[] = "deleted_bundle_info.txt";
    static constexpr char CHANGED_BUNDLE_INFO_FILE_NAME[] = "changed_bundle_info.txt";
    static constexpr char LANGUAGE_BUNDLE_INFO_FILE_NAME[] = "language_bundle_info.txt";
    // As `std::string_view`, these entries compare by their text, so a search with a string works
    // directly.
    static constexpr std::string_view BUILT_IN_RES_NAME[] = {"Default UI Material", "Font Material"};  // never packed
    static constexpr std::string_view NEED_REIMPORT_DIRS[] = {"Character", "Scene"};
    // The endings are in lower case and include the dot, so an ending has to be brought to that
    // form before it is looked up.
    static constexpr std::string_view NEED_REIMPORT_FILE_EXTS[] = {".png", ".tga", ".psd", ".jpg", ".exr"};
    static constexpr std::string_view NEED_DETACH_FOLDER_BUNDLE_PATH[] = {"cutscene/timeline"};
    static constexpr char COMPONENT_REF_SLOT[] = "ComponentRefSlot";
    static constexpr char RENDER_SETTING_REF[] = "RenderSettingsRef";
    static constexpr char WIN_X15[] = "win_x15";  // a configuration of the build
    static constexpr int BLOCK_SIZE = 1024;
};

// The values count up from 0, so `AT_COMMON` is 4. A new entry in the middle would shift the
// numbers of those after it.
enum class AssetType : int { AT_SCENE, AT_FBX, AT_PREFAB, AT_LIGHTMAP, AT_COMMON };

// Attributes of a class that stands for a component or an asset of another type.
struct ComponentRefAttribute {
    // Only points to the type and doesn't own it. There is no default, so it has to be set when
    // the attribute is made.
    const Type* type;
};
struct AssetRefAttribute {
    const Type* type;
};

/// Done when everyone who began to wait has ended it.
struct JoinFlag {
    // A plain int without a lock, so all calls belong on one thread.
    int waitCount = 0;

    void EnterWait() { ++waitCount; }
    // Each call has to match one earlier `EnterWait`. After two entries and one leave the count is
    // 1, and the flag isn't done yet. A leave too many would make it negative, which doesn't count
    // as done either.
    void LeaveWait() { --waitCount; }
    // This is also true before anyone has entered, so everyone has to enter before the first look
    // at it.
    bool done() const { return waitCount == 0; }
};

}
