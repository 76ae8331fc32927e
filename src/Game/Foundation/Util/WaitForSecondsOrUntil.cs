namespace GinRummy.Game;

/// <summary>Lets a routine wait for some seconds of game time, or less once a condition holds.</summary>
sealed class WaitForSecondsOrUntil(Stage stage, float seconds, Func<bool> predicate) : IWait
{
    readonly double end = stage.Now + seconds;

    public bool KeepWaiting => stage.Now < end && !predicate();
}
