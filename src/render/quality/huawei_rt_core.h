#pragma once

#include "core/names.h"

namespace Huawei
{

/// The bridge to a ray-tracing plug-in.
class HuaweiRTCore
{
public:
    static inline bool enterCloseShot = false;
    static inline bool sceneLoadFinish = false;   // the plug-in's copy of the scene is to be made anew
    static inline bool needRefreshFace = false;   // a face has new merged textures
    static inline bool skinColorChanged = false;  // the last change of a skin colour was a large one
    static inline bool weatherChanged = false;    // a fade of the weather has ended
    static inline bool enterPhotographMode = false;

    static bool EnableRTFinalState() { return false; }  // TODO(render/quality): ask the plug-in and the settings

    // TODO(render/quality): be a component, and keep the plug-in's tables of objects
    static HuaweiRTCore& Instance()
    {
        static HuaweiRTCore core;
        return core;
    }
    void OnGameObjectCreateNoClear(GameObject* object) {}
    void OnGameObjectDelete(GameObject* object) {}
};

}
