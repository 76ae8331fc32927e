namespace GinRummy.Game;

/// <summary>Explains what a knock does, the first time that the player can knock.</summary>
sealed class ExplainKnockCommand(SceneObject canvas, ILocalStorage storage)
    : ICommand<DiscardRequestAction>, ICommand<DiscardResponseAction>
{
    const string Name = "Knock hint";

    static readonly Setting<bool> Explained = new("isKnockExplained");

    public void Execute(AppState state, DiscardRequestAction action)
    {
        var request = action.value;
        if (request.responder != state.gameState.ownPlayerIndex || !request.options.Contains(DiscardResponseType.Knock)) return;
        // With fewer than two cards of deadwood the player has gin, and needs no knock.
        if (storage.Get(Explained) || canvas.Child(Name) != null || SortedHand.From(request.sortings).deadwood.Count < 2) return;
        var hint = canvas.Add<Image>(Name).Show(Look.Menu).Size(460, 96).At(0, 196).Object;
        (hint.Touchable, hint.Opacity) = (false, 0);
        hint.AddText("table.knock.hint", Look.OnTab with { LineHeight = 1.25f }).Fill(20, 10, 20, 10).Fit = new(Shrinks: true);
        // The hint waits until the drawn card is in the hand.
        _ = hint.FadeTo(1, 0.2f).After(0.8f);
    }

    public void Execute(AppState state, DiscardResponseAction action)
    {
        if (action.value.responder != state.gameState.ownPlayerIndex || canvas.Child(Name) is not { } hint) return;
        storage.Set(Explained, true);
        hint.Destroy();
    }
}
