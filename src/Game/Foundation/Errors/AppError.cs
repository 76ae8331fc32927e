using System.Runtime.CompilerServices;

namespace GinRummy.Game;

/// <summary>Something that can go wrong for the player, and how the game goes on from there. Each feature declares its own.</summary>
/// <param name="Name">The name that texts use to refer to it.</param>
sealed partial record AppError([CallerMemberName] string Name = "")
{
    public static readonly AppError GenericError = new();

    /// <summary>The server can't save anything at the moment, so what the player does now doesn't count.</summary>
    public static readonly AppError ChangesNotSaved = new() { Text = "error.notSaved", Confirmed = null };

    /// <summary>The first part of the keys of the error's texts. The general texts choose their words by the error's name.</summary>
    public string Text { get; init; } = "generic.error.message";

    /// <summary>The action that follows when the player presses the button.</summary>
    public Action? Confirmed { get; init; } = new GenericErrorConfirmedAction();

    /// <summary>The action of a second button, for players who need help. Null if there is no such button.</summary>
    public Func<AppState, DeviceConfig, Action?> Help { get; init; } = (_, _) => null;

    public ErrorEnd End { get; init; }

    /// <summary>An error in the game itself, after which the screen below the popup goes on.</summary>
    static AppError Technical([CallerMemberName] string name = "") =>
        new(name) { Text = "error.technical", Confirmed = new ConfirmGenericErrorPopupAction() };
}

/// <summary>What happens to an error's popup when the player presses the button.</summary>
enum ErrorEnd
{
    Closes,

    /// <summary>The popup shows a spinner until the game closes it.</summary>
    Waits,

    /// <summary>The popup stays open, and the button can be pressed again.</summary>
    Stays,
}

partial struct AppState
{
    /// <summary>The error that the popup shows when it next opens.</summary>
    public AppError? lastError;
}

/// <summary>Something went wrong that the player should know.</summary>
sealed record ShowGenericErrorAction(AppError error) : Action;

/// <summary>The player has confirmed an error. The screen below decides what follows.</summary>
sealed record GenericErrorConfirmedAction : Action;

/// <summary>The player has confirmed an error after which the screen below simply goes on.</summary>
sealed record ConfirmGenericErrorPopupAction : Action, IMayGoUnheard;

sealed record CloseErrorPopupAction : Action, IMayGoUnheard;

sealed class ShowGenericErrorReducer : IReducer<ShowGenericErrorAction>
{
    public AppState Reduce(AppState state, ShowGenericErrorAction action) => state with { lastError = action.error };
}

sealed class ShowGenericErrorCommand(IPopupService popups) : ICommand<ShowGenericErrorAction>
{
    public void Execute(AppState state, ShowGenericErrorAction action) => popups.ShowSurely(PopupNames.ErrorMessage);
}

partial class LocaleDataKeys
{
    public const string AppError = "appError", GenericErrorType = "genericErrorType", MatchmakingErrorType = "matchmakingErrorType";
}
