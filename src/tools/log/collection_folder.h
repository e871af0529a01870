#pragma once

#include <string>
#include <string_view>

namespace Draxen::Manager
{

/// A folder of text records on their way to the developers' collection service. File errors are thrown.
class CollectionFolder
{
public:
    CollectionFolder(std::string_view directoryName, std::string_view filePrefix)
        : directoryName(directoryName), filePrefix(filePrefix)
    {}

    void Upload(std::string_view text);  // as a new file, in the background; the first call deletes what earlier runs left

private:
    void Prepare();
    std::string NewFileName() const;

    const std::string directoryName, filePrefix;
    std::string path;  // empty until it is prepared
};

}
