/*
 * Sets the paint modes of the home's ground editor, and the defaults, asset paths and shader names
 * that it works with.
 */
#pragma once

namespace Draxen::Home::TerrainEdit
{

/* EnterPaintMode casts a plain number to this, so the order counts: Dig is 1 and SetHeights 5. */
enum class PaintMode : int { None, Dig, Fill, Texture, Smooth, SetHeights };

struct HomeTerrainConst {
    static constexpr char DEFAULT_BRUSH_TEXTURE_PATH[] = "Shader/Textures/Terrain/default_brush_texture.png";
    static constexpr float DEFAULT_BRUSH_SIZE = 20, DEFAULT_BRUSH_STRENGTH = 5;
    static constexpr char EDITABLE_LAYER_NAME_FORMAT[] = "TerrainLayer_jy_01_Edit";
    static constexpr int MAX_LAYERS = 4;

    static constexpr char BRUSH_PREVIEW_SHADER_NAME[] = "Hidden/Home/Terrain/BrushPreview";
    static constexpr char PAINT_SHADER_NAME[] = "Hidden/Home/Terrain/PaintHeight";
    static constexpr char GENERATE_NORMAL_SHADER_NAME[] = "Hidden/Home/Terrain/GenerateNormalmap";
    static constexpr char COPY_LAYER_SHADER_NAME[] = "Hidden/Home/Terrain/CopyTerrainLayer";
    static constexpr char BLIT_SHADER_NAME[] = "Hidden/TerrainEngine/HeightBlitCopy";
};

}
