-- Why the game wants to use a part of the phone.

permissionUtils = {}

--- An empty text asks the phone at once.
permissionUtils.getReasonContent = always("")
permissionUtils.getSetReasonContent = always("Please allow it in the settings of your phone.")

return permissionUtils
