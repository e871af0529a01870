#pragma once

#include "core/names.h"
#include "host/object/ref.h"
#include "script/names.h"

namespace Draxen::Utility
{

/// Cuts a picture into as many puzzle pieces as there are images for them.
class PuzzleGenerateUtility
{
public:
    static constexpr std::string_view MASK_PATH = "GUI/images/puzzle/ui_puzzle_mask_";  // then the number of pieces
    static constexpr std::string_view MATERIAL_PATH = "Shader/Materials/UIPuzzleMask.mat";

    static Ref<Material> puzzleMat();
    static void GenerateModifyMaterial(LuaTable& imgObj);  // the images in the order of the pieces

    static void Describe(TypeBuilder<PuzzleGenerateUtility>& t);

private:
    inline static Ref<Material> puzzleMat_;
};

}
