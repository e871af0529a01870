-- The numbers behind the instruments, handed to the client in four batches. This game has sounds for the piano.

local arrays = require "arrays"

local instruments = {PIANO = 1, PIANO_SOUNDS = "event:/Music/Piano"}

local KINDS, KEYS = 16, 88
local MISC, BEAT_STRENGTH, RES_MAP, NOTE_TAIL = 1, 2, 3, 4

local function send(batch, parameter, values)
    for slot, value in ipairs(values) do arrays.common[slot] = value end
    Draxen.CommonInterface.InitMusicianConfig(batch, parameter)
end

local function listOf(count, valueAt)
    local list = {}
    for i = 1, count do list[i] = valueAt(i) end
    return list
end

--- With `useWorker`, notes are on time whatever the frame rate; without it, equal runs sound equal.
function instruments.configure(useWorker)
    local misc = {
        useWorker, 10,     -- and the milliseconds between two advances
        KEYS, 1,           -- the highest and the lowest step
        127, 120,          -- the highest velocity; the default tempo
        -8,                -- the first key is the A of octave 0
        2,                 -- semitones by which a note may be missed
        0.1,               -- seconds that a live note sounds at least
        3, 1,              -- added to the volume by an accent, and by a short stroke
        0.05, 0.6, 0.7,    -- lead-ins: the fixed length, and the two volumes
        0.1,               -- seconds by which notes are prepared
        1, 4, 8, 10,       -- live notes: seconds of fading, two thresholds for shorter tails, the limit
        20, 30, true,      -- notes under the pedal are faded while more than the first sound
        0.3, 0.05,         -- the longest and the shortest such fade
    }
    for id = 1, KINDS do misc[#misc + 1] = id end
    send(MISC, 0, misc)
    send(BEAT_STRENGTH, 0, {1, 1, 1,  1, 0.9, 0.8,  1, 0.85, 0.7,  1, 0.8, 0.6,  1, 0.75, 0.5})
    send(RES_MAP, 1, listOf(KEYS, function(key) return key end))
    send(NOTE_TAIL, 0, listOf(KINDS, always(0.3)))
end

return instruments
