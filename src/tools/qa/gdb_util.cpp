/*
 * Finds the two programs for native debugging on an Android device, and starts and awaits
 * processes through Java. Both must be found for FindBinaries to succeed; a Java exception there
 * is logged and counts as failure.
 */
#include "tools/qa/gdb_util.h"

#include "core/game_log.h"
#include "core/putil.h"
#include "host/kits/java.h"
#include "platform/kit/rer_e3d.h"

namespace Draxen
{

static std::string FirstThatExists(std::initializer_list<std::string> paths)
{
    const auto found = std::ranges::find_if(paths, &Utility::PUtil::CheckFileExists);
    return found == paths.end() ? std::string() : *found;
}

bool GdbUtil::FindBinaries(std::string& gdbServer, std::string& gdbStub)
{
    gdbServer.clear();
    gdbStub.clear();
    try {
        const JavaObject activity = KrHubSdk::CurrentActivity();
        const auto libraries = activity.Call<JavaObject>("getApplicationInfo").Get<std::string>("nativeLibraryDir");
        const auto cache = activity.Call<JavaObject>("getCacheDir").Call<std::string>("toString");
        gdbServer = FirstThatExists({libraries + "/gdbserver", cache + "/gdbserver"});
        // The stub has a different file name in each place. If just one of the two programs is
        // found, its path stays set although the result is false.
        gdbStub = FirstThatExists({libraries + "/libgdbstub.so", cache + "/gdbstub"});
        if (!gdbServer.empty() && !gdbStub.empty()) return true;
        GameLog::LogWarning(Format("gdbserver and gdbstub were not found neither in {0} nor in {1}", libraries, cache));
    } catch (const JavaException& error) {
        GameLog::LogWarning(error.what());
    }
    return false;
}

JavaObject GdbUtil::SpawnProcess(const std::vector<std::string>& args)
{
    // ProcessBuilder runs the program named by the first argument without a shell, so spaces in an
    // argument need no quoting.
    return JavaObject("java.lang.ProcessBuilder", args).Call<JavaObject>("start");
}

void GdbUtil::Wait(const JavaObject& process)
{
    // Blocks the calling thread until the process ends; the exit code is dropped.
    process.Call<int>("waitFor");
}

}
