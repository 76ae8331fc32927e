namespace GinRummy.Game;

/// <summary>
/// Offers, below the list of friends, to link an account, so that players find their friends on any device.
/// It hides while the list is scrolled, up to the end, where there is room for it.
/// </summary>
sealed class FriendsAccountOffer : IScreenPart
{
    const float Height = 84, Margin = 12;

    readonly GridView<SocialItem> friends;
    readonly SceneObject panel;
    readonly float usualEnd;
    bool isOpen;

    public FriendsAccountOffer(SocialView view, AccountOffer offer)
    {
        (friends, usualEnd) = (view.Friends, view.Friends.Lines.After);
        panel = friends.Object.Add<Image>("Account offer").Show(Look.Dialog).Along(Edge.Bottom, Height, Margin).Object;
        panel.Attach<TouchBlocker>();
        panel.AddPicture("Account", 52).At(Corner.Left, 16);
        panel.AddText("account.offer.title", Look.OnTab, Corner.Left).Fill(82, 16, 150, 42).Fit = new(SingleLine: true, Shrinks: true);
        panel.AddText("account.offer.friends", Look.Note, Corner.Left).Fill(82, 42, 150, 14).Fit = new(SingleLine: true, Shrinks: true);
        offer.AddButton(panel, ThirdPartyConnectEntryPoint.Social).Size(124, 52).At(Corner.Right, -14);
        friends.Lines.Scrolled.AddListener(Update);
        Update();
    }

    public void Map(DispatcherConfig config)
    {
        config.AddListener<MixedFriendsResponseAction>((_, state) => Show(state));
        config.AddListener<AccountThirdPartyConnectedAction>((_, state) => Show(state));
    }

    void Show(AppState state)
    {
        isOpen = AccountLinking.IsOpen(state);
        friends.Lines.After = isOpen ? usualEnd + Height + Margin : usualEnd;
        Update();
    }

    void Update() => panel.Active = isOpen && (friends.Lines.Offset <= 0 || friends.Lines.Offset >= friends.Lines.Range - 1);
}
