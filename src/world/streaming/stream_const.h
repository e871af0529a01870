#pragma once

#include "app/const/res_const.h"

#include <array>
#include <string_view>
#include <utility>

namespace Draxen::Stream
{

/// The names of a streamed scene's files, and the numbers that they share with the scene build.
struct StreamConst {
    static constexpr char PATH_FMT[] = "Level/{0}/{1}";  // scene, file
    static constexpr char MAP_FMT[] = "{0}_map.asset", GROUP_FMT[] = "{0}_group.asset";
    static constexpr std::array TYPE_FMT{"{0}_base.asset", "{0}_0.asset", "{0}_1.asset", "{0}_2.asset",
                                         "{0}_3.asset",    "{0}_4.asset", "{0}_5.asset"};  // by layer

    // These follow "Level/<scene>/<scene>".
    static constexpr char NAVMESH_FMT[] = "{0}/NavMesh.asset";
    static constexpr char CAMERA_CONFIG_SUFFIX[] = "_camera.asset";
    static constexpr auto& VLIGHTMAP_TEX_FILE = ResSceneConst::SCENE_VLIGHTMAP_TEX;
    static constexpr auto& VLIGHTMAP_CONFIG_FILE = ResSceneConst::SCENE_VLIGHTMAP_CONFIG;
    static constexpr char LIGHTMAP_DIR_FMT[] = "{0}/{1}/Lightmap-{2}_comp_dir.png";
    static constexpr char LIGHTMAP_LIGHT_FMT[] = "{0}/{1}/Lightmap-{2}_comp_light.png";

    static constexpr char VLM_DAYTIME_PATH_FMT[] = "AssetsExtra/vlm/{0}_Daytime.vlm";
    static constexpr char VLM_NIGHTTIME_PATH_FMT[] = "AssetsExtra/vlm/{0}_Nighttime.vlm";
    static constexpr char VSM_PATH_FMT[] = "AssetsExtra/vlm/{0}.vsm";

    static constexpr char LEVEL_ROOT[] = "Level", WIN_STANDALONE_DIR[] = "win_x15";
    static constexpr char LOADING_SCENE[] = "loading";  // shown between two scenes
    static constexpr float WIN_CHUNK_SCALE = 3;
    static constexpr int INVALID_SHADER_LV = 255;  // no shader level has been applied yet

    // What a placed asset may override on its instance.
    static constexpr int PKID_LAYER = 1, PKID_NAME = 2, PKID_CAST_SHADOW = 3, PKID_RECEIVE_SHADOW = 4, PKID_TAG = 5;
    static constexpr std::pair<std::string_view, int> PROP_KEY_2_ID[] = {{"m_Layer", PKID_LAYER},
                                                                         {"m_Name", PKID_NAME},
                                                                         {"m_CastShadows", PKID_CAST_SHADOW},
                                                                         {"m_ReceiveShadows", PKID_RECEIVE_SHADOW},
                                                                         {"m_TagString", PKID_TAG}};
};

}
