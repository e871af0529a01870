#pragma once

#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::GraphicUtility
{

/// Cycles the dye colours of some materials.
class DyeColorSwift : public Component
{
public:
    enum class DyeAreaEnum : int {
        DyeColor0,
        DyeColor1,
        DyeColor,
        DyeColor2,
        DyeColor3,
        hueDyeColor,
        cubeMapColor,
        specularColor
    };
    enum class LerpTypeEnum : int { RGB, LAB, HSV };

    /// One animated property.
    struct DyeNode {
        int index;
        DyeAreaEnum area;
        LerpTypeEnum lerpType;
        bool animates;
        float speed;
        std::vector<Color> colors;
        std::vector<Vector3> converted;  // the colours in HSV or L*a*b*, where they are blended so

        Color ColorAt(float timer) const;

        static void Describe(TypeBuilder<DyeNode>& t);
    };

    /// Replaces the node of that index. `speed` counts colours a second.
    void SetDyeNode(int nodeIndex, int dyeArea, int lerpType, bool enable, float speed, std::vector<Color> colorList);

    /// Removes the materials from the component on that object, if it has one: they return to a pool.
    static void Forget(GameObject& object, const std::vector<Ref<Material>>& materials);

    std::vector<Ref<Material>> Mat;
    bool ColorSwiftEnable = false;

    static void Describe(TypeBuilder<DyeColorSwift>& t);

protected:
    void Update() override;

private:
    std::vector<DyeNode> nodes;  // in the order of adding
};

}
