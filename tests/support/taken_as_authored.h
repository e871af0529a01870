#pragma once

#include "core/engine/pooled_copy.h"
#include "host/scene/game_object.h"

/// Makes what a test has added to a pooled copy a part of it, as if its template had it.
inline void TakeAsAuthored(host::GameObject& copy)
{
    if (const auto notes = copy.GetComponent<Draxen::PooledCopy>()) host::DestroyNow(notes.Get());
    Draxen::PooledCopy::Note(copy);
}
