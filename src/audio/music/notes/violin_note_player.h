#pragma once

#include "audio/music/notes/normal_note_player.h"

namespace Draxen::Musician
{

/// Plays the bowed and wind instruments and the guitar. Its two play modes change the notes that follow them in the score.
class ViolinNotePlayer : public NormalNotePlayer
{
public:
    static constexpr int FADE_IN_PLAY_MODE = 3, HARD_JUMP_PLAY_MODE = 4;

    using NormalNotePlayer::NormalNotePlayer;

    void OnPlayModeChanged(int channel, int mode, bool isOn, int64_t) override
    {
        if (!HasChannel(channel)) return;
        if (mode == FADE_IN_PLAY_MODE) channelModes[channel].soft = isOn;
        if (mode == HARD_JUMP_PLAY_MODE) channelModes[channel].hardBow = isOn;
    }
};

}
