/*
 * Keeps the speeds asked for and writes the one that counts to `Time::timeScale` after each
 * change.
 */
#include "core/game_speed.h"

#include "core/containers/requests.h"
#include "host/scene/time.h"

namespace Draxen
{

static Requests<float>& Speeds()
{
    static auto& speeds = *new Requests<float>(1);
    return speeds;
}

void GameSpeed::Ask(const Ref<Referable>& asker, float speed)
{
    // Negative speeds become 0, and so does NaN, which fails the comparison.
    Speeds().Ask(asker, speed > 0 ? speed : 0);
    Time::timeScale = Speeds().value();
}

void GameSpeed::Withdraw(const Ref<Referable>& asker)
{
    Speeds().Withdraw(asker);
    Time::timeScale = Speeds().value();
}

void GameSpeed::Clear()
{
    Speeds().Clear();
    Time::timeScale = 1;
}

}
