namespace GinRummy.Game;

/// <summary>
/// Hands out what missions have brought whose rewards the player hadn't collected when the day was over. The player already owns it.
/// </summary>
sealed class ForgottenRewardsPopup : PopupScreen<QuestRewardsView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<OpenPopupAction, ShowForgottenRewardsCommand>();
}

partial class PopupNames { public const string ForgottenRewards = "Popup_Missions_Forgotten"; }

sealed class ForgottenRewards(InboxService inbox, IPopupService popups) : IHomeNews
{
    public HomeNewsTurn Turn => HomeNewsTurn.Missions;

    public bool HasNews => inbox.GetMessagesOf(MissionMessages.Paid).Count > 0;

    public void Show(AppState state)
    {
        if (HasNews) popups.Show(PopupNames.ForgottenRewards);
    }
}

/// <summary>The day ended while the player was at home.</summary>
sealed class OfferForgottenRewardsCommand(ForgottenRewards rewards, HomeNews news) : ICommand<RefreshInboxAction>
{
    public void Execute(AppState state, RefreshInboxAction action)
    {
        if (rewards.HasNews) news.Add(rewards);
    }
}

sealed class ShowForgottenRewardsCommand(QuestRewardsView view, InboxService inbox, InventoryService inventory, Popup popup)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Show(inbox.GetMessagesOf(MissionMessages.Paid)).Forget();

    async Task Show(List<Message> notices)
    {
        inbox.RemoveEntries([.. notices.Select(notice => notice.messageId)]);
        // Someone who was away for long may have several notices.
        var goods = notices.SelectMany(notice => notice.attributes).GroupBy(part => part.name, (name, parts) => new GoodsUpdate
        {
            item = new() { name = name, amount = inventory.GetBalance(name) },
            changeAmount = parts.Sum(part => long.TryParse(part.value, out var amount) ? amount : 0),
        });
        try { await view.ShowForgotten([.. goods]); }
        finally { popup.Close(); }
    }
}
