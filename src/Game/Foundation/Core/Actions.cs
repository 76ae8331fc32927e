namespace GinRummy.Game;

/// <summary>
/// The base of everything that happens in the game. The type says what has happened, the values give the details. Reducers change the state
/// accordingly; commands and listeners react to it.
/// </summary>
abstract record Action
{
    /// <summary>The table of the screen that the action is for; null if it is for all screens.</summary>
    public DispatcherConfig? config;

    /// <summary>Only the name, since actions are logged and some of them carry logins.</summary>
    public sealed override string ToString() => GetType().Name;
}

/// <summary>Marks actions that only go to the first screen that handles them.</summary>
interface ISingleAction;

/// <summary>
/// Marks actions that may find nobody on the screen who needs them. All others are then named in the log, because a command may be missing
/// from its table. If the player has tapped something that does nothing, tests fail.
/// </summary>
interface IMayGoUnheard;

/// <summary>The screen is in place and starts.</summary>
sealed record SceneReadyAction : Action;

/// <summary>This screen is about to be replaced by another one.</summary>
sealed record SceneRemoveAction : Action;

/// <summary>The screen has been fitted into the window.</summary>
sealed record SceneLayoutReadyAction : Action, IMayGoUnheard;

/// <summary>The popup is open and starts.</summary>
sealed record OpenPopupAction : Action, ISingleAction;

sealed record ClosePopupAction : Action;
