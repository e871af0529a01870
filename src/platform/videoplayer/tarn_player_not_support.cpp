/*
 * Plays a request through a video component added to a game object, and copies its picture into a
 * second texture at each update. Begin adds the component, and the first update with a known size
 * makes both textures. Stop destroys all three, so the next request starts from nothing.
 */
#include "platform/videoplayer/tarn_player_not_support.h"

#include "host/render/graphics.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"

namespace Live::Engine::TarnPlayer
{

/// The login's video goes on while scenes change.
static Ref<GameObject> LoginObject()
{
    static Ref<GameObject> object;
    if (!object) {
        object = GameObject::Create("loginGameObject");
        Scenes::KeepAcrossLoads(object.Get());
    }
    return object;
}

void TarnPlayerNotSupport::Begin()
{
    const bool isLogin = request.url.find("004_other_login") != std::string::npos;
    player = (isLogin ? LoginObject() : settings.gameObject)->AddComponent<VideoPlayer>();
    player->playOnAwake = false;
    player->url = request.url;
    player->Play();
}

void TarnPlayerNotSupport::Stop()
{
    if (player) player->clip.Stop();
    Discard(player);
    Discard(original);
    Discard(copy);
    // This referred to the copy just discarded, so it must be emptied as well.
    frame = nullptr;
}

Ref<RenderTexture> TarnPlayerNotSupport::MakeTexture(std::string_view name)
{
    const Ref<RenderTexture> texture = New<RenderTexture>(GetWidth(), GetHeight(), 0, RenderTextureFormat::ARGB32, true);
    texture->wrapMode = TextureWrap::Clamp;
    texture->name = TextureName(name);
    return texture;
}

void TarnPlayerNotSupport::UpdateVideoTexture()
{
    if (!IsPlaying() || GetWidth() < 1 || GetHeight() < 1) return;
    // Both textures keep the size the video had here until Stop.
    if (!original) {
        player->targetTexture = original = MakeTexture("original");
        frame = copy = MakeTexture("blit");
    }
    Graphics::Blit(original.Get(), copy.Get());
}

}
