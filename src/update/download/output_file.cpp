/*
 * Wraps a C file so that a refused open, write or close becomes an exception with `errno` and the
 * path. The length of a resumed file includes what was there before.
 */
#include "update/download/output_file.h"

#include <cerrno>
#include <filesystem>
#include <system_error>

namespace Draxen::Request
{

namespace fs = std::filesystem;

OutputFile::OutputFile(std::string filePath, Mode mode) : path(std::move(filePath))
{
    if (mode == Mode::Append) length_ = static_cast<int64_t>(fs::file_size(path));
    const char* how = mode == Mode::Append ? "abe" : "wbe";
    file = std::fopen(path.c_str(), how);
    // The folder is made only after opening has failed for want of it, then the file is tried once
    // more.
    if (!file && errno == ENOENT) {
        fs::create_directories(fs::path(path).parent_path());
        file = std::fopen(path.c_str(), how);
    }
    if (!file) Fail();
}

OutputFile::~OutputFile()
{
    if (file) std::fclose(file);
}

void OutputFile::Write(std::string_view bytes)
{
    if (std::fwrite(bytes.data(), 1, bytes.size(), file) != bytes.size()) Fail();
    length_ += std::ssize(bytes);
}

void OutputFile::Close()
{
    // Emptied first, since `fclose` ends the stream even when it fails, and the destructor must
    // not close it again.
    if (std::fclose(std::exchange(file, nullptr)) != 0) Fail();
}

void OutputFile::Fail() const
{
    throw std::system_error(errno, std::generic_category(), path);
}

}
