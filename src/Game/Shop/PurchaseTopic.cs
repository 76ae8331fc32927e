namespace GinRummy.Game;

/// <summary>What the purchase popup asks the player, or tells them.</summary>
/// <param name="item">What it offers, if anything.</param>
sealed record PurchaseTopic(ShopItem? item = null)
{
    /// <summary>What led to it.</summary>
    public PaymentTrackingData source = PaymentTrackingData.Shop;

    /// <summary>What the player has run out of. The item brings it, or gems to buy it with.</summary>
    public Lack? lack;

    /// <summary>Follows once the player has the item.</summary>
    public Action? then;

    /// <summary>The popup needn't ask, because the player has already decided elsewhere.</summary>
    public bool isDecided;

    /// <summary>Why nothing was bought.</summary>
    public PurchaseError? error;

    /// <summary>What couldn't be bought. Null: whatever the popup is buying.</summary>
    public string? product;
}

/// <summary>
/// Opens the purchase popup. If it is open, the topic waits for its turn, unless it is about what the popup is buying at the moment.
/// </summary>
sealed record PurchaseTopicAction(PurchaseTopic topic) : Action;

partial class PopupNames { public const string Shop = "Popup_Shop"; }

/// <summary>The topics that the purchase popup hasn't shown yet.</summary>
sealed class PurchaseTopics(
    IPopupService popups, SceneService scenes, ILifeCycleEventSource lifeCycle, Dispatcher dispatcher, Stage stage)
{
    readonly List<PurchaseTopic> waiting = [];

    public void Add(PurchaseTopic topic)
    {
        waiting.Add(topic);
        ShowNext();
    }

    /// <summary>Opens the popup for the next topic, if there is one.</summary>
    public void ShowNext() => ShowOutsideMatches().Forget();

    /// <summary>News of an earlier purchase doesn't cover the card table, or the search that ends there.</summary>
    async Task ShowOutsideMatches()
    {
        // Whoever has closed the popup may be on the way to another scene, which would close the next one unread.
        await stage.NextFrame();
        while (scenes.IsInProgress() || dispatcher.AppState.isSearching || lifeCycle.InGamePlay) await stage.Delay(0.3f);
        if (waiting.Count > 0) popups.ShowSurely(PopupNames.Shop);
    }

    public PurchaseTopic? Take()
    {
        var next = waiting.FirstOrDefault();
        if (next != null) waiting.RemoveAt(0);
        return next;
    }

    /// <summary>This topic needn't wait any longer.</summary>
    public void Remove(PurchaseTopic shown) => waiting.RemoveAll(topic => ReferenceEquals(topic, shown));
}

sealed class PurchaseTopicCommand(PurchaseTopics topics) : ICommand<PurchaseTopicAction>
{
    public void Execute(AppState state, PurchaseTopicAction action) => topics.Add(action.topic);
}
