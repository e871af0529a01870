-- Panels, keys and pointers.

local messages = require "messages"

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onSceneAvatarBubbleEnable(bubble, instance)
    onSceneAvatarBubbleDisable(instance)
    showTraineeNameplate(capture)
    onGuildNameplateBuild(transform)
    onGuildNameplateDestroy()
    keyboardDown(key)
    onClickMouseLeft()
    onClickMouseRight()
    onBookMoveTopToBackMost(page)
    onBookNotifyMoveAnimEnd(page)
]])

function chapter.open()
    local ui = dz.global.ui
    messages.note(14, "setFunctionKey(key)")
    messages.on(20, 0, function() ui:hideAllUIByUid("client") end)
    messages.on(21, 0, function() ui:restoreAllUIByUid("client") end)
    messages.answer(27, 0, clientUtils.getPrefabLanguageData)
end

return chapter
