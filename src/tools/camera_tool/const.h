/*
 * Gathers the camera tool's value ranges, its texts and its folder for cutscenes.
 */
#pragma once

#include "host/device/host_paths.h"

#include <string>

namespace Draxen::PCCameraTool
{

/// The limits, texts and places of the camera tool.
struct Const {
    static constexpr float FOV_MIN = 10, FOV_MAX = 90;
    static constexpr float DOF_DIST_MIN = 0.1f, DOF_DIST_MAX = 80;
    static constexpr float DOF_FAR_MIN = 0, DOF_FAR_MAX = 16;
    static constexpr float DOF_NEAR_MIN = 0, DOF_NEAR_MAX = 8;
    static constexpr float DOF_WIDTH_MIN = 0.05f, DOF_WIDTH_MAX = 16;
    static constexpr float TANGENT_MIN = -10, TANGENT_MAX = 10;

    // Whoever formats this has to pass five values in this order: time, position, rotation, field
    // of view and whether a key stands there.
    static constexpr std::string_view KEY_FRAME_INFO = "当前时间: {0} 秒\nPos:{1}\nQuat: {2}\nFOV: {3}\n是否为关键帧: {4}";
    static constexpr std::string_view HIDEORSHOW_GO_LIST[] = {"MainPlayer/MainPlayer(Clone)", "Npc", "FakeNpc", "FakeNpcBox"};

    // A function because the host is asked for its data path at run time.
    static std::string QZ31_CUTSCENE_PATH() { return host::HostPaths::persistentDataPath() + "/CutScenes"; }
};

}
