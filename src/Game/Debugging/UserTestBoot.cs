namespace GinRummy.Game;

/// <summary>
/// The loading screen for user tests, in which people are watched while they play. It shows the player's id, so that what the game reports
/// about them can be found.
/// </summary>
sealed class UserTestBootScene : BootScene
{
    protected override void Install(Bindings bindings)
    {
        base.Install(bindings);
        bindings.Single<UserTestNote>();
    }
}

/// <summary>The player's id, and a button that leads straight to the tables instead of home.</summary>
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
