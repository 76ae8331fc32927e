namespace GinRummy.Game;

/// <summary>
/// The base of everything that happens in the game. Its kind says what, its values say the rest;
/// reducers change the state by it, commands and listeners react to it.
/// </summary>
abstract record Action
{
    /// <summary>The table of the only screen that the action is for; null if it is for all.</summary>
    public DispatcherConfig? config;

    /// <summary>Only the name, since actions are logged and some of them carry logins.</summary>
    public sealed override string ToString() => GetType().Name;
}

/// <summary>Marks actions that go no further than the first screen that does something about them.</summary>
interface ISingleAction;

/// <summary>The screen is in place and starts.</summary>
sealed record SceneReadyAction : Action;

/// <summary>Another screen takes the place of this one.</summary>
sealed record SceneRemoveAction : Action;

/// <summary>The screen has been fitted into the window.</summary>
sealed record SceneLayoutReadyAction : Action;

/// <summary>The popup is open and starts.</summary>
sealed record OpenPopupAction : Action, ISingleAction;

sealed record ClosePopupAction : Action;
