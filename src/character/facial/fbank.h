#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <optional>
#include <string>

namespace Draxen::FacialAnimation
{

/// A file of facial clips: a table of offsets and lengths, then the blobs. It is read whole when first needed.
class FBank
{
public:
    static constexpr std::string_view EXT_FBANK = ".fbank";

    std::string path;  // among the extra assets, without the extension

    bool TryInit();
    bool isOpen() const { return !rawData.empty(); }
    /// The blob of a table entry; none when the file, the entry or a part of the blob is missing.
    std::optional<std::string> ReadData(int index);
    void Close() { std::string().swap(rawData); }

    static void Describe(TypeBuilder<FBank>& t);

private:
    std::string rawData;
};

}
