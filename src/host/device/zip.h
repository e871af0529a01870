#pragma once

#include <string>

namespace host
{

/// Writes an archive that holds one file. Throws `CompressionError`.
void WriteZip(const std::string& zipPath, const std::string& filePath, const std::string& entryName);

}
