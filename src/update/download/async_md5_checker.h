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

    AsyncMD5Checker(std::string filePath, std::string targetMD5) : filePath(std::move(filePath)), targetMD5(std::move(targetMD5))
    {}

    static std::shared_ptr<AsyncMD5Checker> StartCheck(std::string filePath, std::string targetMD5,
                                                       int64_t largestAtOnce = AsyncCheckMinSize);
    /// Aborts the running check, which ends as not equal, and drops the waiting ones, which are never done. Blocks until then.
    static void StopCheck();

    const std::string filePath, targetMD5;

    bool IsDone() const { return isDone; }
    bool IsEqual() const { return isDone && isEqual; }

private:
    static void CheckMD5Thread();
    void Check();

    bool isEqual = false;
    std::atomic<bool> isDone = false;  // written last
};

}
