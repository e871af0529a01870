{"name": "Video/Yuv", "passes": [{"name": "Convert"}], "properties": [{"name": "_Y"}, {"name": "_U"}, {"name": "_V"}]}
