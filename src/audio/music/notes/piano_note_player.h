#pragma once

#include "audio/music/notes/normal_note_player.h"

#include <deque>

namespace Draxen::Musician
{

/// Plays the piano, with two pedals for each track. The soft one changes the notes that follow it in the score; the sustain
/// pedal, from its own time on, keeps notes sounding past their end.
class PianoNotePlayer : public NormalNotePlayer
{
public:
    static constexpr int SOFT_PLAY_MODE = 1, SUSTAIN_PLAY_MODE = 2;

    using NormalNotePlayer::NormalNotePlayer;

    void Reset(int channelCount) override;
    void Stop() override;
    void OnPlayModeChanged(int channel, int mode, bool isOn, int64_t timeTicks) override;

private:
    struct SustainPedal {
        bool isDown = false;
        std::deque<InstrumentNote> notes;  // oldest first

        void Lift();
    };

    void EndNote(const InstrumentNote& note) override;
    void DoPlayModeChange(int channel, int mode, bool isOn) override;
    void CheckNoteCntOverhead() override;

    std::vector<SustainPedal> pedals;  // by channel
};

}
