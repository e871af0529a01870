#include "audio/music/musician_config.h"

namespace Draxen::Musician
{

MusicianConfig& MusicianConfig::Inst()
{
    static const Held<MusicianConfig> config = Make<MusicianConfig>();
    return *config;
}

}
