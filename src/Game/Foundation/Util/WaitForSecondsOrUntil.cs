namespace GinRummy.Game;

/// <summary>Makes a routine wait for some seconds of game time, or until a condition holds.</summary>
sealed class WaitForSecondsOrUntil(Stage stage, float seconds, Func<bool> predicate) : IWait
{
    readonly double end = stage.Now + seconds;

    public bool KeepWaiting => stage.Now < end && !predicate();
}
