/*
 * Loads a loop of displacement and normal textures a few per tick, then blends two frames in the
 * material and fits a grid to the camera's view. LateUpdate drives this as a state machine:
 * release old frames, load, start the loop, run it. Once the loop runs, OnWillRenderObject shapes
 * the grid for the coming draw. The horizon found there also feeds the material values that
 * UpdateLoop sends, so those come from an earlier draw.
 */
#include "render/environment/ocean/fft_ocean.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/environment/helpers.h"
#include "render/environment/surroundings.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"

namespace Draxen
{

// A tick handles one state, so a state set here takes effect on the next tick. Without a material
// the loop state does nothing, though getLoadedStatus already returns true.
void FFTOcean::LateUpdate()
{
    switch (oceanStatus) {
        case OceanStatus::enable:
            ReleaseFrames();
            oceanStatus = OceanStatus::loadTexture;
            break;
        case OceanStatus::loadTexture: LoadSomeFrames(); break;
        case OceanStatus::start: StartLoop(); break;
        case OceanStatus::loopAnime:
            if (!fftMat) break;
            UpdateLoop();
            SendFrustumRays();
            break;
    }
}

void FFTOcean::OnDestroy()
{
    DestroyOwned(mesh);
    ReleaseFrames();
}

void FFTOcean::LoadSomeFrames()
{
    constexpr int MostFrames = 1024;
    // With the defaults, 128 frames take 64 calls at two a call, and the 65th finds them complete
    // and moves on. The number per call must be above zero: otherwise the body, which holds the
    // way out, is not entered.
    for (int i = 0; i < perFrameTextureloadNum; ++i) {
        if (std::ssize(frames) >= std::min(textureNumber, MostFrames)) {
            oceanStatus = OceanStatus::start;
            return;
        }
        // Both names are built before the push, so a pair shares the number frames.size(), counted
        // from 0.
        const auto load = [&](const std::string& stem) {
            return SharedAssets::Load<Texture2D>(Format("{0}{1}{2}.png", basePath, stem, frames.size()));
        };
        frames.push_back({load(subPath1), load(subPath2)});
    }
}

void FFTOcean::ReleaseFrames()
{
    for (const Frame& frame : std::exchange(frames, {})) {
        SharedAssets::Unload(frame.displacement);
        SharedAssets::Unload(frame.normals);
    }
}

// Can run again after a re-enable, so it reuses the mesh, filter and material it finds. The sea
// starts hidden, and an outside call to SetShown(true) has to reveal it.
void FFTOcean::StartLoop()
{
    if (!mesh) mesh = New<Mesh>();
    mesh->MarkDynamic();
    Ref<MeshFilter> filter = gameObject().GetComponent<MeshFilter>();
    if (!filter) filter = gameObject().AddComponent<MeshFilter>();
    filter->sharedMesh = mesh;
    BuildFlatGrid(FullResolution);

    if (const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>(); renderer && !fftMat)
        fftMat = renderer->sharedMaterial();
    FindCamera();
    animLerp = 0;
    zeroToOne = true;
    currentTexNumber[0] = 1;
    SeaHeightCopy = SeaHeight;
    oceanStatus = OceanStatus::loopAnime;
    if (!fftMat) return;
    BindFrame(0);
    BindFrame(1);
    SetShown(false);
}

void FFTOcean::FindCamera()
{
    if (theCamera && theCamera != weatherCamera) return;  // another was set
    if (const Ref<Camera> current = WeatherCamera()) theCamera = weatherCamera = current;
}

void FFTOcean::SetShown(bool shown)
{
    std::erase(shownOnes, this);
    if (shown) shownOnes.emplace_back(this);
    // The alpha is 1 while a shown ocean uses this material: of two that share it, hiding one
    // changes nothing until the other hides too.
    const auto shares = [this](const Ref<FFTOcean>& one) { return one && one->fftMat == fftMat; };
    const bool isOn = std::ranges::any_of(shownOnes, shares);
    if (fftMat) fftMat->SetColor("_EmissionColor"_id, fftMat->GetColor("_EmissionColor"_id).WithAlpha(isOn));
}

void FFTOcean::BindFrame(int side) const
{
    const Frame frame = currentTexNumber[side] < std::ssize(frames) ? frames[currentTexNumber[side]] : Frame();
    fftMat->SetTexture(side == 0 ? "_Anim1"_id : "_Anim2"_id, frame.displacement.Get());
    fftMat->SetTexture(side == 0 ? "_Bump1"_id : "_Bump2"_id, frame.normals.Get());
}

void FFTOcean::AdvanceBlend()
{
    if (zeroToOne ? animLerp >= 1 : animLerp <= 0) {
        const int side = zeroToOne ? 0 : 1;
        // The side being left steps by two and wraps to its own number: with 128 frames, side 0
        // goes from 126 to 0 and side 1 from 127 to 1.
        currentTexNumber[side] = currentTexNumber[side] + 2 < textureNumber ? currentTexNumber[side] + 2 : side;
        BindFrame(side);
        zeroToOne = !zeroToOne;
    }
    // Frames a second times the tick's length: 128 / 5 * 0.02 gives 0.512, so a blend takes two
    // ticks. The clamp drops what goes beyond an end, so at low frame rates the loop takes longer
    // than loopTime. A loopTime of zero or less holds it still.
    const float step = loopTime > 0 ? static_cast<float>(textureNumber) / loopTime * Time::deltaTime : 0;
    animLerp = Mathx::Clamp01(animLerp + (zeroToOne ? step : -step));
}

void FFTOcean::UpdateLoop()
{
    AdvanceBlend();
    fftMat->SetFloat("_AnimLerp"_id, animLerp);
    fftMat->SetFloat("_SeaHeight"_id, SeaHeight);
    FindCamera();

    const float altitude = theCamera ? theCamera->transform().position().y - SeaHeightCopy : 0;
    // Goes from 0.3 at 11.6 above the sea to 0.5 at 10, with 0.4 at 10.8. The height is measured
    // from SeaHeightCopy, so later changes to SeaHeight do not shift this range.
    if (!noLod) fftMat->SetFloat("_SeaDisplace"_id, Mathx::Lerp(0.3f, 0.5f, (11.6f - altitude) / 1.6f));
    fftMat->SetFloat("_SeaDisPlacementLerp"_id, Mathx::Lerp((1 - skyShare) * (powLineF + 0.1f), 1, powLerp / 5));
    FollowCamera();
}

void FFTOcean::FollowCamera() const
{
    Transform* const carrier = transform().parent();
    if (!theCamera || !carrier) return;
    const Transform& eye = theCamera->transform();
    const Vector3 angles = eye.eulerAngles();
    // The camera's roll is replaced by a fixed -180, and ProjectGrid widens the grid for the tilt
    // instead. The distance nearClip + 1 must match the one in FindHorizon, or the grid no longer
    // fits the view.
    carrier->SetPositionAndRotation(eye.position() + eye.forward() * (theCamera->nearClip + 1),
                                    Quaternion::Euler(angles.x, angles.y, -180));
}

void FFTOcean::SendFrustumRays() const
{
    if (!theCamera || !fftMat) return;
    const Transform& eye = theCamera->transform();
    const float tangent = TanOfHalfView(*theCamera);
    const Vector3 forward = eye.forward(), top = eye.up() * tangent, right = eye.right() * (tangent * theCamera->aspect());
    // The rows are bottom left, bottom right, top right and top left. The rays reach one unit
    // along forward and are not normalised, so a ray times the depth along the view gives the
    // offset from the eye.
    fftMat->SetMatrix("_FrustumCornersRay"_id,
                      MatrixOfRows({forward - top - right, forward - top + right, forward + top + right, forward + top - right}));
}

void FFTOcean::BuildFlatGrid(int verticesPerSide)
{
    const int n = resolution = verticesPerSide;
    const float middle = static_cast<float>(n - 1) / 2;
    vertices.clear();
    indices.clear();
    for (int row = 0; row < n; ++row) {
        for (int column = 0; column < n; ++column) {
            const int v = n * row + column;
            vertices.push_back({row - middle, 0, column - middle});
            if (column == n - 1) continue;
            // The two triangles of a square come from different rows: for n = 3, the first square
            // gets 0, 1, 3 from v = 0 and 3, 1, 4 from v = 3.
            if (row < n - 1) indices.insert(indices.end(), {v, v + 1, v + n});
            if (row > 0) indices.insert(indices.end(), {v, v - n + 1, v + 1});
        }
    }
    mesh->Clear();
    mesh->SetVertices(vertices);
    mesh->SetTriangles(indices);
}

void FFTOcean::OnWillRenderObject()
{
    if (!getLoadedStatus() || !mesh) return;
    // Less sea gets fewer vertices: 80 a side up to a skyShare of 0.6, 40 at 0.8, and no fewer
    // than 25. The share is still that of an earlier draw. The rebuild must come before
    // FindHorizon and ProjectGrid, which both use resolution.
    const int wanted = std::max(Mathx::ToInt(FullResolution * (1 - Mathx::Clamp01((skyShare - 0.6f) * 2.5f))), LeastResolution);
    if (wanted != resolution) BuildFlatGrid(wanted);
    if (theCamera) FindHorizon();
    ProjectGrid();
    FollowCamera();
    // The camera is tested first, so the request stays raised while there is none.
    if (theCamera && std::exchange(refreshCameraMatrix, false)) SendFrustumRays();
}

void FFTOcean::FindHorizon()
{
    constexpr float HorizonDistance = 1400;
    const float viewHeight = 2 * (theCamera->nearClip + 1) * TanOfHalfView(*theCamera);
    fixScale = {viewHeight * theCamera->aspect(), viewHeight};

    const Vector3 ahead = theCamera->transform().position() + theCamera->transform().forward() * HorizonDistance;
    const float horizon = theCamera->WorldToViewportPoint({ahead.x, SeaHeight, ahead.z}).y;
    // A horizon at 0.75 of the picture gives skyShare 0.25 and powLerp 0. At 1.08, above the
    // picture, skyShare is 0 and powLerp 1, which brings powLine to 0.
    powLerp = std::max(0.0f, (horizon - 1) * 12.5f);
    skyShare = 1 - Mathx::Clamp01(horizon);
    powLine = Mathx::Lerp(powLineF, 0, powLerp) * static_cast<float>(resolution - 1);
}

/// The columns span the view with some to spare. The rows rise to the horizon, first in wide steps and then in narrow ones.
void FFTOcean::ProjectGrid()
{
    const int last = resolution - 1;
    const auto half = static_cast<float>(resolution / 2), lastRow = static_cast<float>(last);
    const float cell = 1 / static_cast<float>(resolution), halfStep = resolution % 2 == 0 ? 0.5f : 0;
    const float tilt = theCamera ? std::abs(theCamera->transform().right().y) : 0;  // its corners reach further out
    const float seaShare = 1 - skyShare, sinking = Mathx::Clamp01((skyShare - 0.8f) * 5) * -0.04f;

    for (int j = 0; j <= last; ++j) {
        const bool isWide = powLine >= static_cast<float>(2 * j);
        // The narrow step joins the wide rows and still ends at lastRow. With 80 rows and powLine
        // 39.5, rows 0 to 19 step by 2 up to 38; after them step is 2/3 and base 26.33, so row 20
        // lies at 39.67 and row 79 at 79.
        const float step = isWide ? 2 : (powLine - lastRow) / (powLine / 2 - lastRow);
        const float base = isWide ? 0 : lastRow - step * lastRow;
        const float overhang = j == 0 ? -0.3f - tilt * fixScale.x : j == last ? Mathx::Clamp01(powLerp / 1.5f) * 0.13f : 0;
        const float z = sinking + overhang + cell * ((base + step * (j + halfStep)) * seaShare - half) * fixScale.y;
        // Here i runs across the picture and is the row of BuildFlatGrid, so its triangles stay
        // valid. halfStep centres an even count: 80 columns run from -39.5 to 39.5 cells, 25 from
        // -12 to 12.
        for (int i = 0; i <= last; ++i)
            vertices[i * resolution + j] = {cell * (i - half + halfStep) * fixScale.x * (1.15f + tilt), 0, z};
    }
    mesh->SetVertices(vertices);
    // The whole picture: a grid that was culled below it would never be projected again.
    mesh->bounds = {Vector3::Zero, {fixScale.x, 1, fixScale.y}};
}

void FFTOcean::Describe(TypeBuilder<FFTOcean>& t)
{
    t.Name("FFTOcean").Base<Component>();
    t.Saved("loopTime", &FFTOcean::loopTime);
    t.Saved("textureNumber", &FFTOcean::textureNumber);
    t.Saved("perFrameTextureloadNum", &FFTOcean::perFrameTextureloadNum);
    t.Saved("basePath", &FFTOcean::basePath);
    t.Saved("subPath1", &FFTOcean::subPath1);
    t.Saved("subPath2", &FFTOcean::subPath2);
    t.Saved("SeaHeight", &FFTOcean::SeaHeight);
    t.Saved("powLineF", &FFTOcean::powLineF);
    t.Saved("fftMat", &FFTOcean::fftMat);
    t.Saved("theCamera", &FFTOcean::theCamera);
}

static const Registered<FFTOcean> registered;

}
