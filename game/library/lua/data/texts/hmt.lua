-- The interface's texts in traditional characters.
return {
    ["确定"] = "確定",
    ["取消"] = "取消",
    ["返回"] = "返回",
    ["设置"] = "設定",
}
