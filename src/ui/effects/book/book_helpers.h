#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Eases one point towards another.
class BookTween : public Component
{
public:
    /// Replaces the tween that runs on that object.
    static void ValueTo(GameObject& obj, Vector3 from, Vector3 to, float duration, Callback<void(Vector3)> update,
                        Callback<void()> finish);
    static void Describe(TypeBuilder<BookTween>& t);

protected:
    void Update() override;

private:
    Vector3 from, to;
    float duration = 0, elapsedTime = 0;
    Callback<void(Vector3)> update;
    Callback<void()> finish;
    bool working = false;
};

/// Pages without a canvas group are neither shown nor hidden.
struct BookUtility {
    static void ShowPage(GameObject* page);
    static void HidePage(GameObject* page);
    static void CopyTransform(const Transform& from, Transform& to);
};

/// Passes the events of a book's clips on to the scripts.
class BookAnimHelper : public Component
{
public:
    void MoveTopToBackMost();
    void NotifyMoveAnimEnd();

    static void Describe(TypeBuilder<BookAnimHelper>& t);
};

}
