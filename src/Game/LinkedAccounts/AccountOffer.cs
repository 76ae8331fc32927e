namespace GinRummy.Game;

/// <summary>
/// A screen's offers to link an account. Their buttons stay busy until the account is linked or the player has changed their mind.
/// </summary>
sealed class AccountOffer(IEventStreamDispatcher events) : IScreenPart
{
    readonly List<Button> buttons = [];

    /// <param name="place">One of <see cref="ThirdPartyConnectEntryPoint"/>.</param>
    public Button AddButton(SceneObject parent, string place, ButtonKind? kind = null)
    {
        var button = parent.AddButton("account.offer.button", kind)
            .OnClick(() => events.Enqueue(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, place)));
        buttons.Add(button);
        return button;
    }

    public void Map(DispatcherConfig config)
    {
        config.AddListener<RequestThirdPartyVLConnectAction>((_, _) => SetBusy(true));
        config.AddListener<ThirdPartyVLConnectErrorAction>((_, _) => SetBusy(false));
    }

    void SetBusy(bool isBusy) => buttons.ForEach(button => button.SetBusy(isBusy));
}
