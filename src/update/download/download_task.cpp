#include "update/download/download_task.h"

#include "core/putil.h"
#include "core/text.h"

namespace Draxen::Update
{

std::string_view NameOf(DownloadResult result)
{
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

std::string DownloadTask::LocalFilePath() const
{
    std::string path = Replace(filePath, Utility::PUtil::persistentDataPath(), "");
    if (path.starts_with('/') || path.starts_with('\\')) path.erase(0, 1);
    return path;
}

int DownloadTask::Comparison(const DownloadTask& x, const DownloadTask& y)
{
    if (const int order = x.fileUrl.compare(y.fileUrl)) return order;
    return x.offset < y.offset ? -1 : x.offset > y.offset;
}

}
