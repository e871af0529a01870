#pragma once

#include "tools/camera_tool/cut_scene.h"

#include <map>

namespace Draxen::PCCameraTool
{

/// What the camera tool does outside its panel: the line that shows a shot's path, hidden characters, and the shots' files.
class Utils
{
public:
    inline static Ref<LineRenderer> pathRender;
    inline static bool showPath = false;

    static void RefreshPath(const CutScene* scene, ESamplingType type);  // makes the line where there is none
    static void ShowOrHidePath(const CutScene* scene, ESamplingType type);
    static void HidePath(bool destroy);

    static void ShowOrHideModel(bool show);
    static void ClearCache() { models.clear(); }

    static bool IsPlainFileName(std::string_view name);
    static std::string PathOf(const CutScene& scene);
    static void SaveCutScene(const CutScene* scene);  // under its name; file errors are thrown

private:
    inline static std::map<std::string_view, Ref<GameObject>> models;  // a hidden one can't be found again by its name
};

}
