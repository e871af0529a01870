/*
 * Lets askers override the frame rate and restores the scripts' own rate once none is left.
 */
#include "core/frame_rate.h"

#include "core/containers/requests.h"
#include "host/scene/application.h"

#include <optional>

namespace Draxen
{

static int ofScripts = -1, applied = -1;

static Requests<std::optional<int>>& Rates()
{
    static auto& rates = *new Requests<std::optional<int>>;
    return rates;
}

// If scripts set 30 and somebody asks for 60, 30 is kept in `ofScripts` and returns after
// `Withdraw`.
static void Apply()
{
    if (Application::targetFrameRate != applied) ofScripts = Application::targetFrameRate;  // they have written it meanwhile
    Application::targetFrameRate = applied = Rates().value().value_or(ofScripts);
}

void FrameRate::Ask(const Ref<Referable>& asker, int rate)
{
    Rates().Ask(asker, rate);
    Apply();
}

void FrameRate::Withdraw(const Ref<Referable>& asker)
{
    Rates().Withdraw(asker);
    Apply();
}

}
