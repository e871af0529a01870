#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Draxen::Update
{

/// Names that are marked for the next start. Their file in the writable folder holds them joined by "|". Failures are thrown.
class MarkSet
{
public:
    explicit MarkSet(const char* fileName) : fileName(fileName) {}

    const std::vector<std::string>& names() const { return names_; }  // in the order of marking
    bool Contains(std::string_view name) const;
    bool IsSubsetOf(const MarkSet& other) const;
    std::string ToText() const;

    void Load();

    // These save the file, and change nothing when that fails. The first two go by what it holds, and return whether there was
    // something to do.
    bool Add(const std::string& name);
    bool Remove(const std::string& name);
    void Replace(std::vector<std::string> names);

private:
    const char* const fileName;
    std::vector<std::string> names_;
};

}
