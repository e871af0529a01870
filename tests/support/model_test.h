#pragma once

#include "character/model/model_view.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "entities/managers/entity_cache_manager.h"
#include "entities/records/view_info_entity.h"
#include "host/scene/game_object.h"
#include "support/sample_game.h"

/// The sample game, with models that belong to no entity. Use it through `TEST_ALONE`.
class ModelTest : public SampleGame
{
protected:
    using ModelView = Draxen::Game::ModelView;
    using Record = host::Held<Draxen::Entites::ViewInfoEntity>;

    static constexpr int Physique = 10004, Villager = 30101;

    /// The sample's characters leave, so that their loads don't disturb the test's counts.
    void SetUp() override
    {
        SampleGame::SetUp();
        SendActorsAway();
    }
    static void SendActorsAway()
    {
        Run(R"(for _, actor in ipairs({unpack(require("game.actors").everyone)}) do
                   actor:remove()
               end)");
        Play(FRAME);
    }

    /// The sample's person of parts. Body 2 has cloth, hair 2 a braid with bones of its own.
    static Record Person(int body = 1, int hair = 1)
    {
        const Record record = host::Make<Draxen::Entites::ViewInfoEntity>();
        record->animFolder = Physique;
        record->animatorName = "10004_ani";
        const auto parts = record->modelInfo = host::Make<Draxen::Entites::ModelInfo>();
        parts->physique = Physique;
        parts->body = body;
        parts->hair = hair;
        parts->face = parts->eyeball = 1;
        return record;
    }
    /// A whole model. The villager has meshes for levels 0 and 1.
    static Record Whole(int modelId = Villager)
    {
        const Record record = host::Make<Draxen::Entites::ViewInfoEntity>();
        record->modelId = modelId;
        return record;
    }

    /// An empty model. It changes its level of detail only when its `lodView` is told to.
    static host::Ref<ModelView> NewModel(bool sync = true)
    {
        const auto root = host::GameObject::Create("ModelRoot");
        const auto model = root->AddComponent<ModelView>();
        model->CreateDependencyView(&root->transform(), 0, true);
        model->Initialize(&root->transform());
        model->SetupLod(Draxen::LODType::NoLod);
        model->forceSyncLoad = sync;
        return model;
    }
    static host::Ref<ModelView> Dressed(const Record& record = Person())
    {
        const auto model = NewModel();
        model->ChangeModel(record.Get());
        return model;
    }

    /// Makes it the global `model` of the scripts.
    static void ShowToScripts(const host::Ref<ModelView>& model)
    {
        Run("function showModel(shown) model = shown end");
        Draxen::AppFacade::luaManager->CallFunction("showModel", model);
    }

    /// Plays until the model's queue has run dry.
    static void Settle(const host::Ref<ModelView>& model)
    {
        for (int frame = 0; frame < 3000 && !model->queue->IsIdle(); ++frame) Play(FRAME);
        ASSERT_TRUE(model->queue->IsIdle());
    }
    /// Empties the pools, and counts the instances that are still worn.
    static int LentInstances()
    {
        Draxen::AppFacade::entityCacheManager->ClearUnusedCache(false);
        return Draxen::AppFacade::entityCacheManager->GetTotalInstanceCount();
    }
    static void Remove(const host::Ref<ModelView>& model)
    {
        model->DestroyAllModel(true);
        host::DestroyNow(&model->gameObject());
    }
};
