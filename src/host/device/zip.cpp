#include "host/device/zip.h"

#include "host/device/compression.h"

#include <zip.h>

namespace host
{

void WriteZip(const std::string& zipPath, const std::string& filePath, const std::string& entryName)
{
    int code = 0;
    zip_t* zip = zip_open(zipPath.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (!zip) throw CompressionError("can't write " + zipPath + ", code " + std::to_string(code));

    zip_source_t* source = zip_source_file(zip, filePath.c_str(), 0, -1);
    const bool isAdded = source && zip_file_add(zip, entryName.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0;
    if (source && !isAdded) zip_source_free(source);
    if (isAdded && zip_close(zip) == 0) return;

    const std::string reason = zip_strerror(zip);
    zip_discard(zip);
    throw CompressionError(zipPath + ": " + reason);
}

}
