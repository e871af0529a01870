/*
 * A back end whose controls pass straight to a video component, held from Begin until Stop.
 * Outside that time the controls do nothing and the queries give false or 0.
 */
#pragma once

#include "host/device/video_player.h"
#include "platform/videoplayer/tarn_player.h"

namespace Live::Engine::TarnPlayer
{

/// Plays through the engine's own video component, for hosts without the phone's players.
class TarnPlayerNotSupport : public TarnPlayer
{
public:
    using TarnPlayer::TarnPlayer;

    // clang-format off
    void Stop() override;
    void Pause() override { if (player) player->clip.Pause(); }
    void Resume() override { if (player) player->Play(); }
    // The fraction is of the whole length: 0.25 of a 60 second clip goes to second 15.
    void Seek(float fraction) override { if (player) player->clip.Seek(player->clip.length() * fraction); }
    void SetLoop(bool loop) override { if (player) player->clip.SetLoop(loop); }
    void SetSpeed(float speed) override { if (player) player->clip.SetSpeed(speed); }
    void MuteAudio(bool mute) override { if (player) player->clip.mute = mute; }
    void SetVolume(float volume) override { if (player) player->clip.volume = volume; }
    // clang-format on

    bool IsPlaying() override { return player && player->clip.playing(); }
    // The clip counts in seconds, so 1.5 becomes 1500, and the cast drops what is below a
    // millisecond.
    int GetCurrentTime() override { return player ? static_cast<int>(player->clip.time() * 1000) : 0; }
    int GetWholeTime() override { return player ? static_cast<int>(player->clip.length() * 1000) : 0; }
    int GetWidth() override { return player ? player->clip.width() : 0; }
    int GetHeight() override { return player ? player->clip.height() : 0; }
    void UpdateVideoTexture() override;

private:
    void Begin() override;
    Ref<RenderTexture> MakeTexture(std::string_view name);

    Ref<VideoPlayer> player;
    // The clip draws into the first, and the second is what the base class hands out as the frame.
    Ref<RenderTexture> original, copy;
};

}
