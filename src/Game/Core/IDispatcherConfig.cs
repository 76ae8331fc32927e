namespace GinRummy.Game;

/// <summary>What one screen, one popup or the game as a whole does about each kind of action.</summary>
interface IDispatcherConfig
{
    /// <summary>Enqueues an action for this screen alone.</summary>
    void Enqueue(Action action);
}
