/*
 * The link between a batch and the code that fetches it. Derived runners implement start, stop and
 * size, while the end is read from two public fields, which `Complete` sets together.
 */
#pragma once

#include "update/download/download_task.h"

namespace Draxen::Update
{

class DownloadProxyRequest;

/// Fetches the files of one `DownloadProxyRequest`, and tells it of each that has arrived.
class DownloadRunner : public Shared
{
public:
    bool IsComplete = false;
    DownloadResult resultCode = DownloadResult::None;

    virtual void Start() = 0;
    virtual void Tick() {}
    virtual void Stop(DownloadResult reason) = 0;

    virtual int64_t GetDownloadSize() const = 0;
    virtual bool IsCheckingFile(bool lastRequest) const { return false; }
    virtual bool IsAllCheckingFile() const { return false; }

protected:
    explicit DownloadRunner(DownloadProxyRequest& owner);

    void Complete(DownloadResult result);

    const Ref<DownloadProxyRequest> handler;
    // Copied at construction, so a later change of the owner's type does not reach the runner.
    const DownloadType type;
};

}
