/*
 * Asks a Java class about packaged files through static calls. The existence check logs a
 * JavaException and answers false, while CopyFile lets one through to its caller.
 */
#include "core/device/native_interface.h"

#include "core/game_log.h"
#include "host/kits/java.h"

namespace Draxen::Utility
{

constexpr char ClassName[] = "com.draxen.qz31.util.NativeInterface";

int NativeInterface::CopyFile(const std::string& from, const std::string& to)
{
    return JavaClass(ClassName).CallStatic<int>("copyFile", from, to);
}

bool NativeInterface::IsStreamingAssetsExists(const std::string& relPath)
{
    try {
        return JavaClass(ClassName).CallStatic<bool>("isAssetExists", relPath);
    } catch (const JavaException& error) {
        GameLog::Error("IsStreamingAssetsExists {0} error: {1}", relPath, error.what());
        return false;
    }
}

}
