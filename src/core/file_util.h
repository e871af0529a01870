#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Draxen::Utility
{

/// Whole files, with retries a second apart that block the calling thread. Paths and contents may come from any thread.
class FileUtil
{
public:
    // None for a missing file and for one that three attempts could not read. An empty file is no content, but a text.
    static std::optional<std::string> ReadFile(const std::string& filePath);
    static std::optional<std::string> ReadText(const std::string& filePath);

    // False after three attempts; the old content then stays. The bytes need a path with a folder.
    static bool WriteFile(const std::string& filePath, std::string_view data);
    static bool WriteText(const std::string& filePath, std::string_view text);

    static std::string GetFullDirectory(const std::string& fullPath);
    static bool CreateDirectory(const std::string& directory);
    static void CreateParentDirectory(const std::string& path);
    static void MoveFile(const std::string& fromPath, const std::string& toPath, bool overwrite);
    static int64_t GetFileSize(const std::string& filePath);        // 0 for a missing one
    static int64_t GetDirectoryLength(const std::string& dirPath);  // with all below it

    // Copies a file that came with the application, as a text, or byte for byte with an answer.
    static Routine CopyBuiltinFile(std::string from, std::string to);
    static Routine CopyBuiltinFile(std::string from, std::string to, Callback<void(bool)> callback);

    /// Forgets what updates have written, so that the next start begins again.
    static Routine ClearAllLocalData(bool fullClear, bool needUnload);

    // CBC mode with PKCS #7 padding. Key and vector are the bytes of the texts.
    static std::string AESDecrypt(std::string_view rawBytes, std::string_view Key, std::string_view IV);
    static std::string AESEncrypt(std::string_view rawBytes, std::string_view Key, std::string_view IV);
};

}
