-- Volumes, music, sounds, spoken lines, a score and its performance. `./run --sound FILE` writes what is heard.

local instruments = require "game.instruments"

local chapter = {title = "Sounds"}

local INTERFACE_SOUND = 2
local QUEUE = 1                           -- what a line does among its equals
local PLAYED_TO_END, INTERRUPTED = 0, 4   -- why it has stopped

local EDITOR = 17104                      -- the panel's id
local MELODY = {"t150", "l8", "o5", "e", "d", "c", "d", "e", "e", "e4", "d", "d", "d4", "e", "g", "a4"}
local CHORDS = "t150 l2 o3 [2] c:g c:g [2][2] <g:>d c:g"  -- with the sustain pedal down

function chapter.open()
    if Draxen.AppFacade.audioManager then instruments.configure(false) end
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

--- Writes the melody in the score editor, and mends its last note.
local function compose()
    local editor = dz.global.ui:open(EDITOR, "ScoreEditor")
    local sheet = editor.transform:Find("Panel/Sheet").gameObject:GetComponent("Draxen.GUIs.NoteSheet")
    tour.afterwards(function() dz.global.ui:close(EDITOR) end)
    sheet:LoadNotes(MELODY)
    sheet:HighlightNote(#sheet.text - 1)
    sheet:AddNote("g4")
    tour.checkEqual(sheet.noteNum, 13, "the notes on the sheet")
    tour.checkEqual(sheet:GetCurrentTempo(120), 150, "their tempo")
    return sheet.text
end

--- What a singer is shown of it.
local function readForSinger(melody)
    local singers = Draxen.AppFacade.singerManager
    tour.checkEqual(singers:LoadMML(melody)[0], 150, "the tempo for the singer")
    local notes = singers:GetMMLNoteInfosWithBpm(0)
    tour.checkEqual(notes.Count, 13, "the notes for the singer")
    tour.checkEqual(notes[12].pitch, 67, "the last one's pitch")
    singers:ClearMML()
    singers:ReleaseMMLHelperMemory()
end

local function perform(score)
    local musicians = Draxen.AppFacade.musicianManager
    local piano = tour.check(musicians:CreateMusicianBind(instruments.PIANO, instruments.PIANO_SOUNDS, dz.me.id), "a piano")
    tour.afterwards(function() piano:Kill() end)
    local struck, hasEnded = {[0] = 0, 0}, false
    piano.playNoteAction = function(_, track) struck[track] = struck[track] + 1 end
    piano.stopPlayAction = function() hasEnded = true end
    tour.check(piano:LoadMMLCode(score), "the score is loaded")
    tour.checkNear(musicians:GetMMLInfo(score).duration, 3.2, 0.001, "its duration")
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
    local melody = compose()
    readForSinger(melody)
    perform(melody .. "," .. CHORDS)
    return "you wrote a melody, and the piano played it with both hands"
end

return chapter
