/*
 * Small helpers around download tasks: result names for the log, the counter of free requests, and
 * the local path and sort order of a task. `GetToken` lowers the counter and `ReleaseToken` raises
 * it, so each token taken has to be given back once.
 */
#include "update/download/download_task.h"

#include "core/game_log.h"
#include "core/putil.h"
#include "core/text.h"

namespace Draxen::Update
{

std::string_view NameOf(DownloadResult result)
{
    // In the order of the enumerators, since the value is the index here.
    constexpr std::string_view Names[] = {"None",
                                          "Success",
                                          "Error",
                                          "ErrorSize",
                                          "ErrorMD5",
                                          "Stop",
                                          "NetworkLost",
                                          "SpaceNotEnough",
                                          "NetworkChanged",
                                          "Restart",
                                          "DisableCellarDownload"};
    return Names[static_cast<size_t>(result)];
}

void RequestTokens::SetSpeed(int speedType, DownloadState state)
{
    constexpr const char* StateNames[] = {"None", "Downloading", "Error", "Stop", "Finish"};
    // Setting the speed overwrites the counter and would forget tokens that are still out, so a
    // started download is refused.
    if (state != DownloadState::None)
        GameLog::DevError("SetSpeed Error, invalid download state {0}", StateNames[static_cast<size_t>(state)]);
    else if (speedType == NormalSpeed || speedType == LowSpeed)
        tokenCount = speedType == LowSpeed ? LowRequestToken : NormalRequestToken;
    else
        GameLog::DevError("SetSpeed Error, invalid speedType {0}", speedType);
}

bool RequestTokens::GetToken()
{
    if (tokenCount < 1) return false;
    --tokenCount;
    return true;
}

void RequestTokens::ReleaseToken()
{
    // The cap is 3 at either speed: a release with 3 free counts to 4, is logged, and is set back
    // to 3.
    if (++tokenCount <= NormalRequestToken) return;
    GameLog::Error("{0}.ReleaseToken error, token count > max token count {1}", manager, tokenCount);
    tokenCount = NormalRequestToken;
}

std::string DownloadTask::LocalFilePath() const
{
    std::string path = Replace(filePath, Utility::PUtil::persistentDataPath(), "");
    // One separator is left in front once the folder is cut off; without it the path is relative.
    if (path.starts_with('/') || path.starts_with('\\')) path.erase(0, 1);
    return path;
}

int DownloadTask::Comparison(const DownloadTask& x, const DownloadTask& y)
{
    if (const int order = x.fileUrl.compare(y.fileUrl)) return order;
    // Whole files have offset -1 and so come before the ranges of the same address.
    return x.offset < y.offset ? -1 : x.offset > y.offset;
}

}
