/*
 * Splits a score at its commas, gives each text that isn't empty to a track player of its own and
 * drives these players together. Loading reuses the track objects of earlier scores. An update
 * passes the same time to the tracks, and their notes come back through the parent with the
 * channel added. The whole goes on playing until no track does.
 */
#include "audio/music/mml/multi_track_mml_player.h"

#include "core/text.h"

#include <algorithm>

namespace MusicianLib::MML
{

void MultiTrackMMLPlayer::MMLPlayerTrack::PlayNote(Note& note, int64_t timeTicks)
{
    if (!parent.muted) parent.PlayNote(note, channel, timeTicks);
}

void MultiTrackMMLPlayer::MMLPlayerTrack::OnPlayModeChanged(int mode, bool isOn, int64_t timeTicks)
{
    // Unlike notes, changes of mode pass while muted, so they still arrive during the silent
    // replay of `Seek`.
    parent.OnPlayModeChanged(channel, mode, isOn, timeTicks);
}

void MultiTrackMMLPlayer::LogError(const std::string& text)
{
    throw std::invalid_argument(text);
}

std::vector<std::string_view> MultiTrackMMLPlayer::SplitTracks(std::string_view text)
{
    std::vector<std::string_view> texts;
    // "a,,b" gives "a", "" and "b". The text behind the last comma is added even when empty, so
    // the result has at least one entry. The views point into the caller's text, which must
    // outlive them.
    for (size_t comma; (comma = text.find(',')) != text.npos; text.remove_prefix(comma + 1))
        texts.push_back(text.substr(0, comma));
    texts.push_back(text);
    return texts;
}

int MultiTrackMMLPlayer::LoadTracks(std::span<const std::string_view> texts, int maxTracks,
                                    const MMLPlayer::NoteAction& noteActOnLoad)
{
    if (maxTracks > 0 && std::ssize(texts) > maxTracks) {
        // This throws by default; the cut below is reached only when an override of `LogError`
        // returns.
        LogError(host::Format("Maximum number of tracks exceeded. Count: {0}, max: {1}", texts.size(), maxTracks));
        texts = texts.first(maxTracks);
    }
    // A shorter score leaves some tracks without a new text, and these would otherwise play their
    // old one.
    for (MMLPlayerTrack& track : tracks) track.Load({});

    int channel = 0;
    for (const std::string_view text : texts) {
        if (text.empty()) continue;
        // Empty texts take no channel: "a,,b" fills channels 0 and 1.
        if (channel == trackCount()) tracks.emplace_back(*this, channel);
        MMLPlayerTrack& track = tracks[channel++];
        track.noteActOnLoad = noteActOnLoad;
        track.Load(text);
        track.noteActOnLoad = nullptr;
        if (onlyMeasures) track.DropCommands();
    }
    return channel;
}

void MultiTrackMMLPlayer::Play(int64_t currentTimeTicks)
{
    // Without tracks, `none_of` in `CommonUpdate` would hold at once and report an end.
    if (Playing() || tracks.empty()) return;
    MusicPlayer::Play(currentTimeTicks);
    for (MMLPlayerTrack& track : tracks) track.Play(currentTimeTicks);
}

void MultiTrackMMLPlayer::Stop()
{
    for (MMLPlayerTrack& track : tracks) track.Stop();
    MusicPlayer::Stop();
}

void MultiTrackMMLPlayer::CommonUpdate(int64_t currentTimeTicks)
{
    if (!Playing()) return;
    for (MMLPlayerTrack& track : tracks) track.CommonUpdate(currentTimeTicks);
    MusicPlayer::CommonUpdate(currentTimeTicks);
    if (std::ranges::none_of(tracks, &MusicPlayer::Playing)) playToEnd();
}

void MultiTrackMMLPlayer::Seek(int64_t currentTimeTicks, int64_t positionTicks)
{
    // The start is put back so that now is the position. With 1000 as the time and 300 as the
    // position, the replay runs silently from 700 to 999, and a note due at 1000 is left for the
    // next update.
    ReplaySilently(currentTimeTicks - positionTicks, currentTimeTicks - 1);
}

int64_t MultiTrackMMLPlayer::DurationTicks() const
{
    int64_t longest = 0;
    for (const MMLPlayerTrack& track : tracks) longest = std::max(longest, track.DurationTicks());
    return longest;
}

void MultiTrackMMLPlayer::CalculateDuration()
{
    if (Playing()) return;
    for (MMLPlayerTrack& track : tracks) track.CalculateDuration();
}

void MultiTrackMMLPlayer::SetTempo(int tempo)
{
    for (MMLPlayerTrack& track : tracks) track.SetTempo(tempo);
}

void MultiTrackMMLPlayer::SetBeatTime(int down, int up, int level)
{
    for (MMLPlayerTrack& track : tracks) track.SetBeatTime(down, up, level);
}

}
