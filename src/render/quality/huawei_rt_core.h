#pragma once

namespace Huawei
{

/// The bridge to a ray-tracing plug-in.
class HuaweiRTCore
{
public:
    static inline bool enterCloseShot = false;
    static inline bool sceneLoadFinish = false;  // the plug-in's copy of the scene is to be made anew

    static bool EnableRTFinalState() { return false; }  // TODO(render/quality): ask the plug-in and the settings
};

}
