namespace GinRummy.Game;

/// <summary>The host of the card room, and what he proposes.</summary>
sealed class HomeSceneOnboardingView
{
    static readonly string[] fan = ["hearts-seven", "hearts-eight", "hearts-nine"];

    readonly SceneObject greeting, gift, match;
    readonly SceneObject words, place;
    readonly Label title, body;
    readonly Button skipTutorialButton, signIn;
    readonly Button[] buttons;

    public HomeSceneOnboardingView(SceneObject canvas, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Felt);
        canvas.AddPicture("table-ring", 480, 344).At(0, 160);
        greeting = canvas.Add("Greeting").Fill();
        foreach (var (i, card) in fan.Index())
            greeting.AddPicture("cards/" + card, 132, 193).At((i - 1) * 92, 245 - 16 * Math.Abs(i - 1)).Turned(12 * (1 - i));
        greeting.AddPicture("AvatarBellhop", 190).At(0, 110);
        gift = canvas.Add("Gift").Fill();
        gift.AddPicture("RewardTier00_Medium", 270).At(0, 170).Object.Attach<Button>().OnClick(() => events.Enqueue(new RewardRequestedAction()));
        match = canvas.Add("Match").Fill();
        foreach (var side in new[] { -1, 1 }) match.AddPicture("card-back", 132, 193).At(side * 92, 180).Turned(-12 * side);
        var medal = match.AddPicture("Versus", 150).At(0, 165).Object;
        medal.AddText("matching.versus", Look.Title with { Size = 48, Colour = Look.Gold }).Fill();

        words = canvas.Add<Image>("Words").Show(Look.Dialog).Size(470, 186).At(0, -115).Object;
        title = words.AddText("", Look.Title).Along(Edge.Top, 44, 24, margin: 24);
        body = words.AddText("", Look.Body with { Size = 19, LineHeight = 1.3f }).Fill(30, 72, 30, 20);
        (title.Fit, body.Fit) = (new(SingleLine: true, Shrinks: true), new(Shrinks: true));

        place = canvas.Add("Buttons").Size(330, 74).At(Corner.Bottom, 0, 122);
        buttons =
        [
            place.AddButton("onboarding.play").Fill().OnClick(() => events.Enqueue(new RequestIngameTutorialAction(isLaunchedFromTutorialList: false))),
            place.AddButton("onboarding.open").Fill().OnClick(() => events.Enqueue(new RewardRequestedAction())),
            place.AddButton("onboarding.match").Fill().OnClick(() => events.Enqueue(new FirstRealGameRequestedAction())),
        ];
        skipTutorialButton = canvas.AddButton("onboarding.skip", ButtonKind.Quiet).Size(250, 54).At(Corner.Bottom, 0, 44)
            .OnClick(() => events.Enqueue(new TutorialSkippedAction()));
        signIn = canvas.AddButton("onboarding.signIn", ButtonKind.Quiet).Size(120, 44).At(Corner.TopRight, -20, -20)
            .OnClick(() => events.Enqueue(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Onboarding)));
        foreach (var it in new[] { greeting, gift, match, words, place, skipTutorialButton.Object, signIn.Object }) it.Hidden();
    }

    /// <param name="maySignIn">Who has played on another device needn't begin anew.</param>
    public void Show(FTUESteps step, bool maySignIn)
    {
        signIn.Hidden(!maySignIn || step != FTUESteps.FtueStart);
        words.Hidden(false);
        place.Hidden(false);
        foreach (var (i, picture) in new[] { greeting, gift, match }.Index())
        {
            picture.Hidden((int)step != i);
            buttons[i].Hidden((int)step != i);
        }
        skipTutorialButton.Hidden(step != FTUESteps.FtueStart);
        title.SetText($"onboarding.{step}.title");
        body.SetText($"onboarding.{step}.body");
        (words.Opacity, words.Scale) = (0, new(0.94f));
        words.FadeTo(1, 0.2f);
        words.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
    }
}
