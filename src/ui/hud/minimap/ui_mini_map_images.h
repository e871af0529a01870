#pragma once

#include "core/names.h"
#include "host/ui/image.h"

namespace Draxen::UIMiniMap
{

class UIMiniMapManager;

/// An icon on the minimap. Its mesh is a unit square that only names its slots in the arrays of the `UIMiniMapManager`.
class UIMiniMapImage : public Image
{
public:
    void SetSprite(Sprite* sprite);
    void SetPosition(float x, float y);  // in the interface's world
    void SetRotation(float degrees);
    void SetEnableRotation(bool enable);
    void SetShowing(bool show);
    void ForceUpdateItem() const;

    // These take their arguments from the manager's shared array.
    void OnVisibleChanged();
    void OnPositionChanged();
    void OnRotationChanged();

    Texture* mainTexture() const override;
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<UIMiniMapImage>& t);

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    Ref<UIMiniMapManager> Manager() const;

    bool usesSlots = false;           // decided when it is made; otherwise it is a plain image
    int quadIndex = 0, rotIndex = 0;  // its slots
    bool enableRotation = false, showing = true;
    Ref<Sprite> curSprite;
    Vector2 cacheWorldPos, canvasPos;
    float rot = 0;
    bool spriteChanged = false, positionChanged = false, rotationChanged = false;  // what it needn't take from its template
};

/// The minimap's picture, with a soft edge. The shader cuts out the part that shows.
class UIMiniMapRawImage : public RawImage
{
public:
    float fadeOutRatio = 0;

    void SetUvRect(float x, float y, float width, float height);
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<UIMiniMapRawImage>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    Ref<UIMiniMapManager> Manager() const;

    bool sharesMaterial = true;  // decided when it is first shown; otherwise it is a plain image
};

}
