#pragma once

#include "character/animation/behaviours/reserve_game_object.h"

namespace Draxen::Tools
{

/// A board on which the scripts hang a territory's banner. It tells them when it comes and goes.
class TerritoryBoard : public ReserveGameObject
{
public:
    Ref<GameObject> target;

    void SetTargetVisible(bool visible);
    void SetTexture(Texture* texture);
    void ClearTexture();

    static void Describe(TypeBuilder<TerritoryBoard>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Renderer> targetRenderer;
    Ref<Material> targetMat;
};

}
