#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

namespace Draxen::Request
{

/// Compares a file's MD5 with the expected one: a small file at once, large ones in turn on a worker.
class AsyncMD5Checker
{
public:
    static constexpr int64_t AsyncCheckMinSize = 10485760;

    AsyncMD5Checker(std::string filePath, std::string targetMD5, bool syncs)
        : filePath(std::move(filePath)), targetMD5(std::move(targetMD5)), syncs(syncs)
    {}

    /// `syncs` has the worker take a file of any size, and wait until the right content is on the disk.
    static std::shared_ptr<AsyncMD5Checker> StartCheck(std::string filePath, std::string targetMD5, bool syncs = false);
    /// Aborts the running check, which ends as not equal, and drops the waiting ones, which are never done. Blocks until then.
    static void StopCheck();

    const std::string filePath, targetMD5;

    bool IsDone() const { return isDone; }
    bool IsEqual() const { return isDone && isEqual; }

private:
    static void CheckMD5Thread();
    void Check();

    const bool syncs;
    bool isEqual = false;
    std::atomic<bool> isDone = false;  // written last
};

}
