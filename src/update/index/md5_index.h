#pragma once

#include "core/containers/ordered_map.h"
#include "host/object/no_case.h"
#include "host/scene/routine.h"
#include "update/index/shared_text.h"

#include <string>

namespace Draxen::Update
{

using Md5ByPath = OrderedMap<SharedText, SharedText, NoCase, NoCase>;

int32_t ReadCount(BinaryReader& reader);  // of an index; throws for a negative one

/// The MD5s of files by path, and their file format: an int32 count, then for each a uint16 length, the UTF-8 path and the
/// MD5 as a text. An empty MD5 marks a file that is known but not present.
class Md5Index : public Shared
{
public:
    enum class EmptySums { Keep, Skip };

    static constexpr int EntriesPerFrame = 5000;

    Md5ByPath entries;
    bool isLoaded = false;
    bool isDirty = false;  // differs from its file
    bool isBeingRead = false;
    std::string readError;  // of the last `Read`; empty after a good one

    /// Adds the file's entries, up to a damaged one. Paths that would leave their folder are skipped.
    Routine Read(std::string filePath, EmptySums emptySums);
    void ReadBytes(std::string bytes);  // the same within the call; throws
    /// Replaces the file whole. Throws, and then stays dirty.
    void Write(const std::string& filePath, EmptySums emptySums);
    std::string ToBytes(EmptySums emptySums) const;

    void Set(const SharedText& path, SharedText md5);
    void Clear();

private:
    void ReadEntry(SharedTextReader& reader, EmptySums emptySums);
};

}
