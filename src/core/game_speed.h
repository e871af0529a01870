#pragma once

#include "core/names.h"
#include "host/object/ref.h"

namespace Draxen
{

/// How fast game time runs: `Time::timeScale`, which nobody else writes. Of those who ask for a speed the last one counts, so
/// a pause isn't undone by the end of a slow motion.
class GameSpeed
{
public:
    static void Ask(const Ref<Referable>& asker, float speed);  // whoever asks again keeps his place
    static void Withdraw(const Ref<Referable>& asker);
    static void Clear();
};

}
