-- Arrays that the client and the scripts read and write in place. The client keeps an accessor to each.

local AppFacade = Draxen.AppFacade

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

local arrays = {}

function arrays.open()
    local access
    arrays.messages, access = share(32)
    AppFacade.luaManager:SetMsgBufferAccess(access)

    arrays.common, access = share(256)  -- tables of any kind, read within the next call
    Draxen.Utility.PUtil.SetCommonArrAccess(access)

    for record, size in pairs(records) do
        if has("Draxen.Manager.EntityManager", record) then
            arrays[record], access = share(size)
            AppFacade.entityManager[record] = access
        end
    end
end

return arrays
