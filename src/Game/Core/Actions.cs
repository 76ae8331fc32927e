namespace GinRummy.Game;

/// <summary>
/// The base of everything that happens in the game. Its class says what, its fields say the rest;
/// reducers change the state by it, commands and listeners react to it.
/// </summary>
abstract class Action
{
    /// <summary>Whether only one screen hears of it: the one behind <see cref="config"/>.</summary>
    public bool isConfigBound;
    public DispatcherConfig? config;
}

/// <summary>Marks actions that go no further than the first screen that does something about them.</summary>
interface ISingleAction;

/// <summary>The screen is in place and starts.</summary>
sealed class SceneReadyAction : Action;

/// <summary>Another screen takes the place of this one.</summary>
sealed class SceneRemoveAction : Action;

/// <summary>The screen has finished its entrance.</summary>
sealed class SceneEnteredAction : Action;

/// <summary>The screen has been fitted into the window.</summary>
sealed class SceneLayoutReadyAction : Action;

/// <summary>The popup is open and starts.</summary>
sealed class OpenPopupAction : Action, ISingleAction;

sealed class ClosePopupAction : Action;
