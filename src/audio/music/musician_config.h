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
    static bool RefreshTechResValid()
    {
        return false;
    }  // TODO(audio/music): tell whether the instruments' own package is installed

    // each reads one table from the shared array
    void InitConfigMisc() {}                      // TODO(audio/music): read the table
    void InitConfigBeatStrength() {}              // TODO(audio/music): read the table
    void InitConfigResMap(int instrumentType) {}  // TODO(audio/music): read the table
    void InitConfigNoteTail() {}                  // TODO(audio/music): read the table

private:
    bool isReady = false;
};

}
