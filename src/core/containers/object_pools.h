#pragma once

#include "core/game_log.h"
#include "core/names.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Game
{

/// What a pooled object can do: reset itself for its next use, when it comes back.
class IRecycle
{
public:
    virtual ~IRecycle() = default;
    virtual void Recycle() = 0;
};

/// The base of pooled objects that must not be given back twice.
class ISafeRecycle : public Shared, public IRecycle
{
public:
    bool isPooled = false;  // from its return until it is handed out again
};

/// Keeps objects for reuse, the last returned first. It doesn't notice one that is returned twice.
template <class T>
class RecycleObjectPool
{
public:
    explicit RecycleObjectPool(int capacity = 0) { pool.reserve(static_cast<size_t>(capacity)); }
    virtual ~RecycleObjectPool() = default;

    virtual Held<T> Get()
    {
        if (pool.empty()) return Make<T>();
        Held<T> item = std::move(pool.back());
        pool.pop_back();
        return item;
    }
    virtual void Recycle(const Held<T>& item)
    {
        if (!item) return;
        item->Recycle();
        pool.push_back(item);
    }
    virtual void Clear() { pool.clear(); }
    int GetPoolSize() const { return static_cast<int>(pool.size()); }

protected:
    std::vector<Held<T>> pool;
};

/// Drops what comes back once it holds `maxSize` objects.
template <class T>
class LimitRecyleObjectPool : public RecycleObjectPool<T>
{
public:
    /// The objects it begins with may be more than `maxSize`.
    LimitRecyleObjectPool(int capacity, int maxSize, int initialCount = 0) : RecycleObjectPool<T>(capacity), maxSize(maxSize)
    {
        for (int i = 0; i < initialCount; ++i) this->pool.push_back(Make<T>());
    }

    void Recycle(const Held<T>& item) override
    {
        if (this->GetPoolSize() < maxSize) RecycleObjectPool<T>::Recycle(item);
    }
    void SetMaxSize(int newMaxSize)
    {
        if (newMaxSize > 0) maxSize = newMaxSize;
    }

private:
    int maxSize;
};

/// Refuses what is in the pool already, or was dropped by it.
template <class T>
class LimitSafeRecyleObjectPool : public LimitRecyleObjectPool<T>
{
public:
    using LimitRecyleObjectPool<T>::LimitRecyleObjectPool;

    Held<T> Get() override
    {
        Held<T> item = LimitRecyleObjectPool<T>::Get();
        item->isPooled = false;
        return item;
    }
    void Recycle(const Held<T>& item) override
    {
        if (item->isPooled) {
            DZ::Utils::GameLog::DevError("Try to recyle an object where the object was already pooled");
            return;
        }
        item->isPooled = true;
        LimitRecyleObjectPool<T>::Recycle(item);
    }
};

}

namespace Draxen::Audio
{

class IAudioDataRecycle : public Game::IRecycle
{
public:
    virtual void OnReUse() = 0;  // when it comes out of the pool, not when it is new
};

template <class T>
class AudioDataRecycleObjectPool : public Game::RecycleObjectPool<T>
{
public:
    Held<T> Get() override
    {
        const bool isNew = this->pool.empty();
        Held<T> item = Game::RecycleObjectPool<T>::Get();
        if (!isNew) item->OnReUse();
        return item;
    }
};

}

namespace Draxen::TopLogos
{

class ITopLogoRecycle : public Game::IRecycle
{
public:
    virtual void Unload() = 0;  // releases what it holds, when its pool is cleared
};

template <class T>
class TopLogoRecycleObjectPool : public Game::RecycleObjectPool<T>
{
public:
    void Clear() override
    {
        for (const Held<T>& item : this->pool) item->Unload();
        this->pool.clear();
    }
};

}
