dz.global.luaVersion = "1.0.0"
