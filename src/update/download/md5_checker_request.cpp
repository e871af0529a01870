/*
 * Compares the MD5 of a file with an expected one and leaves the outcome in public fields. Both
 * kinds of check pass through `Begin`, which clears the previous outcome, and `Finish`, which
 * compares. In between, the routine hashes one block a frame, and the synchronous check the whole
 * file.
 */
#include "update/download/md5_checker_request.h"

#include "core/game_log.h"
#include "core/putil.h"
#include "host/object/no_case.h"
#include "update/download/file_digest.h"

namespace Draxen::Request
{

Routine MD5CheckerRequest::StartCheck(std::string filePath, std::string targetMD5)
{
    if (!Begin(std::move(filePath), std::move(targetMD5))) co_return;
    FileDigest digest(FilePath);
    FileSize = digest.size();
    // Ending here also keeps the division for `Progress` away from zero.
    IsDone = FileSize == 0;

    while (!IsDone) {
        const bool hasMore = digest.ReadBlock();
        ProcessedSize = digest.processed();
        Progress = static_cast<float>(ProcessedSize) / static_cast<float>(digest.size());
        if (!hasMore) {
            Finish(digest.Finish());
            co_return;
        }
        co_await NextFrame{};
        // Looked at after the pause, so a stop takes effect before the next block and leaves the
        // check done but not equal.
        if (isAborted) {
            IsDone = true;
            GameLog::Debug("AsyncMD5Checker.Check isAborted");
        }
    }
}

void MD5CheckerRequest::StartCheckSync(std::string filePath, std::string targetMD5)
{
    if (Begin(std::move(filePath), std::move(targetMD5))) Finish(Crypto::ToHex(Md5::OfFile(FilePath)));
}

void MD5CheckerRequest::Reset()
{
    FilePath = TargetMD5 = FileMD5 = "";
    IsEqual = IsDone = isAborted = false;
    Progress = 0;
    FileSize = ProcessedSize = 0;
}

/// Returns whether there is a file to read.
bool MD5CheckerRequest::Begin(std::string filePath, std::string targetMD5)
{
    // This also clears an earlier `Stop`, which therefore acts only on a check that has begun.
    Reset();
    FilePath = std::move(filePath);
    TargetMD5 = std::move(targetMD5);
    IsDone = !Utility::PUtil::CheckFileExists(FilePath);
    return !IsDone;
}

void MD5CheckerRequest::Finish(std::string md5)
{
    FileMD5 = std::move(md5);
    IsDone = true;
    // The computed digits are lower-case, the expected ones may be either.
    IsEqual = NoCase::Equal(FileMD5, TargetMD5);
}

}
