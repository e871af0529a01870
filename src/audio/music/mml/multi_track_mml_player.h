#pragma once

#include "audio/music/mml/mml_player.h"

#include <deque>
#include <span>

namespace MusicianLib::MML
{

/// Plays a score of several tracks, which commas keep apart. They start together, and each keeps its own tempo.
/// A track's place among those that aren't empty is its channel.
class MultiTrackMMLPlayer : public MusicPlayer
{
public:
    MultiTrackMMLPlayer() = default;
    MultiTrackMMLPlayer(const MultiTrackMMLPlayer&) = delete;

    void Load(std::string_view text) override { LoadTracks(SplitTracks(text), 0); }
    static std::vector<std::string_view> SplitTracks(std::string_view text);
    /// Only the first `maxTracks` texts count, or all for 0. Returns how many of them weren't empty.
    int LoadTracks(std::span<const std::string_view> texts, int maxTracks, const MMLPlayer::NoteAction& noteActOnLoad = {});

    bool onlyMeasures = false;  // loading keeps nothing to play, so each track uses the memory of the one before

    void Play(int64_t currentTimeTicks) override;
    void Stop() override;
    void CommonUpdate(int64_t currentTimeTicks) override;
    void Seek(int64_t currentTimeTicks, int64_t positionTicks) override;  // a note right at the position still sounds
    virtual void playToEnd() { Stop(); }                                  // the last track has ended by itself

    int64_t DurationTicks() const override;
    void CalculateDuration();  // after a change of tempo; not while it plays
    void SetTempo(int tempo);  // the tracks' own commands still count
    void SetBeatTime(int down, int up, int level);

    int trackCount() const { return static_cast<int>(tracks.size()); }  // with those that a longer score has left empty
    const MMLPlayer& track(int channel) const { return tracks.at(channel); }

protected:
    virtual void PlayNote(Note& note, int channel, int64_t timeTicks) = 0;
    virtual void OnPlayModeChanged(int channel, int mode, bool isOn, int64_t timeTicks) {}
    virtual float GetStrengthRate(int level, VolStrength strength) const { return 1; }
    virtual void LogError(const std::string& text);  // throws

private:
    class MMLPlayerTrack final : public MMLPlayer
    {
    public:
        MMLPlayerTrack(MultiTrackMMLPlayer& parent, int channel) : parent(parent), channel(channel) {}

    private:
        void PlayNote(Note& note, int64_t timeTicks) override;
        void OnPlayModeChanged(int mode, bool isOn, int64_t timeTicks) override;
        float GetStrengthRate(int level, VolStrength strength) const override { return parent.GetStrengthRate(level, strength); }

        MultiTrackMMLPlayer& parent;
        const int channel;
    };

    std::deque<MMLPlayerTrack> tracks;
};

}
