/*
 * Adds the pedals to the base player. When `Update` ends a note whose channel has its sustain
 * pedal down, `EndNote` keeps it sounding in that pedal's queue; lifting the pedal, `Stop` or the
 * limit on notes lets it go.
 */
#include "audio/music/notes/piano_note_player.h"

namespace Draxen::Musician
{

void PianoNotePlayer::SustainPedal::Lift()
{
    isDown = false;
    for (const InstrumentNote& note : notes) note.Stop();
    notes.clear();
}

void PianoNotePlayer::Reset(int channelCount)
{
    // The base calls the virtual `Stop`, which lifts the old pedals before their number changes.
    NormalNotePlayer::Reset(channelCount);
    pedals.resize(channelCount);
}

void PianoNotePlayer::Stop()
{
    NormalNotePlayer::Stop();
    for (SustainPedal& pedal : pedals) pedal.Lift();
}

void PianoNotePlayer::OnPlayModeChanged(int channel, int mode, bool isOn, int64_t timeTicks)
{
    if (!HasChannel(channel)) return;
    // Notes are made ahead of their time, so the soft pedal has to act on the next ones at once,
    // while the sustain pedal waits in the queue for its own time.
    if (mode == SOFT_PLAY_MODE) channelModes[channel].soft = isOn;
    if (mode == SUSTAIN_PLAY_MODE) QueuePlayModeChange(channel, mode, isOn, timeTicks);
}

void PianoNotePlayer::DoPlayModeChange(int channel, int, bool isOn)
{
    if (isOn)
        pedals[channel].isDown = true;
    else
        pedals[channel].Lift();
}

void PianoNotePlayer::EndNote(const InstrumentNote& note)
{
    if (HasChannel(note.channel) && pedals[note.channel].isDown)
        pedals[note.channel].notes.push_back(note);
    else
        NormalNotePlayer::EndNote(note);
}

/// Fades out the oldest sustained notes, of each channel in turn. Notes within their length are never cut.
void PianoNotePlayer::CheckNoteCntOverhead()
{
    const MusicianSettings& settings = *performer.settings;
    int64_t sustained = 0;
    for (const SustainPedal& pedal : pedals) sustained += std::ssize(pedal.notes);
    // With 10 notes playing, 6 sustained and a threshold of 12, four have to go. The surplus can't
    // exceed the sustained notes, or the loop below would never end.
    int64_t surplus = std::min(std::ssize(playingNotes) + sustained - settings.NOTE_CNT_CTRL_THRESHOLD, sustained);

    const auto tail = settings.NOTE_TAIL_TIME_MAP.find(performer.instrumentType);
    const float longestTail = tail == settings.NOTE_TAIL_TIME_MAP.end() ? 0 : tail->second;
    for (size_t channel = 0; surplus > 0; channel = (channel + 1) % pedals.size()) {
        std::deque<InstrumentNote>& notes = pedals[channel].notes;
        if (notes.empty()) continue;
        // The shorter tail has to be set before the stop starts the fade.
        notes.front().SetNoteTailLen(settings.FAST_FADE_MIN, longestTail, settings);
        notes.front().Stop();
        notes.pop_front();
        --surplus;
    }
}

}
