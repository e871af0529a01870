/*
 * Keeps what a runner shares with its owner: the type taken at construction, and the final result.
 */
#include "update/download/download_runner.h"

#include "update/download/download_proxy_request.h"

namespace Draxen::Update
{

DownloadRunner::DownloadRunner(DownloadProxyRequest& owner) : handler(&owner), type(owner.type) {}

void DownloadRunner::Complete(DownloadResult result)
{
    IsComplete = true;
    resultCode = result;
}

}
