#pragma once

#include "app/base_manager.h"
#include "host/maths/curve.h"
#include "host/scene/routine.h"

namespace Draxen
{

class UIText;

/// Counts the number in a text from one score to another.
class UIScoreIncrease : public DZ::Core::DZBehaviour
{
public:
    AnimationCurve scoreCurve{{0, 0}, {1, 1}};  // the progress over the duration; it must run from (0, 0) to (1, 1)
    float delayPlayTime = 0, duration = 0;      // seconds
    int jumpCount = 100;                        // the text changes no more often
    int startScore = 0, endScore = 0;
    Ref<UIText> scoreText;  // that of its object, unless the template names one

    void SetDuration(float seconds) { duration = seconds; }
    void Play(bool isPlay, int from, int to);  // without `isPlay` it stops, and ignores the scores
    void StartScoreIncrease();
    void StopScoreIncrease();  // at the end score

    static void Describe(TypeBuilder<UIScoreIncrease>& t);

private:
    bool CheckCurve() const;
    Routine Count();
    void EndCount();
    void Show(int score);

    RoutineRef startIncreaseCoroutine;
};

}
