--- What the client calls by path.
dz = {cmd = {}, global = {}, game = {gpuParticle = {}}}

function dz.global.initLocalSettings()
end

function dz.game.gpuParticle:checkSupportGPUParticleSystem()
    return false
end

function dz.cmd.changeScene(sceneId)
    print("changeScene " .. sceneId)
    dz.global.sceneId = sceneId
end

clientUtils = {}

--- What a report of an error should tell besides.
function clientUtils.getDumpExtrInfo()
    return ""
end
