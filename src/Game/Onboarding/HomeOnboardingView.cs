namespace GinRummy.Game;

/// <summary>The host of the card room, and what they suggest.</summary>
sealed class HomeOnboardingView
{
    /// <summary>Where the lowest button stands, above the bar.</summary>
    const float Foot = BottomNavigationView.Height + 18;

    static readonly string[] Fan = ["hearts-seven", "hearts-eight", "hearts-nine"];
    static readonly Picture Glow = Shapes.Panel(20, Look.Gold.WithAlpha(60), edge: Look.Gold);

    readonly SceneObject canvas, words;
    readonly IEventStreamDispatcher events;
    readonly Label title, body;

    /// <summary>The next thing to do, with a picture of it.</summary>
    SceneObject? page;

    public HomeOnboardingView(SceneObject canvas, IEventStreamDispatcher events)
    {
        (this.canvas, this.events) = (canvas, events);
        canvas.AddBackdrop(Look.Felt);
        canvas.AddPicture("table-ring", 480, 344).At(0, 190);
        words = canvas.Add<Image>("Words").Show(Look.Dialog).Size(470, 174).At(0, -92).Hidden().Object;
        title = words.AddText("", Look.Title).Along(Edge.Top, 44, 20, margin: 24);
        body = words.AddText("", Look.Body with { Size = 19, LineHeight = 1.3f }).Fill(30, 66, 30, 18);
        title.Fit = new(SingleLine: true, Shrinks: true);
        body.Fit = new(Shrinks: true);
    }

    /// <param name="maySignIn">Whether players can sign in, in case they have already played on another device.</param>
    public void Show(FTUESteps step, bool maySignIn) =>
        Show($"{step}", step == FTUESteps.FtueStart ? () => AddGreeting(maySignIn) : AddPresent);

    /// <summary>Whether the player is signing in, so that the buttons don't respond.</summary>
    public bool IsBusy { set => page?.Interactable = !value; }

    /// <summary>The player is on the way to their first match.</summary>
    public bool IsCleared { get; private set; }

    /// <summary>There is nothing more to do here. Home goes dark, or it would light up for a moment before the match.</summary>
    public void Clear()
    {
        page?.Destroy();
        (words.Active, IsCleared) = (false, true);
        canvas.Get<SceneFader>()!.Fade(fadeIn: false).Forget();
    }

    /// <summary>Offers an account, so that the player can't lose what they have.</summary>
    public void OfferLogin() => Show("login", AddLogin);

    /// <summary>Tells the player to tap an item of the bottom bar.</summary>
    public void PointAt(SceneObject item) => Show("leagues", () => AddWay(item));

    void Show(string name, Func<SceneObject> add)
    {
        page?.Destroy();
        page = add();
        title.SetText($"onboarding.{name}.title");
        body.SetText($"onboarding.{name}.body");
        (words.Opacity, words.Scale) = (0, new(0.94f));
        words.Hidden(false).FadeTo(1, 0.2f);
        words.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
    }

    SceneObject AddGreeting(bool maySignIn)
    {
        var page = AddPage("onboarding.play", new RequestIngameTutorialAction(isLaunchedFromTutorialList: false));
        foreach (var (i, card) in Fan.Index())
            page.AddPicture("cards/" + card, 132, 193).At((i - 1) * 92, 270 - 16 * Math.Abs(i - 1)).Turned(12 * (1 - i));
        page.AddPicture("AvatarBellhop", 190).At(0, 120);
        AddOther(page, "onboarding.skip", new TutorialSkippedAction()).At(Corner.Bottom, maySignIn ? -68 : 0, Foot);
        if (maySignIn)
            AddOther(page, "onboarding.signIn", SignIn).Size(126, 54).At(Corner.Bottom, 128, Foot);
        return page;
    }

    SceneObject AddPresent()
    {
        var open = new OpenBoxesAction(SuitcaseOrigin.XpReward) { isTapped = true };
        var page = AddPage("onboarding.open", open);
        var box = page.AddPicture("RewardTier00_Medium", 270).At(0, 195);
        box.Breathe();
        // Many players tap the box instead of the button.
        box.Object.Attach<Button>().WithFeedback().OnClick(() => events.Enqueue(open));
        return page;
    }

    SceneObject AddLogin()
    {
        var page = AddPage("onboarding.login", SignIn);
        page.AddPicture("AvatarBellhop", 230).At(0, 180);
        AddOther(page, "onboarding.guest", new GuestButtonClickedAction());
        return page;
    }

    SceneObject AddWay(SceneObject item)
    {
        var page = canvas.Add("Page").Fill();
        page.AddPicture("LeagueBadge4", 250).At(0, 225);
        page.AddPicture("AvatarBellhop", 180).At(0, 60);
        words.At(0, -150);
        var arrow = item.Add("Way").Size(64, 64).At(Corner.Top, 0, 66).AddPicture("Next", 64).Turned(-90);
        arrow.Tint = Look.Gold;
        arrow.Breathe();
        var glow = item.Add<Image>("Glow").Show(Glow).Fill(4, 8, 4, 16);
        glow.Object.ToBack();
        item.Stage.Tweens.Value(0, MathF.Tau, 1.6f, t => glow.Object.Opacity = 0.65f + 0.35f * MathF.Cos(t), glow)
            .Ease(Easing.Linear).Repeat();
        return page;
    }

    static Action SignIn => new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Onboarding);

    /// <param name="text">The text of the green button.</param>
    SceneObject AddPage(string text, Action clicked)
    {
        var page = canvas.Add("Page").Fill();
        page.AddButton(text).Size(330, 74).At(Corner.Bottom, 0, Foot + 68).OnClick(() => events.Enqueue(clicked));
        return page;
    }

    /// <summary>For players who would rather not.</summary>
    Button AddOther(SceneObject page, string text, Action clicked) =>
        page.AddButton(text, ButtonKind.Quiet).Size(250, 54).At(Corner.Bottom, 0, Foot).OnClick(() => events.Enqueue(clicked));
}
