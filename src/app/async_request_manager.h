#pragma once

#include "app/base_manager.h"

namespace Draxen::Load
{
class AsyncRequest;
}

namespace Draxen::Manager
{

/// Updates every started request until it is done, and starts no more than three in one frame.
class AsyncRequestManager : public DZ::Core::BaseManager
{
public:
    using AsyncRequest = Load::AsyncRequest;

    static constexpr int MAX_REQUEST_PER_FRAME = 3;

    /// Starts it now or in a later frame. The answer is what a routine waits for.
    Held<AsyncRequest> StartRequest(const Held<AsyncRequest>& request);
    void HoldRequest(const Held<AsyncRequest>& request);  // updates it from the next frame on
    void StopRequest(const Held<AsyncRequest>& request);  // forgets it unless somebody waits for it

    void CommonUpdate() override;
    void CommonLateUpdate() override;

    static void Describe(TypeBuilder<AsyncRequestManager>& t);

private:
    using Requests = std::vector<Held<AsyncRequest>>;

    Requests requests;         // one that is stopped while they are updated leaves an empty place
    Requests newRequests;      // join the others in the next update
    Requests toStartRequests;  // beyond the limit of their frame
    int currentFrameRequestCount = 0;
};

}
