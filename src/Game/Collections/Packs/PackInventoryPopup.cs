namespace GinRummy.Game;

/// <summary>The player's packs. A tap opens one, and its cards fly into the album behind the popup.</summary>
sealed class PackInventoryPopup : PopupScreen<PackInventoryView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowPacksCommand>()
        .AddCommand<CollectionsChangedAction, ShowPacksCommand>()
        .AddCommand<PackClickAction, OpenPackCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<OpenCollectionsPackProcess>();
}

/// <summary>The player wants to open a pack.</summary>
/// <param name="type">The type of the pack. The best one of that type is opened.</param>
sealed record PackClickAction(string type) : Action;

sealed class ShowPacksCommand(PackInventoryView view, CollectionsService collections) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (!view.Opening.IsOn) view.Show(collections.PackTypes);
    }
}

/// <summary>
/// Opens a pack. If a new album has begun since the popup was opened, the player first has to choose their route, on the page of the albums.
/// </summary>
sealed class OpenPackCommand(OpenCollectionsPackProcess process, CollectionsService collections, SceneService scenes)
    : ICommand<PackClickAction>
{
    public void Execute(AppState state, PackClickAction action)
    {
        if (collections.album?.HasChoice == true) scenes.Open(SceneNames.CollectionsAlbums);
        else process.Execute(action.type).Forget();
    }
}

/// <summary>
/// Shows a pack being opened: its cards fly into the album, and the player gets the rewards for what they complete. Then come the packs
/// that are left. Whoever came here from a page of the album goes back to the album if the last pack has completed something.
/// </summary>
sealed class OpenCollectionsPackProcess(
    PackInventoryView view, Popup popup, CollectionsService collections, AnswerTimeout timeout, AlbumStage stage, CompletionRewards rewards,
    SceneService scenes, LocalizationService texts, IEventStreamDispatcher events)
{
    public async Task Execute(string type)
    {
        if (view.Opening.IsOn || collections.PackTypes.Find(pack => pack.type == type) is not { amount: > 0, next: { } pack }) return;
        var (opening, hasCompleted) = (collections.OpenPack(pack.name), false);
        view.Opening.IsOn = true;
        stage.Albums?.AwaitCards();
        try
        {
            // While the pack moves to the middle, the server may already answer.
            await view.Take(type);
            var answer = await timeout.For(opening);
            texts.Describe(collections);
            await view.Opening.Reveal(answer.grantedAndDuplicateItems);
            if (stage.Albums != null) view.ShowAlbumBehind();
            await view.Opening.Store(stage.Albums);
            events.Enqueue(new CollectionsChangedAction());
            if (view.IsLeft) return;
            hasCompleted = rewards.PagesOf(answer.finishedInfo).Count > 0;
            await rewards.Show(answer.finishedInfo);
        }
        catch (OperationCanceledException) { }
        catch (CollectionsException error)
        {
            if (popup.IsOpen) events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.PackNotAvailable, error.Message));
        }
        finally
        {
            view.Opening.IsOn = false;
            stage.Albums?.Release();
        }
        if (view.IsLeft) return;
        if (collections is { AvailablePacks: > 0, album.IsComplete: false }) await view.Return(collections.PackTypes);
        else if (hasCompleted && scenes.currentSceneName == SceneNames.CollectionsItems)
            scenes.Open(SceneNames.CollectionsAlbums, addToHistory: false);
        else popup.Close();
    }
}
