using System.Collections;

namespace GinRummy.Framework;

/// <summary>Runs routines for services, which have no object on the stage.</summary>
public interface IRoutineRunner
{
    Routine StartRoutine(IEnumerator routine);
    void StopRoutine(Routine? routine);
}

/// <summary>What happens to the program as a whole.</summary>
public interface ILifeCycleEventSource
{
    Signal OnQuitApplicationEvent { get; }
    Signal OnEnterForegroundEvent { get; }
    Signal OnEnterBackgroundEvent { get; }
    Signal OnBackButtonEvent { get; }
    Signal OnGamePlayStart { get; }
    Signal OnGamePlayFinish { get; }

    bool InFocus { get; }

    /// <summary>Whether a match is being played. The screens set it.</summary>
    bool InGamePlay { get; set; }

    IObservableProperty<bool> AppInFocus { get; }
    IObservableProperty<bool> AppInGamePlay { get; }
}
