/*
 * Puts the review kit behind a manager object whose two review methods are also described to the
 * host's type system. Calls go straight on to the static `RodAdu`; the object itself only
 * remembers whether it has been initialised.
 */
#include "platform/review/env_manager.h"

#include "host/object/describe.h"
#include "platform/review/rod_adu.h"

namespace Draxen::Manager
{

using RodADU::RodAdu;

void EnvManager::InitSdk(std::string_view gameId, std::string_view secretKey)
{
    // `exchange` tests and sets the flag in one step; further calls return here until `Destroy`
    // resets it.
    if (std::exchange(isInited, true)) return;
    RodAdu::InitSdk(gameId, secretKey);
    OpenLog(isOpenLog);
}

void EnvManager::Destroy()
{
    isInited = false;
    RodAdu::Clear();
}

void EnvManager::OpenLog(bool isOn)
{
    RodAdu::setSwitch("openLog", isOn);
}

int EnvManager::ReviewNickname(std::string_view name)
{
    return RodAdu::ReviewNickname(name);
}

int EnvManager::ReviewWord(std::string_view word, std::string_view level, std::string_view channel)
{
    return RodAdu::ReviewWord(word, level, channel);
}

void EnvManager::Describe(TypeBuilder<EnvManager>& t)
{
    t.Name("Draxen.Manager.EnvManager").Base<DZ::Core::BaseManager>();
    t.Method("ReviewNickname", &EnvManager::ReviewNickname);
    t.Method("ReviewWord", &EnvManager::ReviewWord);
}

static const Registered<EnvManager> registered;

}
