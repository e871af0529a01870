-- Cutscenes. What a running one asks of the game is in game/cutscene_commands.lua.

local messages = require "messages"

local chapter = {}

function chapter.open()
    messages.answer(10, 0, always(true))  -- whether the characters of cutscenes have dynamic bones
    messages.note(11, "onTimelineEnd()")
    messages.note(12, "onTimelineDestroy(cutscene)")
    messages.note(13, "updateDuration(fraction)")
end

return chapter
