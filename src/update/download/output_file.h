#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

namespace Draxen::Request
{

/// A file that is written piece by piece. Every operation throws `std::system_error` when the disk refuses it.
class OutputFile
{
public:
    enum class Mode { Replace, Append };

    OutputFile(std::string path, Mode mode);  // makes the folder where it is missing
    ~OutputFile();                            // for files that are given up: a failure to close goes unnoticed
    OutputFile(const OutputFile&) = delete;

    void Write(std::string_view bytes);
    void Close();  // the last bytes reach the disk only now
    int64_t length() const { return length_; }

private:
    [[noreturn]] void Fail() const;

    const std::string path;
    std::FILE* file;
    int64_t length_ = 0;
};

}
