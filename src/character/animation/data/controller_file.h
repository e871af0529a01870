#pragma once

#include "character/animation/names.h"

namespace DZ::Animations
{

struct BlendShapeData;

/// The bytes of baked records: their fields back to back, little-endian, without a header. Texts and lists begin with a
/// 32-bit count, which is -1 for null. Reading ignores what follows the record and throws for broken data.
class ControllerFile
{
public:
    static ControllerData Read(std::string_view bytes);
    static std::string Write(const ControllerConstant& controller);

    static BlendShapeData ReadBlendShape(std::string_view bytes);
    static std::string Write(const BlendShapeData& shape);
};

}
