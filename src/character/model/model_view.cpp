#include "character/model/model_view.h"

#include "character/animation/view/animator_view.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

Ref<AnimatorView> ModelView::animatorView() const
{
    return animatorView_;
}

void ModelView::Initialize(Transform* root)
{
    modelRoot = root;
}

void ModelView::Describe(TypeBuilder<ModelView>& t)
{
    t.Name("Draxen.Game.ModelView").Base<DZBehaviour>();
}

static const Registered<ModelView> registered;

}
