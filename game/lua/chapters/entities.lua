-- Entities, and the records of their looks.

local arrays = require "arrays"

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onEntityShellCreate(task, entity)
    onOnOffMeshLink(start, stop, destination, owner)
]])

--- By these the client learns how an entity looks. Each record has an array for itself, filled anew for every entity.
local records = {
    viewInfoAcc = 6, modelInfoAcc = 9, skinInfoAcc = 7, npcMakeupAcc = 6,
    hairColorAcc = 43, hairBalayageColorAcc = 17,
    bodyColorAcc = 29, bodyParamAcc = 7, bodyDecalAcc = 16,
    colorfulColorAcc = 7, oneAreaColorfulColorAcc = 4 + 4 * 8,  -- 8 areas
    effectColorAcc = 12, effectParticleNamesAcc = 11,
    hangAcc = 24, weaponAcc = 8, addonAcc = 8, foxPartAcc = 14,
    decorationAcc = 10, decorationColorAcc = 22,
    instrumentAcc = 9, instrumentAddonAcc = 5,
    vehicleAcc = 5, rideFlyAcc = 6,
}

function chapter.open()
    local manager = Draxen.AppFacade.entityManager
    if not manager then return end
    for record, size in pairs(records) do
        if has("Draxen.Manager.EntityManager", record) then
            arrays[record], manager[record] = share(size)
        end
    end
end

return chapter
