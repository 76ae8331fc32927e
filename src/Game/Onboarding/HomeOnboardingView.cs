namespace GinRummy.Game;

/// <summary>The host of the card room, and what they suggest.</summary>
sealed class HomeOnboardingView
{
    static readonly string[] Fan = ["hearts-seven", "hearts-eight", "hearts-nine"];

    readonly SceneObject canvas, words;
    readonly IEventStreamDispatcher events;
    readonly Label title, body;
    readonly Button skip, signIn;

    /// <summary>The next thing to do, with a picture of it.</summary>
    SceneObject? page;

    public HomeOnboardingView(SceneObject canvas, IEventStreamDispatcher events)
    {
        (this.canvas, this.events) = (canvas, events);
        canvas.AddBackdrop(Look.Felt);
        canvas.AddPicture("table-ring", 480, 344).At(0, 160);
        words = canvas.Add<Image>("Words").Show(Look.Dialog).Size(470, 186).At(0, -115).Hidden().Object;
        title = words.AddText("", Look.Title).Along(Edge.Top, 44, 24, margin: 24);
        body = words.AddText("", Look.Body with { Size = 19, LineHeight = 1.3f }).Fill(30, 72, 30, 20);
        (title.Fit, body.Fit) = (new(SingleLine: true, Shrinks: true), new(Shrinks: true));

        skip = canvas.AddButton("onboarding.skip", ButtonKind.Quiet).Size(250, 54).At(Corner.Bottom, 0, 44).Hidden()
            .OnClick(() => events.Enqueue(new TutorialSkippedAction()));
        signIn = canvas.AddButton("onboarding.signIn", ButtonKind.Quiet).Size(120, 44).At(Corner.TopRight, -20, -20).Hidden()
            .OnClick(() => events.Enqueue(
                new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Onboarding)));
    }

    /// <param name="maySignIn">Whether players can sign in, in case they have already played on another device.</param>
    public void Show(FTUESteps step, bool maySignIn)
    {
        Show($"{step}", step == FTUESteps.FtueStart ? AddGreeting : AddPresent);
        skip.Hidden(step != FTUESteps.FtueStart);
        signIn.Hidden(step != FTUESteps.FtueStart || !maySignIn);
    }

    /// <summary>There is nothing more to do here.</summary>
    public void Clear()
    {
        page?.Destroy();
        words.Active = false;
    }

    /// <summary>Offers an account, so that the player can't lose what they have.</summary>
    public void OfferLogin() => Show("login", AddLogin);

    void Show(string name, Func<SceneObject> add)
    {
        page?.Destroy();
        page = add();
        title.SetText($"onboarding.{name}.title");
        body.SetText($"onboarding.{name}.body");
        (words.Active, words.Opacity, words.Scale) = (true, 0, new(0.94f));
        words.FadeTo(1, 0.2f);
        words.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
    }

    SceneObject AddGreeting()
    {
        var page = AddPage("onboarding.play", new RequestIngameTutorialAction(isLaunchedFromTutorialList: false));
        foreach (var (i, card) in Fan.Index())
            page.AddPicture("cards/" + card, 132, 193).At((i - 1) * 92, 245 - 16 * Math.Abs(i - 1)).Turned(12 * (1 - i));
        page.AddPicture("AvatarBellhop", 190).At(0, 110);
        return page;
    }

    SceneObject AddPresent()
    {
        var open = new OpenBoxesAction(SuitcaseOrigin.XpReward) { isTapped = true };
        var page = AddPage("onboarding.open", open);
        var box = page.AddPicture("RewardTier00_Medium", 270).At(0, 170);
        box.Breathe();
        // Many players tap the box instead of the button.
        box.Object.Attach<Button>().WithFeedback().OnClick(() => events.Enqueue(open));
        return page;
    }

    SceneObject AddLogin()
    {
        var page = AddPage("onboarding.login",
            new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Onboarding));
        page.AddPicture("AvatarBellhop", 230).At(0, 160);
        page.AddButton("onboarding.guest", ButtonKind.Quiet).Size(250, 54).At(Corner.Bottom, 0, 44)
            .OnClick(() => events.Enqueue(new GuestButtonClickedAction()));
        return page;
    }

    /// <param name="text">The text of the green button.</param>
    SceneObject AddPage(string text, Action clicked)
    {
        var page = canvas.Add("Page").Fill();
        page.AddButton(text).Size(330, 74).At(Corner.Bottom, 0, 122).OnClick(() => events.Enqueue(clicked));
        return page;
    }
}
