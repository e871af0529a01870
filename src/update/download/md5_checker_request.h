#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

#include <string>

namespace Draxen::Request
{

/// Checks one file after the other on the main thread, a block each frame. Read errors are thrown.
class MD5CheckerRequest : public Shared
{
public:
    std::string FilePath, TargetMD5;
    std::string FileMD5;  // empty until the whole file was read
    bool IsEqual = false, IsDone = false;
    float Progress = 0;
    int64_t FileSize = 0, ProcessedSize = 0;

    // An empty file has no sum here, and matches nothing.
    Routine StartCheck(std::string filePath, std::string targetMD5);
    Routine MD5Sum(std::string filePath) { return StartCheck(std::move(filePath), ""); }

    void StartCheckSync(std::string filePath, std::string targetMD5);  // at once, without progress
    void Stop() { isAborted = true; }
    void Reset();
    void Dispose() {}  // no buffer outlasts a check

private:
    bool Begin(std::string filePath, std::string targetMD5);
    void Finish(std::string md5);

    bool isAborted = false;
};

}
