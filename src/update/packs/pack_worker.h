#pragma once

#include "host/object/object.h"
#include "update/background_job.h"
#include "update/dz_types.h"
#include "update/packs/res_list_info.h"

#include <atomic>
#include <optional>

namespace Draxen::Update
{

/// Moves and unpacks the files of packs on another thread. It stops at the first failure.
class PackWorker : public Shared
{
public:
    struct Failure {
        DzErrorCode code;
        std::string text;
    };

    /// Puts checked files in place: parts of packages by a move, archives by unpacking them below "res".
    static Held<PackWorker> Deploy(const PackFiles& files);
    /// Unpacks the entries whose file names match one of the patterns.
    static Held<PackWorker> Unzip(std::string archive, std::string folder, std::vector<std::string> patterns);

    bool isDone() const { return job->isDone(); }
    int64_t progress() const { return *bytesDone; }  // of a deploy, counted in the sizes of the downloads
    const std::optional<Failure>& failure() const { return job->result(); }

private:
    const std::shared_ptr<std::atomic<int64_t>> bytesDone = std::make_shared<std::atomic<int64_t>>(0);
    std::optional<BackgroundJob<std::optional<Failure>>> job;
};

}
