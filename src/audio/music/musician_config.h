#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::Musician
{

/// The numbers behind the instruments, which the scripts hand over.
class MusicianConfig : public Shared
{
public:
    static MusicianConfig& Inst();

    void Clear() { isReady = false; }

private:
    bool isReady = false;
};

}
