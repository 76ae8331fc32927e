namespace GinRummy.Game;

/// <summary>
/// Another player: a new game. The window ends this one with everything that it knows, and makes another as at the start of the program. So
/// no feature has to forget its player.
/// </summary>
sealed class NewGame(
    Stage stage, Lazy<GamePlan> plan, Device device, Preferences preferences, ILocalStorage storage, DeeplinkDispatcher links,
    Dispatcher dispatcher)
    : ICommand<NewUserIdAction>
{
    /// <summary>Whose settings these are. A game that was killed while its player changed has left them to the next one.</summary>
    static readonly Setting<string?> Owner = new("settingsOwner") { IsPlayers = true };

    string? player;

    /// <summary>The player has deleted their account. They read the farewell before the next game begins.</summary>
    public bool Waits { get; set; }

    /// <summary>
    /// Another player has been signed in: through their account, or because the former one was deleted on another device. This can't wait, or
    /// what the game knows about the former player would be stored as theirs.
    /// </summary>
    public void Execute(AppState state, NewUserIdAction action)
    {
        if (action.userId is not { } id) return;
        player ??= storage.Get(Owner) ?? id;
        if (id == player) storage.Set(Owner, id);
        else if (!Waits) Begin();
    }

    public void Begin()
    {
        var samePlan = plan.Value;
        stage.Window.Replace(() =>
        {
            var next = stage.Next();
            // In its first frame, this game has ended and stored all it had to.
            next.Post(() => next.Begin(samePlan, Leave().Install));
            return next;
        });
    }

    Handover Leave()
    {
        storage.ForgetPlayer();
        // The next player is signed in, so their game doesn't have to do it again.
        storage.SetActiveThirdPartyToken(null);
        // Whoever has deleted their account begins as a guest, whatever account they tried to link before.
        return new(device, preferences, links.Unfollowed, Waits ? null : dispatcher.AppState.SwitchedAccount);
    }
}

/// <summary>All that a game leaves to the next one.</summary>
/// <param name="Preferences">With a full disk, they know more than their file.</param>
/// <param name="Links">Links that this game hasn't followed.</param>
/// <param name="Account">The account through which the next player has signed in, if they did so here.</param>
sealed record Handover(Device Device, Preferences Preferences, IEnumerable<StartLink> Links, SwitchedAccount? Account)
{
    public void Install(Bindings bindings)
    {
        bindings.Instance(this);
        bindings.Instance(Device);
        bindings.Instance(Preferences);
        if (Account != null) bindings.Instance(Account);
        foreach (var link in Links) bindings.Instance(link);
    }
}
