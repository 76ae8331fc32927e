namespace GinRummy.Game;

/// <summary>What can go wrong with the albums. The texts choose their words by the name.</summary>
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

/// <summary>Something that the player wanted to do with the albums didn't work.</summary>
sealed record CollectionsErrorAction(CollectionsErrorId id, string message = "") : Action;

/// <summary>The player has read that the album is over. There may be a new one.</summary>
sealed record AlbumTimeExpiredErrorConfirmAction : Action;

sealed class CollectionsErrorCommand(LocalizationService texts, IEventStreamDispatcher events) : ICommand<CollectionsErrorAction>
{
    public void Execute(AppState state, CollectionsErrorAction action)
    {
        if (action.message != "") Log.Warn($"{action.id}: {action.message}");
        texts.SetLocaleData(LocaleDataKeys.CollectionsError, $"{action.id}");
        events.Enqueue(new ShowGenericMessageAction(new(
            texts.Say("collections.popup.error.title"), texts.Say("collections.popup.error.body"),
            texts.Say("collections.popup.error.buttonText"),
            action.id is CollectionsErrorId.CollectionsAlbumExpired or CollectionsErrorId.NoAlbumRunning
                ? new AlbumTimeExpiredErrorConfirmAction() : null)));
    }
}

partial class LocaleDataKeys { public const string CollectionsError = "collections.popup.error.id"; }
