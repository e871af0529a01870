#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

#include <array>

namespace Draxen
{

/// The sea near the camera: a grid that fills the picture up to the horizon, which the shader projects onto the water and moves
/// by a baked loop of waves. Its parent follows the camera.
class FFTOcean : public Component
{
public:
    inline static bool refreshCameraMatrix = false;  // the camera has jumped: hand over its rays again before the next draw

    float loopTime = 5;       // seconds
    int textureNumber = 128;  // frames
    int perFrameTextureloadNum = 2;
    std::string basePath = "Scene/hdtex/textures/FFTOcean/";
    std::string subPath1 = "texture01/fftOceanVertexTexture", subPath2 = "texture02/fftOceanNormalTexture";
    float SeaHeight = 0;
    float powLineF = 0.5f;  // the part of the rows that has the wide spacing
    Ref<Material> fftMat;   // the renderer's unless another is set
    Ref<Camera> theCamera;  // the weather's unless another is set

    bool getLoadedStatus() const { return oceanStatus == OceanStatus::loopAnime; }
    Ref<Material> getFFTMat() const { return fftMat; }
    void setNoLod(bool value) { noLod = value; }  // leaves the height of the waves to the material
    void SetShown(bool shown);                    // the shader's switch, in a material that others may share

    static void Describe(TypeBuilder<FFTOcean>& t);

protected:
    void OnEnable() override { oceanStatus = OceanStatus::enable; }
    void OnDisable() override { SetShown(false); }
    void LateUpdate() override;
    void OnWillRenderObject() override;
    void OnDestroy() override;

private:
    enum class OceanStatus : uint8_t { enable, loadTexture, start, loopAnime };

    struct Frame {
        Ref<Texture> displacement, normals;
    };

    static constexpr int FullResolution = 80, LeastResolution = 25;  // vertices a side

    // The loop
    void LoadSomeFrames();
    void ReleaseFrames();
    void StartLoop();
    void FindCamera();
    void BindFrame(int side) const;
    void AdvanceBlend();
    void UpdateLoop();
    void FollowCamera() const;
    void SendFrustumRays() const;

    // The grid
    void BuildFlatGrid(int verticesPerSide);
    void FindHorizon();
    void ProjectGrid();

    inline static std::vector<Ref<FFTOcean>> shownOnes;

    OceanStatus oceanStatus = OceanStatus::enable;
    std::vector<Frame> frames;
    std::array<int, 2> currentTexNumber{0, 1};  // of the two sides of the blend
    float animLerp = 0;
    bool zeroToOne = true;
    bool noLod = false;
    float SeaHeightCopy = 0;  // at the loop's start

    Ref<Camera> weatherCamera;
    Ref<Mesh> mesh;
    int resolution = 0;
    std::vector<Vector3> vertices;
    std::vector<int> indices;
    Vector2 fixScale;    // of the view at the grid's distance
    float skyShare = 0;  // of the picture's height, above the horizon
    float powLine = 0;   // twice the row where the wide spacing ends
    float powLerp = 0;   // grows as the horizon rises above the picture
};

}
