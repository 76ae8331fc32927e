using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Two players who face each other across the felt, and what happens between them until the table opens.</summary>
sealed class MatchingView
{
    static readonly TextStyle Versus = new(54, 800);

    readonly Animator sceneFlowAnimator;
    readonly Button backButton;

    public MatchingView(SceneObject canvas, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Felt);
        var show = canvas.Add("Show").Fill();
        show.AddPicture("table-ring", 480, 344);

        var search = show.Add("Search").Fill();
        search.AddPicture("EmptySeat", 150).At(0, MatchingSeat.Height);
        search.Add<PassingFaces>("Faces").Size(540, 130).At(0, MatchingSeat.Height);
        search.AddText("matching.searching", Look.Heading).Size(440, 60);

        Opponent = show.Add("Opponent").Attach(new MatchingSeat(1));
        Player = show.Add("Player").Attach(new MatchingSeat(-1));

        var versus = show.Add("Versus").Size(112, 112);
        versus.AddPicture("Versus", 112);
        versus.AddText("matching.versus", Versus with { Colour = Tone.Gold.Foot }).Fill(0, 4, 0, -4);
        versus.AddText("matching.versus", Versus with { Colour = Look.Gold }).Fill();

        canvas.AddPill("matching.stakes").Object.Parent!.At(Corner.Top, 0, -24);
        backButton = canvas.AddIconButton("Back").At(Corner.TopLeft, 16, -14).OnClick(() => events.Enqueue(new AbortMatchingAction()));
        backButton.Interactable = false;

        sceneFlowAnimator = show.Attach(new Animator(SceneFlow))
            .OnEnter("Position Players", () => backButton.Interactable = true)
            .OnEnd("Hide Avatars", () => events.Enqueue(new LoadIngameAction()));
    }

    public MatchingSeat Player { get; }
    public MatchingSeat Opponent { get; }

    public void Start() => sceneFlowAnimator.SetTrigger("Start");
    public void StartSearch() => sceneFlowAnimator.SetBool("startSearching_dev", true);
    public void StartChallenge() => sceneFlowAnimator.SetBool("isChallenge_dev", true);

    /// <summary>The players see each other. It is too late to leave.</summary>
    public void Introduce() => sceneFlowAnimator.SetBool("OpponentFound", true);

    public void HideBackButton() => backButton.Hidden();

    /// <summary>As soon as the players have seen each other.</summary>
    public void GoToTable() => sceneFlowAnimator.SetBool("OpponentAccepted_dev", true);

    public void StopSearch()
    {
        sceneFlowAnimator.SetBool("startSearching_dev", false);
        sceneFlowAnimator.SetTrigger("matchingError_dev");
    }

    static readonly Machine SceneFlow = new Machine()
        .Any("Stopped", "matchingError_dev")
        .State("Empty", new Clip()
            .Fade("Player", 0).Fade("Search", 0).Fade("Versus", 0)
            .Fade("Opponent", 0).Move("Opponent", 420, 0)).Go("Position Players", "Start")
        .State("Position Players", new Clip(0.45f)
            .Fade("Player", 1).During(0, 0.2f).Move("Player", 0, 0).From(0, -160)).Then("Searching", "startSearching_dev").Then("Waiting", "isChallenge_dev")
        .State("Searching", new Clip(0.25f).Fade("Search", 1)).Go("Versus", "OpponentFound")
        .State("Waiting", new Clip(0.35f).Fade("Opponent", 0.6f).Move("Opponent", 0, 0).From(0, 160)).Go("Versus", "OpponentFound")
        .State("Versus", new Clip(1.3f)
            .Call(0, show => show.Stage.Sounds.Play("swipe"))
            .Fade("Search", 0).During(0, 0.15f)
            .Fade("Opponent", 1).During(0.05f, 0.1f)
            .Move("Opponent", 0, 0).During(0.05f, 0.4f).Ease(Easing.OutBack)
            .Fade("Versus", 1).During(0.5f, 0.08f)
            .Scale("Versus", 1).From(2.4f).During(0.5f, 0.16f).Ease(Easing.InCubic)
            .Call(0.64f, show => show.Stage.Sounds.Play("knock"))
            .Move("Player", 0, -12).During(0.66f, 0.07f).Move("Player", 0, 0).During(0.73f, 0.25f)).Then("Hide Avatars", "OpponentAccepted_dev")
        .State("Hide Avatars", new Clip(0.45f)
            .Call(0, show => show.Stage.Sounds.Play("shuffle"))
            .Scale("Versus", 0).During(0, 0.2f).Ease(Easing.InBack)
            .Fade("Player", 0).During(0.15f, 0.3f).Move("Player", -180, -200).Ease(Easing.InCubic)
            .Fade("Opponent", 0).During(0.15f, 0.3f).Move("Opponent", -180, 200).Ease(Easing.InCubic))
        .State("Stopped", new Clip(0.2f).Fade("Search", 0)).Go("Searching", "startSearching_dev");
}

/// <summary>A player with the cards that he or she plays with. The other side of the table is upside down.</summary>
sealed class MatchingSeat(int side) : Component
{
    /// <summary>How far both sit from the middle.</summary>
    public const float Height = 215;

    readonly Image[] cards = new Image[5];
    AvatarViewInterface avatar = null!;
    Label name = null!;

    protected override void Created()
    {
        this.Size(300, 300).At(0, side * Height);
        var fan = Object.Add("Cards").At(0, side * -10);
        for (var i = 0; i < cards.Length; i++)
        {
            var place = i - 2;
            cards[i] = fan.Add<Image>($"{i}").Show("card-back").Size(84, 122.5f);
            cards[i].At(place * 34, side * (-72 + 5 * place * place)).Turned(side * place * 13);
        }
        avatar = Object.AddAvatar(140);
        name = Object.AddPlayersText("", Look.Heading).Size(360, 32).At(0, side * 94);
        name.Fit = new(SingleLine: true);
    }

    public void Show(string player, ProfileUrls pictures)
    {
        name.Text = player;
        avatar.Show(pictures);
    }

    public Task ShowCardback(Task<Picture> cardback) => Task.WhenAll(cards.Select(card => card.Show(cardback)));
}

/// <summary>Faces of all kinds pass by: one of them will stay.</summary>
sealed class PassingFaces : Component, IUpdate
{
    const float Gap = 150, Speed = 330, Sight = 240;

    readonly Image[] faces = new Image[7];
    float way;

    protected override void Created()
    {
        for (var i = 0; i < faces.Length; i++)
        {
            faces[i] = Object.AddPicture(AvatarHelper.GetBundleImageName(1 + i * 5 % 18), 118);
            faces[i].Grey = 0.4f;
        }
        Place();
    }

    void IUpdate.Update(float seconds)
    {
        way += seconds * Speed;
        Place();
    }

    /// <summary>They come out of the dark on the right and go back into it on the left.</summary>
    void Place()
    {
        for (var i = 0; i < faces.Length; i++)
        {
            var x = faces.Length * Gap / 2 - (i * Gap + way) % (faces.Length * Gap);
            var far = Math.Min(1, Math.Abs(x) / Sight);
            var face = faces[i].At(x, 0).Object;
            (face.Opacity, face.Scale) = (0.85f * (1 - far * far), new(1 - 0.35f * far));
        }
    }
}
