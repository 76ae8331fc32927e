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
        .AddCommand<BackButtonAction, LeavePacksCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<OpenCollectionsPackProcess>();
}

/// <summary>The player wants to open a pack.</summary>
/// <param name="type">The type of the pack. The best one of that type is opened.</param>
sealed record PackClickAction(string type) : Action;

sealed class ShowPacksCommand(PackInventoryView view, CollectionsService collections) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (!view.Opening.IsOn) view.Show(collections.packTypes);
    }
}

sealed class OpenPackCommand(OpenCollectionsPackProcess process) : ICommand<PackClickAction>
{
    public void Execute(AppState state, PackClickAction action) => process.Execute(action.type).Forget();
}

/// <summary>The popup can't be closed while a pack is being opened.</summary>
sealed class LeavePacksCommand(PackInventoryView view, Popup popup) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!view.Opening.IsOn) popup.Close();
    }
}

/// <summary>
/// Shows a pack being opened: its cards fly into the album, and the player gets the rewards for what they complete. Then come the packs
/// that are left.
/// </summary>
sealed class OpenCollectionsPackProcess(
    PackInventoryView view, Popup popup, CollectionsService collections, Patience patience, AlbumStage stage, CompletionRewards rewards,
    IEventStreamDispatcher events)
{
    public async Task Execute(string type)
    {
        if (view.Opening.IsOn || collections.packTypes.Find(pack => pack.type == type) is not { amount: > 0, next: { } pack }) return;
        await Show(type, collections.OpenPack(pack.name));
    }

    /// <summary>Shows the cards of a pack that was opened after the player had stopped waiting for it.</summary>
    public async Task ShowLate()
    {
        if (!view.Opening.IsOn && collections.latePack is { } late) await Show(late.type, Task.FromResult(late.answer));
    }

    async Task Show(string type, Task<OpenedPackAnswer> opening)
    {
        view.Opening.IsOn = true;
        stage.Albums?.AwaitCards();
        try
        {
            // While the pack moves to the middle, the server may already answer.
            await view.Take(type);
            var answer = await patience.For(opening, late: answer => new PackOpenedLateAction(type, answer));
            collections.latePack = null;
            await view.Opening.Reveal(answer.grantedAndDuplicateItems);
            if (stage.Albums != null) view.ShowAlbumBehind();
            await view.Opening.Store(stage.Albums);
            events.Enqueue(new CollectionsChangedAction());
            await rewards.Show(answer.finishedInfo);
        }
        catch (OperationCanceledException) { }
        catch (CollectionsException error)
        {
            events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.PackNotAvailable, error.Message));
            events.Enqueue(new CollectionsDataOutdatedAction());
        }
        finally
        {
            view.Opening.IsOn = false;
            stage.Albums?.Release();
        }
        if (view.IsLeft) return;
        if (collections.availablePacks > 0 && collections.album?.isComplete == false) view.Return(collections.packTypes);
        else popup.Close();
    }
}

/// <summary>A pack was opened after the player had stopped waiting for it.</summary>
sealed record PackOpenedLateAction(string type, OpenedPackAnswer answer) : Action;

/// <summary>
/// Shows the player their late cards if they are at home or in the albums, once they have closed what they are reading. Elsewhere they
/// aren't interrupted, and see them when they open their packs.
/// </summary>
sealed class KeepLatePackCommand(CollectionsService collections, AlbumStage album, IPopupService popups, Dispatcher dispatcher, Stage stage,
    IEventStreamDispatcher events) : ICommand<PackOpenedLateAction>
{
    public void Execute(AppState state, PackOpenedLateAction action)
    {
        collections.latePack = action;
        events.Enqueue(new CollectionsDataOutdatedAction());
        Show(action).Forget();
    }

    async Task Show(PackOpenedLateAction action)
    {
        while (popups.IsAnyVisible)
        {
            await popups.AllClosed.Next();
            // The last popup may lead to another screen.
            await stage.NextFrame();
        }
        if (collections.latePack == action && (dispatcher.AppState.currentScene == SceneNames.Home || album.Albums != null))
            popups.Show(PopupNames.PackInventory, blockBackground: album.Albums == null);
    }
}

sealed class ShowLatePackCommand(OpenCollectionsPackProcess process) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => process.ShowLate().Forget();
}
