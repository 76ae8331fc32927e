using System.Runtime.CompilerServices;

namespace GinRummy.Game;

/// <summary>Something that can go wrong for the player, and how the game goes on from there. Each feature declares its own.</summary>
/// <param name="Name">The name that texts use to refer to it.</param>
sealed partial record AppError([CallerMemberName] string Name = "")
{
    public static readonly AppError GenericError = new();

    /// <summary>The first part of the keys of the error's texts. The general texts choose their words by the error's name.</summary>
    public string Text { get; init; } = "generic.error.message";

    /// <summary>The action that follows when the player presses the button. Null: the screen below the popup simply goes on.</summary>
    public Action? Confirmed { get; init; }

    /// <summary>The action of a second button, for players who need help. Null if there is no such button.</summary>
    public Func<AppState, DeviceConfig, Action?> Help { get; init; } = (_, _) => null;

    public ErrorEnd End { get; init; }

    /// <summary>The player has to start the game again, wherever they are by then.</summary>
    public bool EndsGame { get; init; }

    /// <summary>Whether the game goes on elsewhere, or otherwise, once the player has read it.</summary>
    public bool LeadsOn => Confirmed != null;

    /// <summary>An error in the game itself.</summary>
    static AppError Technical([CallerMemberName] string name = "") => new(name) { Text = "error.technical" };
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
    /// <summary>The error on the screen, or the last one.</summary>
    public AppError? lastError;
}

/// <summary>Something went wrong that the player should know.</summary>
sealed record ShowGenericErrorAction(AppError error) : Action;

/// <summary>It is this error's turn.</summary>
sealed record GenericErrorDueAction(AppError error) : Action;

sealed record CloseErrorPopupAction : Action, IMayGoUnheard;

sealed class GenericErrorReducer : IReducer<GenericErrorDueAction>
{
    public AppState Reduce(AppState state, GenericErrorDueAction action) => state with { lastError = action.error };
}

sealed class ShowGenericErrorCommand(IPopupService popups, Dispatcher dispatcher, SceneService scenes) : ICommand<ShowGenericErrorAction>
{
    public void Execute(AppState state, ShowGenericErrorAction action) => Show(action.error).Forget();

    async Task Show(AppError error)
    {
        var scene = scenes.currentSceneName;
        await scenes.UntilLoaded();
        if (!IsOutdated()) popups.ShowInTurn(PopupNames.ErrorMessage, new GenericErrorDueAction(error), IsNews);

        // If anything has led the player on, another way on would only confuse them, or lead nowhere.
        bool IsOutdated() => error.LeadsOn && !error.EndsGame && scenes.currentSceneName != scene;

        // The same goes for the error before this one.
        bool IsNews() => dispatcher.AppState.lastError is var before && error != before
            && (!error.LeadsOn || error.EndsGame || before?.LeadsOn != true && !IsOutdated());
    }
}

partial class LocaleDataKeys
{
    public const string AppError = "appError", GenericErrorType = "genericErrorType", MatchmakingErrorType = "matchmakingErrorType";
}
