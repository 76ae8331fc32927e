using System.Runtime.CompilerServices;

namespace GinRummy.Game;

/// <summary>Something that can go wrong for the player, and how the game goes on from there. Each feature declares its own.</summary>
/// <param name="Name">By which texts know it.</param>
sealed partial record AppError([CallerMemberName] string Name = "")
{
    public static readonly AppError GenericError = new();

    /// <summary>The server can't save anything at the moment, so what the player does now doesn't count.</summary>
    public static readonly AppError ChangesNotSaved = new() { Text = "error.notSaved", Confirmed = null };

    /// <summary>What the keys of the error's texts begin with. The general texts choose their words by the error's name.</summary>
    public string Text { get; init; } = "generic.error.message";

    /// <summary>Follows when the player presses the button.</summary>
    public Action? Confirmed { get; init; } = new GenericErrorConfirmedAction();

    /// <summary>Follows from a second button, for those who can't go on alone. Null: there is none.</summary>
    public Func<AppState, DeviceConfig, Action?> Help { get; init; } = (_, _) => null;

    public ErrorEnd End { get; init; }

    /// <summary>A fault in the game itself, after which the screen below the popup goes on.</summary>
    static AppError Technical([CallerMemberName] string name = "") =>
        new(name) { Text = "error.technical", Confirmed = new ConfirmGenericErrorPopupAction() };
}

/// <summary>What becomes of an error's popup when the player presses the button.</summary>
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
    /// <summary>What the error popup is about when it opens next.</summary>
    public AppError? lastError;
}

/// <summary>Something went wrong that the player should know.</summary>
sealed record ShowGenericErrorAction(AppError error) : Action;

/// <summary>The player has confirmed an error. What follows is for the screen below to say.</summary>
sealed record GenericErrorConfirmedAction : Action;

/// <summary>The player has confirmed an error after which the screen below simply goes on.</summary>
sealed record ConfirmGenericErrorPopupAction : Action;

sealed record CloseErrorPopupAction : Action;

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
