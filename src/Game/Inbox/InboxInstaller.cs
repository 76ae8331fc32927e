namespace GinRummy.Game;

/// <summary>The server's messages, and the letters that the player reads.</summary>
static class InboxInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<InboxService>();
        bindings.Single<UpdateInboxProcess>();
        bindings.Single<LetterService>();
        bindings.Single<AppInboxService>();
        bindings.Single<OwnLetters>();
        bindings.Push("inbox_message_added", _ => new RequestInboxAction());
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, TakeInboxCommand>()
            .AddCommand<GameResultReadyAction, TakeInboxCommand>()
            .AddCommand<RequestInboxAction, RequestInboxCommand>());
        bindings.Transient<InboxButton>();
        bindings.Template("Poster", OpenLetter.Poster);
        bindings.Screen<InboxScene>(SceneNames.AppInbox, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Link("goto=inbox", _ => new OpenAppInboxSceneAction(),
            [SceneNames.PlayerProfile, SceneNames.Settings, SceneNames.Home, SceneNames.Leagues, SceneNames.TableSelection,
                SceneNames.Inventory, SceneNames.Social, SceneNames.SpecialEvent]);
        // Links from outside can't delete messages, since anybody can write such a link.
        bindings.Link("action=deleteinboxmessage",
            link => new DeleteInboxMessageDeeplinkAction(link.isFromOutside ? null : link["messageid"]));
        bindings.Link("action=deleteactiveinboxmessage", link =>
            link.isFromOutside ? new CloseActiveInboxDeeplinkAction() : new DeleteActiveInboxDeeplinkAction(), [SceneNames.AppInbox]);
        bindings.Link("action=closeactiveinboxmessage", _ => new CloseActiveInboxDeeplinkAction(), [SceneNames.AppInbox]);
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, LoadLettersCommand>()
            .AddCommand<CampaignRewardsReceivedAction, LoadLettersCommand>()
            .AddCommand<RequestInboxAction, LoadLettersCommand>()
            .AddCommand<OpenAppInboxSceneAction, OpenInboxCommand>()
            .AddCommand<DeleteInboxMessageDeeplinkAction, DeleteMessageCommand>()
            .AddCommand<UserDataTakenAction, UpdateOwnLettersCommand>());
    }
}

/// <summary>A link deletes the server's message "messageid". Null: the link names none, or isn't allowed to delete it.</summary>
sealed record DeleteInboxMessageDeeplinkAction(string? messageId) : Action;

sealed class DeleteMessageCommand(InboxService inbox, IEventStreamDispatcher events) : ICommand<DeleteInboxMessageDeeplinkAction>
{
    public void Execute(AppState state, DeleteInboxMessageDeeplinkAction action)
    {
        if (action.messageId == null) return;
        inbox.RemoveEntries(action.messageId);
        events.Enqueue(new BadgesChangedAction());
    }
}

/// <summary>Reloads the letters: there may be new ones, and those whose present has been taken are gone.</summary>
sealed class LoadLettersCommand(LetterService letters) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => letters.Load().Forget();
}

sealed class TakeInboxCommand(InboxService inbox) : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => inbox.SetData(action.userData.inbox);
    public void Execute(AppState state, GameResultReadyAction action) => inbox.SetData(action.gameResult.inbox);
}

sealed class RequestInboxCommand(UpdateInboxProcess update) : ICommand<RequestInboxAction>
{
    public void Execute(AppState state, RequestInboxAction action) => update.Execute().Forget();
}

partial class LocaleDataKeys { public const string AppInboxUnreadMessageCount = "appInbox.unreadMessageCount"; }
