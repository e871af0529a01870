#pragma once

#include "resources/collect/serializer.h"

#include <memory>
#include <string_view>

namespace DZ::AssetCollect
{

/// Takes records in on the main thread and has other threads pass them on to a serializer.
class ColletorBase
{
public:
    std::string Project, Branch, Platform;

    ColletorBase();
    ~ColletorBase();

    /// Throws `std::logic_error` while it runs, without a serializer, and for a number of threads that isn't 1 to 16.
    void Start(std::string_view project, std::string_view branch, std::string_view platform,
               std::unique_ptr<Serialize::ISerializer> newSerializer, int threadCount);
    void Stop();  // what still waits then comes first after the next start
    int PendingCount() const;

protected:
    void Add(CollectInfo info);

    std::unique_ptr<Serialize::ISerializer> serializer;  // while it runs

private:
    struct Threads;

    std::unique_ptr<Threads> threads;
};

}
