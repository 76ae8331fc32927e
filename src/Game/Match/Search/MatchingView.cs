namespace GinRummy.Game;

/// <summary>Two players who face each other across the felt, and what happens between them until the table opens.</summary>
sealed class MatchingView
{
    static readonly TextStyle Versus = new(54, 800);

    readonly Animator sceneFlowAnimator;
    readonly Button backButton, playButton;
    readonly SceneObject canvas;
    readonly Label waiting;

    /// <summary>Shows the back button again if no table opens.</summary>
    Tween wayBack;

    public MatchingView(SceneObject canvas, IEventStreamDispatcher events)
    {
        this.canvas = canvas;
        var show = canvas.Add("Show").Fill();
        Table = new(show);

        var search = show.Add("Search").Fill();
        search.AddPicture("EmptySeat", 150).At(0, MatchingSeat.Height);
        search.Add<PassingFaces>("Faces").At(0, MatchingSeat.Height);
        search.AddText("matching.searching", Look.Heading).Size(440, 60);
        Choice = show.Add("Choice").Fill();
        Choice.AddPicture("EmptySeat", 150).At(0, MatchingSeat.Height);
        waiting = show.Add("Waiting").Fill().AddText(style: Look.Heading).Size(440, 60);
        waiting.Fit = new(Shrinks: true);

        Opponent = show.Add("Opponent").Attach(new MatchingSeat(MatchingSeat.Above));
        Player = show.Add("Player").Attach(new MatchingSeat(MatchingSeat.Below));

        show.AddPicture("VersusRing", 300);
        var versus = show.Add("Versus").Size(112, 112);
        versus.AddPicture("Versus", 112);
        versus.AddText("matching.versus", Versus with { Colour = Tone.Gold.Foot }).Fill(0, 4, 0, -4);
        versus.AddText("matching.versus", Versus with { Colour = Look.Gold }).Fill();

        Buttons = show.Add("Buttons").Along(Edge.Bottom, 88, 24, margin: 16);
        Buttons.Attach(new Line { Direction = Axis.Horizontal, Alignment = Corner.Center, SizesAlong = false, Gap = 12 });
        playButton = Buttons.AddButton("matching.play").Size(248, 88).Hidden();
        playButton.OnClick(() =>
        {
            // An advert may have to load first.
            playButton.SetBusy();
            Buttons.Interactable = false;
            events.Enqueue(new PlayButtonClickedAction());
        });

        Top = show.Add("Top").Size(508, 74).At(Corner.Top, 0, -74);
        show.Add("Stakes").FitPill().At(Corner.Top, 0, -22).AddText("matching.stakes", Look.OnPill);
        backButton = canvas.AddIconButton("Back").At(Corner.TopLeft, 16, -12).OnClick(() => events.Enqueue(new AbortMatchingAction()));
        backButton.Interactable = false;
        canvas.Attach(new BannerPlace(TopMenuBarView.Height));

        sceneFlowAnimator = show.Attach(new Animator(SceneFlow))
            .OnEnter("Position Players", () => backButton.Interactable = true)
            .OnEnd("Hide Avatars", () =>
            {
                canvas.Get<SceneFader>()!.LeadsOver = true;
                events.Enqueue(new LoadIngameAction());
            });
    }

    public TableTop Table { get; }
    public MatchingSeat Player { get; }
    public MatchingSeat Opponent { get; }

    /// <summary>A place above the players.</summary>
    public SceneObject Top { get; }

    /// <summary>The "Play" button, and beside it what players can take along.</summary>
    public SceneObject Buttons { get; }

    /// <summary>What is only there until the search begins.</summary>
    public SceneObject Choice { get; }

    public void Start() => sceneFlowAnimator.SetTrigger("Start");

    /// <summary>Newcomers have no boosters to choose. The host says what their first match is about, and they begin when they like.</summary>
    public void ShowHost()
    {
        var words = Choice.Add<Image>("Host").Show(Look.Menu).Size(508, 88).Object;
        words.AddPicture("AvatarBellhop", 64).At(Corner.Left, 16);
        words.AddText("onboarding.firstMatch", Look.OnTab with { LineHeight = 1.25f }, Corner.Left).Fill(94, 10, 18, 10)
            .Fit = new(Shrinks: true);
    }

    /// <summary>Whether the player is still here, and hasn't started the search.</summary>
    public bool IsChoosing => !canvas.IsLeft && playButton.Object is { Active: true, Interactable: true };

    /// <summary>Lets the player start the search.</summary>
    public void Offer()
    {
        playButton.Hidden(false);
        sceneFlowAnimator.SetBool("hasBooster_dev", true);
    }

    public void StartSearch()
    {
        playButton.Hidden();
        sceneFlowAnimator.SetBool("startSearching_dev", true);
    }

    public void StartChallenge()
    {
        waiting.SetText("matching.waiting");
        sceneFlowAnimator.SetBool("isChallenge_dev", true);
    }

    public void StopSearch()
    {
        foreach (var reached in new[] { "startSearching_dev", "OpponentFound", "OpponentAccepted_dev" })
            sceneFlowAnimator.SetBool(reached, false);
        wayBack.Cancel();
        backButton.Hidden(false);
        sceneFlowAnimator.SetTrigger("matchingError_dev");
    }

