namespace GinRummy.Game;

/// <summary>What can go wrong with the albums. The error texts are chosen by these names.</summary>
enum CollectionsErrorId
{
    AlbumGenericError,
    PackNotAvailable,
    CollectionsAlbumExpired,
    ShowCompletionRewardsFailed,
    CollectionsDataUpdateFailed,
    AlbumAlreadyFinished,
    NoAlbumRunning,
    JokerExchangeFailed,
    UseLowerTierJokerAttempt,
}

/// <summary>Something that the player tried to do with the albums has failed.</summary>
sealed record CollectionsErrorAction(CollectionsErrorId id, string message = "") : Action;

/// <summary>The player has confirmed the message that the album is over. There may be a new one.</summary>
sealed record AlbumTimeExpiredErrorConfirmAction : Action;

/// <summary>The player has confirmed the message about a pack that couldn't be opened, and goes on in their album.</summary>
sealed record CollectionsCloseAllPopupsAction : Action;

sealed class CloseAllPopupsCommand(IPopupService popups) : ICommand<CollectionsCloseAllPopupsAction>
{
    public void Execute(AppState state, CollectionsCloseAllPopupsAction action) => popups.CloseAll();
}

sealed class CollectionsErrorCommand(LocalizationService texts, IEventStreamDispatcher events) : ICommand<CollectionsErrorAction>
{
    public void Execute(AppState state, CollectionsErrorAction action)
    {
        if (action.message != "") Log.Warn($"{action.id}: {action.message}");
        texts.SetLocaleData(LocaleDataKeys.CollectionsError, $"{action.id}");
        events.Enqueue(new ShowGenericMessageAction(new(
            texts.Say("collections.popup.error.title"), texts.Say("collections.popup.error.body"),
            texts.Say("collections.popup.error.buttonText"),
            action.id switch
            {
                CollectionsErrorId.CollectionsAlbumExpired or CollectionsErrorId.NoAlbumRunning => new AlbumTimeExpiredErrorConfirmAction(),
                CollectionsErrorId.PackNotAvailable => new CollectionsCloseAllPopupsAction(),
                _ => null,
            })));
    }
}

partial record AppError { public static readonly AppError CollectionsDataLoadingFailed = new(); }

partial class LocaleDataKeys { public const string CollectionsError = "collections.popup.error.id"; }
