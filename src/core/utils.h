#pragma once

#include "core/file_io.h"
#include "core/kernel_library.h"

#include <string>
#include <string_view>

namespace DZ::Utils
{
using namespace host;

/// Hashes, signatures, ciphers, addresses and deletions that the whole client shares. Hashes are lower-case hexadecimal.
class Utils : public Draxen::KernelLibrary
{
public:
    using FileIO = Draxen::VirtualFileSystem::FileIO;

    static std::string GetMD5(std::string_view bytes);
    static std::string GetMD5Bytes(std::string_view bytes);                          // the 16 bytes themselves
    static std::string GetFileMD5(const std::string& filePath);                      // empty for a missing file
    static std::string GetFileMD5Ex(const std::string& filePath, int tryCount = 3);  // empty after as many failures
    static std::string HMAC_SHA256(std::string_view key, std::string_view value);
    static std::string SHA256WithRsa(std::string_view privateXmlKey, std::string_view content);  // Base64

    // Base64 of the enciphered text, and back.
    static std::string EncryptContent(std::string_view content, std::string_view key, std::string_view IV);
    static std::string DecryptContent(std::string_view content, std::string_view key, std::string_view IV);

    static std::string UrlEncode(std::string_view source);
    static std::string streamingAssetsUrl();

    static void DeletePath(const std::string& path);  // a file, or a folder with everything in it
    /// Blocks two seconds after each failure and throws when the path still exists after the last.
    static void DeletePathEx(const std::string& path, int maxRetryCount = 3);

    static void SetFileIO(Held<FileIO> io);
    /// How the native logic library reads files. The bytes stay until the next call; none for a missing file.
    static const void* ReadFileContentForC(const char* fileName, int32_t* size);

    static void SetTimeScale(float scale);

    static bool GetDisableUpdate() { return false; }
    static void SetDisableUpdateGame(bool disable);
    static std::string GetFlagPath();
    static void CreateFlag();
    static void ClearFlag();

    // Channels of desktop builds. A phone has none.
    static std::string GetPCChannelID(std::string_view key, std::string_view IV) { return "channel_not_init"; }
    static bool Is360PCChannel();
    static bool IsAliYunGame();
    static void ClearAliYunGamePatchFlag();
    static void Launch360Game(const std::string& url);  // opens the address, as there is no launcher

    static void Describe(TypeBuilder<Utils>& t);
};

}
