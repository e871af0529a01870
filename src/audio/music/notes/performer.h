#pragma once

#include "audio/music/mml/note.h"
#include "audio/music/notes/instrument.h"
#include "host/maths/vectors.h"

#include <string>

namespace Draxen::Musician
{

using MusicianLib::Note;
using MusicianLib::Pitch;

/// What the notes of one performance have in common: the instrument, its sounds, and where and how loud it is played.
struct Performer {
    int GetFinalStep(const Pitch& pitch) const { return pitch.GetStep() + settings->NOTE_OFFSET; }
    bool NoteIsAvalid(const Pitch& pitch) const;
    std::optional<int> SampleOf(const Pitch& pitch) const;  // none outside the sample map

    std::shared_ptr<const MusicianSettings> settings;
    int instrumentType = -1;
    const Instrument* instrument = nullptr;  // null for an unknown id
    std::string instruEventPath;
    int resMapId = -1;                           // map 1 stands in for one that isn't loaded
    std::vector<std::pair<int, int>> validArea;  // lowest and highest final steps that it can play; empty for all

    Vector3 position;
    bool isBindToEntity = false;
    float volume = 1;
    bool needTechRes = false;  // a note has wanted a sound of the optional package
};

}
