-- Volumes, music, sounds, spoken lines, a score and its performance. `./run --sound FILE` writes what is heard.

local guide = require "chapters.guide"
local instruments = require "game.instruments"

local chapter = {title = "Sounds"}

local INTERFACE_SOUND = 2
local QUEUE = 1                           -- what a line does among its equals
local PLAYED_TO_END, INTERRUPTED = 0, 4   -- why it has stopped

local EDITOR = 17104                      -- the panel's id
local KEYS, OCTAVE = {"C", "D", "E", "F", "G", "A", "B"}, 5
local MELODY = {"E", "E", "F", "G", "G", "F", "E", "B"}
local SETTINGS = "t150 l4 o5"             -- of each melody: its tempo, and the length and octave of its notes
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

--- An editor whose keys sound on the piano, until the melody is whole. Returns it with its sheet.
local function openEditor(piano)
    local editor = dz.global.ui:open(EDITOR, "ScoreEditor")
    dz.global.ui.enlarge(editor.transform:Find("Panel"))
    local sheet = dz.global.ui:part(editor, "Panel/Sheet", "Draxen.GUIs.NoteSheet")
    for _, note in ipairs(KEYS) do
        dz.global.ui:part(editor, "Panel/" .. note .. "/Label", "Host.UI.UIText").text = note
        dz.global.ui:part(editor, "Panel/" .. note, "Host.UI.UIButton").actionClick = function()
            if sheet.noteNum == #MELODY then return end
            sheet:AddNote(note)
            piano:PlayOnlineNote(OCTAVE, note:lower(), 1, 0, 0)
        end
    end
    return editor, sheet
end

--- Writes the melody, and mends its last note by a key.
local function compose(editor, sheet)
    sheet:LoadNotes(MELODY)
    sheet:HighlightNote(#sheet.text - 1)
    sheet:RemoveNote()
    tour.touch(editor.transform:Find("Panel/D").gameObject)
    tour.checkEqual(sheet.text, "EEFGGFED", "the notes on the sheet")
end

--- What a singer is shown of it.
local function readForSinger(melody)
    local singers = Draxen.AppFacade.singerManager
    tour.checkEqual(singers:LoadMML(melody)[0], 150, "the tempo for the singer")
    local notes = singers:GetMMLNoteInfosWithBpm(0)
    tour.checkEqual(notes.Count, #MELODY, "the notes for the singer")
    singers:ClearMML()
    singers:ReleaseMMLHelperMemory()
end

local function perform(piano, score)
    local struck, hasEnded = {[0] = 0, 0}, false
    piano.playNoteAction = function(_, track) struck[track] = struck[track] + 1 end
    piano.stopPlayAction = function() hasEnded = true end
    tour.check(piano:LoadMMLCode(score), "the score is loaded")
    tour.checkNear(Draxen.AppFacade.musicianManager:GetMMLInfo(score).duration, 3.2, 0.001, "its duration")
    piano:Play()
    tour.await("the score's end", function() return hasEnded end)
    tour.checkEqual(struck[0], #MELODY, "the notes of the melody")
    tour.checkEqual(struck[1], 4, "the chords")
end

--- The player writes eight notes, and hears them with both hands.
local function writeMelody()
    local musicians = Draxen.AppFacade.musicianManager
    local piano = tour.check(musicians:CreateMusicianBind(instruments.PIANO, instruments.PIANO_SOUNDS, dz.me.id), "a piano")
    tour.afterwards(function()
        dz.global.ui:close(EDITOR)
        piano:Kill()
    end)
    local editor, sheet = openEditor(piano)
    if not tour.isDoneByPlayer("Write eight notes", function() return sheet.noteNum == #MELODY end) then compose(editor, sheet) end
    tour.say("The piano plays your melody")
    tour.picture("melody")
    wait(0.5)
    local melody = SETTINGS .. sheet.text
    readForSinger(melody)
    perform(piano, melody .. "," .. CHORDS)
end

function chapter.play()
    tour.afterwards(guide.playMusic)
    local audio = Draxen.AppFacade.audioManager
    tour.check(audio:SyncLoadBankOfEvent(instruments.PIANO_SOUNDS .. "_01"), "the piano's bank is loaded")
    tour.say("One piece of music passes into another")
    crossFade()
    tour.say("Somebody talks, and is interrupted")
    tour.check(audio:PlayAudioAt("event:/UI/ui_button_confirm", Vector3(0, 0, 0), 0, nil, INTERFACE_SOUND) >= 0, "the button sounds")
    speak()
    writeMelody()
    return "the piano played a new melody with both hands"
end

return chapter
