#pragma once

#include "app/base_manager.h"

#include <memory>
#include <string>

namespace Draxen::Manager
{

/// Posts the scripts' log records to a collection service, one after the other on a worker.
class TolvaneLogManager : public DZ::Core::BaseManager
{
public:
    void Init() override;
    void Destroy() override;  // records that still wait are not sent

    void SendClientLog(std::string_view logHead, std::string_view data, std::string url, std::string contentType);
    std::string SendClientLogSync(std::string_view, std::string_view, std::string_view, std::string_view) { return {}; }

    static void Describe(TypeBuilder<TolvaneLogManager>& t);

private:
    class Queue;
    std::shared_ptr<Queue> queue;  // shared with the worker, which may outlive the manager
};

}
