namespace GinRummy.Game;

/// <summary>
/// The loading screen when people try the game and others watch them: it says who plays, so that what the game tells of them can be found.
/// </summary>
sealed class UserTestBootScene : BootScene
{
    protected override void Install(Bindings bindings)
    {
        base.Install(bindings);
        bindings.Single<UserTestNote>();
    }
}

/// <summary>The player's id, and a way that leads past home to the tables.</summary>
sealed class UserTestNote : IScreenPart
{
    readonly Label player;
    readonly Button start;

    public UserTestNote(SceneObject canvas, DeeplinkDispatcher links)
    {
        player = canvas.AddText("", Look.Body).Size(440, 28).At(Corner.Bottom, 0, 384);
        start = canvas.AddButton("userTest.start").Size(260, 64).At(Corner.Bottom, 0, 292);
        start.Object.Interactable = false;
        start.OnClick(() =>
        {
            start.SetBusy();
            links.DispatchDeeplink("com.velloran.cardgame://?goto=table_selection", isFromOutside: false);
        });
    }

    public void Map(DispatcherConfig config) => config.AddListener<UserDataReadyAction>((_, _) =>
    {
        player.SetText("userTest.player");
        start.Object.Interactable = true;
    });
}
