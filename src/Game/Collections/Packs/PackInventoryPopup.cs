namespace GinRummy.Game;

/// <summary>The player's packs. A tap opens one, and its cards fly into the album behind the popup.</summary>
sealed class PackInventoryPopup : PopupScreen<PackInventoryView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowPacksCommand>()
        .AddCommand<CollectionsChangedAction, ShowPacksCommand>()
        .AddCommand<OpenPopupAction, ShowLatePackCommand>()
        .AddCommand<PackOpenedLateAction, ShowLatePackCommand>()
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
        await Show(type, collections.OpenPack(pack.name));
    }

    /// <summary>Shows the cards of packs that were opened after the player had stopped waiting for them.</summary>
    public async Task ShowLate()
    {
        if (!view.Opening.IsOn && !view.IsLeft && collections.LatePack is { } late) await Show(late.type, Task.FromResult(late.answer));
    }

    async Task Show(string type, Task<OpenedPackAnswer> opening)
    {
        var hasCompleted = false;
        view.Opening.IsOn = true;
        stage.Albums?.AwaitCards();
        try
        {
            // While the pack moves to the middle, the server may already answer.
            await view.Take(type);
            var answer = await timeout.For(opening, late: answer => new PackOpenedLateAction(type, answer));
            answer.IsSeen = true;
            texts.Describe(collections);
            await view.Opening.Reveal(answer.grantedAndDuplicateItems);
            if (stage.Albums != null) view.ShowAlbumBehind();
            await view.Opening.Store(stage.Albums);
            if (view.IsLeft)
            {
                // Whoever has been led elsewhere sees the cards when they are back.
                answer.IsSeen = false;
                events.Enqueue(new PackOpenedLateAction(type, answer));
                return;
            }
            events.Enqueue(new CollectionsChangedAction());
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
        if (collections.LatePack != null || collections.AvailablePacks > 0 && collections.album?.IsComplete == false)
        {
            await view.Return(collections.PackTypes);
            await ShowLate();
        }
        else if (hasCompleted && scenes.currentSceneName == SceneNames.CollectionsItems)
            scenes.Open(SceneNames.CollectionsAlbums, addToHistory: false);
        else popup.Close();
    }
}

/// <summary>A pack was opened after the player had stopped waiting for it.</summary>
sealed record PackOpenedLateAction(string type, OpenedPackAnswer answer) : Action;

/// <summary>
/// Shows the player their late cards at home or in the albums, once they have closed what they are reading. Elsewhere they aren't
/// interrupted, and see them when they are back.
/// </summary>
sealed class KeepLatePackCommand(
    CollectionsService collections, IPopupService popups, SceneService scenes, Stage stage, IEventStreamDispatcher events)
    : ICommand<PackOpenedLateAction>
{
    public void Execute(AppState state, PackOpenedLateAction action)
    {
        collections.LatePacks.Add(action);
        events.Enqueue(new CollectionsDataOutdatedAction());
        Show().Forget();
    }

    async Task Show()
    {
        while (collections.LatePack != null)
        {
            if (!popups.IsAnyVisible && !scenes.IsInProgress()
                && scenes.currentSceneName is SceneNames.Home or SceneNames.CollectionsAlbums)
                popups.Show(PopupNames.PackInventory, blockBackground: scenes.currentSceneName == SceneNames.Home);
            await stage.Delay(0.3f);
        }
    }
}

sealed class ShowLatePackCommand(OpenCollectionsPackProcess process, Stage stage) : ICommand<Action>
{
    /// <summary>If the popup has just opened, the packs are in their places only at the end of the frame.</summary>
    public void Execute(AppState state, Action action) => stage.AtEndOfFrame(() => process.ShowLate().Forget());
}
