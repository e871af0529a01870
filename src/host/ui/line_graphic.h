#pragma once

#include "host/ui/graphic.h"

namespace host
{

class Sprite;

/// A line through points, in units around the pivot. Its sprite lies along each part.
class LineGraphic : public Graphic
{
public:
    const std::vector<Vector2>& points() const { return points_; }
    void SetPoints(std::vector<Vector2> points);
    float thickness() const { return thickness_; }
    void SetThickness(float thickness) { Set(thickness_, thickness); }
    Ref<Sprite> sprite() const { return sprite_; }  // none: the plain colour
    void SetSprite(Sprite* sprite);

    Texture* mainTexture() const override;
    void BuildMesh(VertexStream& mesh) override;
    static void Describe(TypeBuilder<LineGraphic>& t);

private:
    std::vector<Vector2> points_;
    float thickness_ = 2;
    Ref<Sprite> sprite_;
};

}
