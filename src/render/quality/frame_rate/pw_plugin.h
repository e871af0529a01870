/*
 * Joins two ways into the plug-in: native functions, which are constants callable without an
 * object, and Java methods, which go through the object that `Load` creates. The two are
 * independent, so a native call can fail on a device where the Java methods merely return
 * defaults. Callers therefore handle a missing library around the native calls, and need no check
 * before the Java ones.
 */
#pragma once

#include "core/names.h"
#include "host/kits/java.h"
#include "host/kits/native_libraries.h"

namespace Draxen
{

/// The frame-rate converter's plug-in. Its native functions throw `MissingLibrary` on a device without it; its Java side
/// returns -1 or false while it isn't loaded.
class PWPlugin
{
public:
    static constexpr char Library[] = "pwfrcplugin", JavaClassName[] = "com.draxen.frc.PluginJavaMethod";
    using Handler = void (*)(int eventId);

    static constexpr NativeFunction<int()> CheckAPIVersion{Library, "CheckAPIVersion"};
    static constexpr NativeFunction<int()> CheckIrisGeneration{Library, "CheckIrisGeneration"};
    // The handler is a plain function pointer without user data, so the receiver has to find its
    // object through static state.
    static constexpr NativeFunction<void(Handler)> AddRAMHandler{Library, "AddRAMHandler"};
    static constexpr NativeFunction<void(int mode, bool flipYVideo, bool flipYUI)> SetMobileMode{Library, "SetMobileMode"};
    static constexpr NativeFunction<void(int mode)> EnableDualChannel{Library, "EnableDualChannel"};
    static constexpr NativeFunction<void(float degrees)> UpdateFieldOfView{Library, "UpdateFieldOfView"};
    static constexpr NativeFunction<void()> FlushGameInfo{Library, "FlushGameInfo"};
    static constexpr NativeFunction<void(int gammaOp, int alphaOp)> SetUITextureOps{Library, "SetUITextureOps"};
    static constexpr NativeFunction<void(intptr_t mv0, intptr_t mv1, intptr_t video, intptr_t ui, intptr_t shadow,
                                         intptr_t effect, int rotation)>
        SetGameTextures{Library, "SetGameTextures"};
    static constexpr NativeFunction<void()> RenderMVD{Library, "RenderMVD"};
    static constexpr NativeFunction<void()> ClearAlphaTo1{Library, "ClearAlphaTo1"};

    // Tells about the Java object alone, not about the native library.
    bool isLoaded() const { return static_cast<bool>(java); }
    void Load()
    {
        java = JavaObject(JavaClassName);
        java.Call("loadLibrary");
    }
    void Dispose() { java.Dispose(); }

    // Doesn't use `Ask`, whose default of 0 could pass for a real version; -1 lies below every
    // version that `IrisSupport::Detect` compares with.
    int getRaApiVersion() const { return java ? java.Call<int>("getRaApiVersion") : -1; }
    bool isSupportSR() const { return Ask<bool>("isSupportSR"); }
    bool isSupportGameFrc() const { return Ask<bool>("isSupportGameFrc"); }
    bool isSupportGameFrcMode(int mode) const { return Ask<bool>("isSupportGameFrcMode", mode); }
    void turnOnGameFrc(int mode, int fps) const { Ask("turnOnGameFrc", mode, fps); }
    void turnOffGameFrc() const { Ask("turnOffGameFrc"); }
    void ClearPWGmvdSurface() const { Ask("ClearPWGmvdSurface"); }
    void setSRCmd(const std::string& json) const { Ask("setSRCmd", json); }
    void turnOnGameSR() const { Ask("turnOnGameSR"); }
    void turnOffGameSR() const { Ask("turnOffGameSR"); }

private:
    template <class R = void, class... A>
    R Ask(std::string_view method, const A&... args) const
    {
        // Without the object the result is `R()`: false for a bool, 0 for a number, and nothing at
        // all for void, which lets switches and questions share this one line.
        return java ? java.Call<R>(method, args...) : R();
    }

    JavaObject java;
};

}
