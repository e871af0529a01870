#pragma once

#include "core/binary.h"

#include <concepts>
#include <memory>
#include <string>
#include <string_view>

namespace Draxen::Update
{

/// A text that never changes, shared by its copies. Texts read from one file are parts of its bytes, which stay in memory as long
/// as any of them.
class SharedText
{
public:
    SharedText() = default;
    SharedText(const std::convertible_to<std::string_view> auto& text)
        : SharedText(std::make_shared<const std::string>(std::string_view(text)))
    {}
    SharedText(const std::shared_ptr<const std::string>& file, std::string_view part)
        : begin(file, part.data()), size(part.size())
    {}

    operator std::string_view() const { return {begin.get(), size}; }
    std::string ToString() const { return std::string(begin.get(), size); }
    bool empty() const { return size == 0; }

    friend bool operator==(const SharedText& a, const std::convertible_to<std::string_view> auto& b)
    {
        return std::string_view(a) == std::string_view(b);
    }

private:
    explicit SharedText(const std::shared_ptr<const std::string>& whole) : SharedText(whole, *whole) {}

    std::shared_ptr<const char> begin;
    size_t size = 0;
};

/// Reads a file whose texts are kept, without copying them.
class SharedTextReader : public BinaryReader
{
public:
    explicit SharedTextReader(std::string bytes) : SharedTextReader(std::make_shared<const std::string>(std::move(bytes))) {}

    SharedText Keep(std::string_view text) const { return {file, text}; }  // `text` has come from this reader
    /// All that was read since `remaining()` was `before`.
    SharedText KeepSince(size_t before) const
    {
        return Keep(std::string_view(*file).substr(file->size() - before, before - remaining()));
    }

private:
    explicit SharedTextReader(std::shared_ptr<const std::string> file) : BinaryReader(*file), file(std::move(file)) {}

    std::shared_ptr<const std::string> file;
};

}
