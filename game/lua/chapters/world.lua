-- The streamed world and what stands in it.

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onTerritoryBoardEnable(board, id)
    onTerritoryBoardDisable(id)
]])

return chapter
