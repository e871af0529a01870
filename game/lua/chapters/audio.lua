-- Volumes, music, sounds, spoken lines and a performance. `./run --sound FILE` writes what is heard.

local instruments = require "game.instruments"

local chapter = {}

local INTERFACE_SOUND = 2
local QUEUE = 1                           -- what a line does among its equals
local PLAYED_TO_END, INTERRUPTED = 0, 4   -- why it has stopped

-- The second track has the sustain pedal down.
local SCORE = "t150 l8 o5 e d c d e e e4 d d d4 e g g4, t150 l2 o3 [2] c:g c:g [2][2] <g:>d c:g"

function chapter.open()
    local audio = Draxen.AppFacade.audioManager
    if not audio then return end
    audio:SetVolumeMain(1)
    audio:SetMusicVolume(0.8)
    audio:SetSoundVolume(1)
    audio:SetMusicianVolume(1)
    audio:SetChatVoiceVolume(1)
    instruments.configure(false)
end

local function crossFade()
    local bgm = Draxen.AppFacade.bgmManager
    tour.afterwards(function() bgm:StopBgm() end)
    bgm:PlayBgm("event:/Music/bgm_meadow", {}, Vector3(0, 0, 0))
    wait(1.5)
    bgm:PlayBgm("event:/Music/bgm_evening", {}, Vector3(0, 0, 0), false, 1)
    wait(1.5)
    tour.check(bgm:StopBgm(), "the second piece plays")
end

local function speak()
    local audio, reasons = Draxen.AppFacade.audioManager, {}
    local function say(line, priority)
        audio:PlayVoice(QUEUE, priority, dz.me.id, true, 1, "event:/People/" .. line, 0, function(why) reasons[line] = why end)
    end
    say("chatter", 1)
    wait(0.6)
    say("warning", 5)
    tour.checkEqual(reasons.chatter, INTERRUPTED, "why the chatter stopped")
    tour.checkEqual(tour.await("the warning's end", function() return reasons.warning end), PLAYED_TO_END, "why it stopped")
end

local function perform()
    local musicians = Draxen.AppFacade.musicianManager
    local piano = tour.check(musicians:CreateMusicianBind(instruments.PIANO, instruments.PIANO_SOUNDS, dz.me.id), "a piano")
    tour.afterwards(function() piano:Kill() end)
    local struck, hasEnded = {[0] = 0, 0}, false
    piano.playNoteAction = function(_, track) struck[track] = struck[track] + 1 end
    piano.stopPlayAction = function() hasEnded = true end
    tour.check(piano:LoadMMLCode(SCORE), "the score is loaded")
    tour.checkNear(musicians:GetMMLInfo(SCORE).duration, 3.2, 0.001, "its duration")
    piano:Play()
    tour.await("the score's end", function() return hasEnded end)
    tour.checkEqual(struck[0], 13, "the notes of the melody")
    tour.checkEqual(struck[1], 4, "the chords")
end

function chapter.play()
    local audio = Draxen.AppFacade.audioManager
    tour.check(audio:SyncLoadBankOfEvent(instruments.PIANO_SOUNDS .. "_01"), "the piano's bank is loaded")
    crossFade()
    tour.check(audio:PlayAudioAt("event:/UI/ui_button_confirm", Vector3(0, 0, 0), 0, nil, INTERFACE_SOUND) >= 0, "the button sounds")
    speak()
    perform()
    return "cross-faded the music, interrupted a spoken line, played two tracks on the piano"
end

return chapter
