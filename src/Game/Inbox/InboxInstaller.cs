namespace GinRummy.Game;

static class InboxInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<InboxService>();
        bindings.Single<UpdateInboxProcess>();
        bindings.Push("inbox_message_added", _ => new RequestInboxAction());
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, TakeInboxCommand>()
            .AddCommand<GameResultReadyAction, TakeInboxCommand>()
            .AddCommand<RequestInboxAction, RequestInboxCommand>()
            .AddCommand<RefreshInboxAction, MarkNewItemsCommand>());
    }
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

sealed class MarkNewItemsCommand(InventoryService inventory) : ICommand<RefreshInboxAction>
{
    public void Execute(AppState state, RefreshInboxAction action) => inventory.UpdateInboxFlag(action.inbox);
}

partial class LocaleDataKeys { public const string AppInboxUnreadMessageCount = "appInbox.unreadMessageCount"; }
