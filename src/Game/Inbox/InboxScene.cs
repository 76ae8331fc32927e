namespace GinRummy.Game;

/// <summary>Letters to the player, the newest first. One can be open at a time, and its buttons lead to what it is about.</summary>
sealed class InboxScene : SceneScreen<InboxView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, EnterInboxCommand>()
        .AddCommand<AppInboxMessagesChangedAction, ShowInboxCommand>()
        .AddCommand<AppInboxMessageClickedAction, OpenLetterCommand>()
        .AddCommand<AppInboxLinksAction, FollowInboxLinksCommand>()
        .AddCommand<DeleteActiveInboxDeeplinkAction, CloseInboxMessageCommand>()
        .AddCommand<CloseActiveInboxDeeplinkAction, CloseInboxMessageCommand>()
        // What a letter offered may have been there only once.
        .AddCommand<SoftCurrencyPurchaseSuccessAction, LoadLettersCommand>()
        .AddCommand<BackButtonAction, InboxBackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar();
    }
}

partial class SceneNames
{
    public const string AppInbox = "Inbox";
}

/// <summary>The player wants to read their letters.</summary>
sealed record OpenAppInboxSceneAction : Action;

/// <summary>The button on the top bar that leads to the letters. It shows how many are unread.</summary>
sealed class InboxButton(AppInboxService inbox, LocalizationService texts, IEventStreamDispatcher events) : ITopBarItem
{
    Badge unread = null!;

    public void Join(TopMenuBarView bar, DispatcherConfig screen)
    {
        var button = bar.Place.AddIconButton("Inbox").Size(46, 46).At(Corner.Right, -70)
            .OnClick(() => events.Enqueue(new OpenAppInboxSceneAction()));
        unread = button.Object.AddBadge();
        screen.AddListener<AppInboxMessagesChangedAction>((_, _) => Update());
    }

    public void Update()
    {
        var count = inbox.GetUnreadMessages().Count;
        texts.SetLocaleData(LocaleDataKeys.AppInboxUnreadMessageCount, count);
        unread.Show(count);
    }
}

sealed record AppInboxMessageClickedAction(Letter letter) : Action;

/// <summary>A button of a letter was tapped.</summary>
sealed record AppInboxLinksAction(string? links) : Action;

/// <summary>The links "deleteActiveInboxMessage" and "closeActiveInboxMessage", for the buttons of the letter that is open.</summary>
sealed record DeleteActiveInboxDeeplinkAction : Action;

sealed record CloseActiveInboxDeeplinkAction : Action;

sealed class OpenInboxCommand(AppInboxService inbox, SceneService scenes, ITrackingService tracking) : ICommand<OpenAppInboxSceneAction>
{
    public void Execute(AppState state, OpenAppInboxSceneAction action)
    {
        tracking.Track("Open_Inbox", 1,
            new() { ["number_new_messages"] = inbox.GetUnreadMessages().Count, ["number_messages"] = inbox.GetAllMessages().Count });
        scenes.Open(SceneNames.AppInbox, addToHistory: state.currentScene != SceneNames.Challenges);
    }
}

sealed class EnterInboxCommand(InboxView view, AppInboxService inbox, LetterService letters)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        view.Show(inbox.GetAllMessages());
        letters.Load().Forget();
    }
}

sealed class ShowInboxCommand(InboxView view, AppInboxService inbox) : ICommand<AppInboxMessagesChangedAction>
{
    public void Execute(AppState state, AppInboxMessagesChangedAction action) => view.Update(inbox.GetAllMessages());
}

/// <summary>Opens a letter. If it has no text, its link is followed at once.</summary>
sealed class OpenLetterCommand(InboxView view, AppInboxService inbox, IEventStreamDispatcher events)
    : ICommand<AppInboxMessageClickedAction>
{
    public void Execute(AppState state, AppInboxMessageClickedAction action)
    {
        inbox.MarkAsRead(action.letter.id);
        if (string.IsNullOrWhiteSpace(action.letter.text)) events.Enqueue(new AppInboxLinksAction(action.letter.deeplink));
        else view.Open(action.letter);
    }
}

sealed class FollowInboxLinksCommand(DeeplinkDispatcher links) : ICommand<AppInboxLinksAction>
{
    public void Execute(AppState state, AppInboxLinksAction action)
    {
        foreach (var link in (action.links ?? "").Split(';', StringSplitOptions.RemoveEmptyEntries))
            links.DispatchDeeplink(link, isFromOutside: false);
    }
}

sealed class CloseInboxMessageCommand(InboxView view, AppInboxService inbox)
    : ICommand<DeleteActiveInboxDeeplinkAction>, ICommand<CloseActiveInboxDeeplinkAction>
{
    public void Execute(AppState state, DeleteActiveInboxDeeplinkAction action)
    {
        if (view.Opened is not { } letter) return;
        view.Close();
        inbox.DeleteMessage(letter.id);
    }

    public void Execute(AppState state, CloseActiveInboxDeeplinkAction action) => view.Close();
}

/// <summary>The back key closes the open letter first, and then leaves the inbox.</summary>
sealed class InboxBackCommand(InboxView view, BackCommand back) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (view.Opened == null) back.Execute(state, action);
        else view.Leave();
    }
}
