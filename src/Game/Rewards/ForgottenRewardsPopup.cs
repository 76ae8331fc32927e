namespace GinRummy.Game;

/// <summary>
/// Hands out the rewards that the player had left behind, such as those of yesterday's missions. The player already owns them.
/// </summary>
sealed class ForgottenRewardsPopup : PopupScreen<HandoutView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<OpenPopupAction, ShowForgottenRewardsCommand>();
}

partial class PopupNames { public const string ForgottenRewards = "Popup_Forgotten_Rewards"; }

/// <summary>A place where players leave rewards behind. Features bind their own.</summary>
/// <param name="Message">The type of the server's messages that it has given them. Their attributes are what there was.</param>
/// <param name="Text">The key of the text that says where they were.</param>
sealed record ForgottenPlace(string Message, string Picture, string Text);

sealed class ForgottenRewards(InboxService inbox, IEnumerable<ForgottenPlace> places, IPopupService popups) : IHomeNews
{
    public HomeNewsOrder Place => HomeNewsOrder.Forgotten;

    public bool HasNews => places.Any(place => inbox.GetMessagesOf(place.Message).Count > 0);

    public void Show(AppState state)
    {
        if (HasNews) popups.Show(PopupNames.ForgottenRewards);
    }
}

/// <summary>The rewards were given while the player was at home.</summary>
sealed class OfferForgottenRewardsCommand(ForgottenRewards rewards, HomeNews news) : ICommand<RefreshInboxAction>
{
    public void Execute(AppState state, RefreshInboxAction action)
    {
        if (rewards.HasNews) news.Add(rewards);
    }
}

/// <summary>Shows everything at once. Whoever was away for long may have several messages, and from several places.</summary>
sealed class ShowForgottenRewardsCommand(
    HandoutView view, IEnumerable<ForgottenPlace> places, InboxService inbox, InventoryService inventory, RewardPictures pictures,
    Popup popup) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Show().Forget();

    async Task Show()
    {
        var found = places.Where(place => inbox.GetMessagesOf(place.Message).Count > 0).ToArray();
        var messages = found.SelectMany(place => inbox.GetMessagesOf(place.Message)).ToList();
        inbox.RemoveEntries([.. messages.Select(message => message.messageId)]);
        var (picture, text) = found is [var only] ? (only.Picture, only.Text) : ("Gift", "forgotten.body");
        var goods = Read(messages);
        try
        {
            view.Hold(goods);
            if (goods.Count > 0) await view.Show(new(picture, "forgotten.title", text, goods, pictures.Of));
        }
        finally { popup.Close(); }
    }

    List<GoodsUpdate> Read(List<Message> messages) =>
    [
        .. messages.SelectMany(message => message.attributes).GroupBy(part => part.name, (name, parts) => new GoodsUpdate
        {
            item = new() { name = name, amount = inventory.GetBalance(name) },
            changeAmount = parts.Sum(part => long.TryParse(part.value, out var amount) ? amount : 0),
        }),
    ];
}