    /// <summary>
    /// Keeps the player for the opponent who has been found: friends no longer call them away, and the back button only returns if no table
    /// opens.
    /// </summary>
    public void KeepPlayer()
    {
        canvas.Attach<InvitationPause>();
        backButton.Hidden();
        wayBack = canvas.After((float)AnswerTimeout.Length.TotalSeconds, () => backButton.Hidden(false));
    }

    /// <summary>Shows the opponent face to face with the player.</summary>
    public void Introduce() => sceneFlowAnimator.SetBool("OpponentFound", true);

    /// <summary>Lets the table open as soon as the players have seen each other.</summary>
    public void GoToTable() => sceneFlowAnimator.SetBool("OpponentAccepted_dev", true);

    static readonly Machine SceneFlow = new Machine()
        .Any("Stopped", "matchingError_dev")
        .State("Empty", new Clip()
            .Fade("Player", 0).Fade("Search", 0).Fade("Choice", 0).Fade("Waiting", 0).Fade("Buttons", 0)
            .Fade("Top", 0).Fade("Versus", 0).Fade("VersusRing", 0).Fade("Opponent", 0).Move("Opponent", 420, 0)
            // The opponent sits where the table's name is printed.
            .Fade("Print/Title", 0))
            .Go("Position Players", "Start")
        .State("Position Players", new Clip(0.5f)
            .Fade("Player", 1).During(0, 0.15f).Move("Player", 0, 0).From(0, -200).During(0, 0.35f)
            .Fade("Top", 1).During(0.2f, 0.2f).Move("Top", 0, 0).From(0, -40).During(0.2f, 0.3f)
            .Fade("Buttons", 1).During(0.2f, 0.2f).Move("Buttons", 0, 0).From(0, -60).During(0.2f, 0.3f)
            .Spread("Player", MatchingSeat.Below, 0.15f))
            .Then("Searching", "startSearching_dev").Then("Waiting", "isChallenge_dev").Then("Choosing", "hasBooster_dev")
        .State("Choosing", new Clip(0.2f).Fade("Choice", 1)).Go("Searching", "startSearching_dev")
        .State("Searching", new Clip(0.25f).Fade("Search", 1).Fade("Choice", 0).Fade("Opponent", 0).Fade("Versus", 0))
            .Go("Versus", "OpponentFound")
        .State("Waiting", new Clip(0.35f).PutAway("Opponent").Fade("Opponent", 1).Fade("Waiting", 1).Move("Opponent", 0, 0).From(0, 160))
            .Go("Versus", "OpponentFound")
        .State("Stopped", new Clip(0.2f).Fade("Search", 0).Fade("Waiting", 0)).Go("Searching", "startSearching_dev")

        .State("Versus", new Clip(1.4f)
            .Call(0, show => show.PlaySound("swipe"))
            .Fade("Search", 0).During(0, 0.15f).Fade("Waiting", 0).During(0, 0.15f)
            .Fade("Opponent", 1).During(0.05f, 0.1f).Move("Opponent", 0, 0).During(0.05f, 0.4f).Ease(Easing.OutBack)
            .Spread("Opponent", MatchingSeat.Above, 0.25f).Call(0.3f, show => show.PlaySound("card-flip"))
            .Fade("Versus", 1).During(0.6f, 0.08f).Scale("Versus", 1).From(2.2f).During(0.6f, 0.14f).Ease(Easing.InCubic)
            // The sign lands between the players and pushes them apart.
            .Call(0.72f, show => show.PlaySound("versus"))
            .Fade("VersusRing", 0.8f).During(0.73f, 0.01f).Fade("VersusRing", 0).During(0.8f, 0.4f)
            .Scale("VersusRing", 1.5f).From(0.35f).During(0.73f, 0.47f)
            .Move("Player", 0, -12).During(0.74f, 0.06f).Move("Player", 0, 0).During(0.8f, 0.25f)
            .Move("Opponent", 0, 12).During(0.74f, 0.06f).Move("Opponent", 0, 0).During(0.8f, 0.25f))
            .Then("Hide Avatars", "OpponentAccepted_dev")

        // Everything moves to its place on the card table.
        .State("Hide Avatars", new Clip(0.55f)
            .Call(0, show =>
            {
                show.PlaySound("swipe");
                foreach (var seat in show.All<MatchingSeat>()) seat.GoToTable();
            })
            .Fade("Stakes", 0).During(0, 0.2f).Fade("Buttons", 0).During(0, 0.2f).Fade("Top", 0).During(0, 0.2f)
            .Move("Print", 0, 55).During(0, 0.45f).Ease(Easing.InOutCubic).Fade("Print/Title", 1).During(0.25f, 0.2f)
            .Scale("Versus", 0).During(0, 0.2f).Ease(Easing.InBack)
            .Gather("Opponent", MatchingSeat.Above).Gather("Player", MatchingSeat.Below))

        .Layer("Fingers")
        .State("Still", new Clip(0.2f).Drum(0)).Go("Drumming", "startSearching_dev", "!OpponentFound")
        .State("Drumming", new Clip(2.4f).Drum(14).Loop()).Go("Still", "OpponentFound").Go("Still", "!startSearching_dev");
}
