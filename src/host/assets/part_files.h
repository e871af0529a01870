#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

/// One long log in numbered files of limited size ("res_base_0.dz", "res_base_1.dz"). It grows at its end only, so what is
/// written keeps its place, and reads may come from any thread. Failures throw `std::system_error`.
class PartFiles
{
public:
    enum class Opening { Read, Write, Create };  // `Create` empties what is there

    PartFiles(std::string base, std::string suffix, Opening opening, uint64_t partSize);
    ~PartFiles();
    PartFiles(const PartFiles&) = delete;

    uint64_t size() const { return size_; }
    bool endsEarly() const { return endsEarly_; }  // there is a further part that does not continue the last one
    /// The size at the last `Flush`, by whichever process. No crash leaves less than this.
    uint64_t promisedSize() const { return promisedSize_; }
    std::string PathAt(uint64_t offset) const;

    /// Returns the number of bytes read: fewer at the end, and when a part is damaged.
    size_t Read(uint64_t offset, char* to, size_t length) const;

    void Append(std::string_view bytes);
    void Cut(uint64_t size);
    void Flush();

    /// Puts parts written with a suffix in the place of those without. `FinishReplacing` completes it after a crash.
    void ReplaceOriginals();
    static void FinishReplacing(const std::string& base, const std::string& suffix);

    static void Remove(const std::string& base, size_t firstNumber, const std::string& suffix);
    static std::string PartPath(const std::string& base, size_t number, const std::string& suffix = "");
    static uint32_t Version(const std::string& base);  // 0 when the first part is missing or no part

private:
    struct Part {
        int file;
        uint64_t start, length;
    };
    Part PartAt(uint64_t offset) const;
    bool OpenPart(Opening opening);
    void AddPart();

    std::string base, suffix;
    uint64_t partSize, size_ = 0;
    uint64_t flushed = 0;  // up to here, all is known to be on the disk
    uint64_t promisedSize_ = 0;
    bool endsEarly_ = false;
    std::vector<Part> parts;
    mutable std::mutex partsLock;  // for the list; reading a file needs none
};

}
