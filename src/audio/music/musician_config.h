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
    static bool RefreshTechResValid() { return false; }  // whether the instruments' own package is installed

    // each reads one table from the shared array
    void InitConfigMisc() {}
    void InitConfigBeatStrength() {}
    void InitConfigResMap(int instrumentType) {}
    void InitConfigNoteTail() {}

private:
    bool isReady = false;
};

}
