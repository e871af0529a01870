/*
 * Each method passes its arguments unchanged to the matching call of KwolFileUtil, which gives
 * users of the FileIO interface access to packed files without any state kept between calls.
 */
#include "resources/bundles/dz_file_io.h"

#include "host/assets/packed_files.h"

namespace Draxen::Load
{

bool DZFileIO::Exists(const std::string& path)
{
    return KwolFileUtil::Exist(path);
}

std::optional<std::string> DZFileIO::ReadAllText(const std::string& path)
{
    return KwolFileUtil::ReadAllText(path);
}

std::optional<std::string> DZFileIO::ReadAllBytes(const std::string& path)
{
    return KwolFileUtil::ReadAllBytes(path);
}

// A file whose size can't be had counts as 0, the same as an empty one.
int64_t DZFileIO::GetFileSize(const std::string& path)
{
    return KwolFileUtil::GetFileSize(path).value_or(0);
}

int64_t DZFileIO::CopyFile(const std::string& sourcePath, int64_t sourceOffset, const std::string& targetPath,
                           int64_t targetOffset, int64_t size)
{
    return KwolFileUtil::DoFileCopy(sourcePath, sourceOffset, targetPath, targetOffset, size);
}

}
