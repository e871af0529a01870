/*
 * Listens to the light manager's blur captures and shows the result on the panel's own image. A
 * panel takes part once Init has found both the image and the manager; Update then asks for the
 * layers, and OnDisable gives them back. A capture first hides the image, then brings it back with
 * the new texture.
 */
#include "ui/effects/panels/ui_bkg_capture.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "render/property_id.h"
#include "ui/effects/panels/lit_canvas.h"

namespace Draxen
{

void UIBkgCapture::Start()
{
    if (uiBkgBlurEnabled) Init();
}

void UIBkgCapture::Init()
{
    if (litManager) return;
    background = gameObject().GetComponent<Image>();
    if (!background || !(litManager = LitCanvas::LightManager())) return;
    litManager->OnStartBlurTexCapture.Add(this, &UIBkgCapture::HideMask);
    litManager->OnBlurTexCaptured.Add(this, &UIBkgCapture::ApplayBlurRT);
}

void UIBkgCapture::Update()
{
    // The exchange is reached only when both exist, so there is one AddLayers(true) per showing,
    // matched by the false in OnDisable.
    if (litManager && background && !std::exchange(isRegistered, true)) litManager->AddLayers(true);
}

/// The capture shows neither the last one nor the mask. Hidden panels are told of captures for others, too.
void UIBkgCapture::ShowBlur(bool shown)
{
    if (!isRegistered || !background) return;
    background->SetEnabled(shown);
    if (shown) background->material()->SetTexture("_BlurTex"_id, litManager->BlurRT.Get());
    if (mask) mask->SetColor(Color::Clear);
}

void UIBkgCapture::OnEnable()
{
    // Null until Init has found it; before that there is no old picture to hide.
    if (!background) return;
    background->SetEnabled(false);  // its texture has gone back to the pool
    if (mask) mask->SetColor(Color::White);
}

void UIBkgCapture::OnDisable()
{
    if (!std::exchange(isRegistered, false)) return;
    if (litManager) litManager->AddLayers(false);
}

void UIBkgCapture::OnDestroy()
{
    if (!litManager) return;
    litManager->OnStartBlurTexCapture.Remove(this);
    litManager->OnBlurTexCaptured.Remove(this);
}

void UIBkgCapture::Describe(TypeBuilder<UIBkgCapture>& t)
{
    t.Name("UIBkgCapture").Base<Component>();
    t.Saved("mask", &UIBkgCapture::mask);
}

static const Registered<UIBkgCapture> registered;

}
