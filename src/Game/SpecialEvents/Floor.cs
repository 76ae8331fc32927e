using SkiaSharp;

namespace GinRummy.Game;

enum FloorState
{
    /// <summary>The lamps are off.</summary>
    Locked,

    /// <summary>The player is or was on this floor, but can't play now.</summary>
    Unlocked,

    /// <summary>The next match is played for it.</summary>
    Current,
    Cleared,
}

/// <summary>A floor of a tower, as it is shown. It changes with what happens there.</summary>
/// <param name="index">Counted from the ground, from 0.</param>
/// <param name="look">Null for the ground itself.</param>
sealed class Floor(int index, bool isTop, List<Reward> rewards, SpecialEventStyle? look)
{
    public static readonly Floor Ground = new(-1, isTop: false, [], look: null);

    public int Index => index;
    public bool IsTop => isTop;
    public List<Reward> Rewards => rewards;
    public SpecialEventStyle? Look => look;

    public FloorState State { get; set; }

    /// <summary>The player has just lost a match there, or bought another heart.</summary>
    public bool IsRetry { get; set; }

    /// <summary>The player has its rewards.</summary>
    public bool IsCollected { get; set; }
}

/// <summary>A room of the tower: what can be won there, and the player once they have come this far.</summary>
sealed class FloorRow(SpecialEventSceneView view, LocalizationService texts) : Row<Floor>
{
    const float Width = 460, Height = 132, TopHeight = 286, Seconds = 0.3f;

    /// <summary>The height at which things hang on the wall.</summary>
    const float Middle = 68;

    static readonly TextStyle OnPlate = new(18, 800) { EqualDigits = true, Shadow = new(0, 0, 0, 90) },
        OnWall = new(15, 800) { EqualDigits = true, Shadow = new(0, 0, 0, 160) };

    Image room = null!, lamps = null!, sign = null!, locked = null!;
    Label number = null!, ribbon = null!, cleared = null!;
    AvatarViewInterface player = null!;
    Button play = null!;
    SceneObject rewards = null!, done = null!;
    readonly List<SceneObject> prizes = [];
    string playText = "", retryText = "";

    protected override void Created()
    {
        Object.Attach<FixedSize>();
        room = Object.Add<Image>("Room");
        lamps = Object.Add<Image>("Lamps");
        sign = Object.Add<Image>("Number").Size(38, 38).At(Corner.Bottom, -211, Middle - 19);
        number = sign.Object.AddText("", OnPlate).Fill();
        rewards = Object.Add("Rewards").Size(10, 84).At(Corner.Bottom, 0, 14);
        player = Object.AddAvatar(52);
        player.Object.At(Corner.Bottom, -157, 42);
        cleared = Object.AddRibbon("", Tone.Go);
        done = cleared.Object.Parent!.At(Corner.Bottom, 138, Middle - 13);
        locked = Object.AddPicture("Lock", 26).At(Corner.Bottom, 150, Middle - 13);
        play = Object.AddButton("specialEvent.list.button.play").Size(112, 56).At(Corner.Bottom, 131, Middle - 28).OnClick(view.Play);
        ribbon = Object.AddRibbon("", Tone.Gold);
        ribbon.Object.Parent!.At(Corner.Bottom, 0, 149);
    }

    public override bool Accepts(Floor floor) => floor.Look != null;

    protected override void Show(Floor floor)
    {
        Object.Get<FixedSize>()!.Height = Object.Height = floor.IsTop ? TopHeight : Height;
        // A floor whose picture is missing looks as in the Lantern Tower, and one whose lamps have none as it does without them.
        var (name, usual) = floor.IsTop ? (floor.Look!.floorTop, "TowerLanternTop") : (floor.Look!.floorNormal, "TowerLantern");
        room.Show($"{name}|{usual}").Size(Width, Object.Height);
        lamps.Show($"{Path.ChangeExtension(name, null)}Lit{Path.GetExtension(name)}|{name}|{usual}Lit").Size(Width, Object.Height);
        number.Text = $"{floor.Index + 1}";
        texts.SetLocaleData(LocaleDataKeys.SpecialEventFloor, floor.Index + 1);
        ribbon.Object.Parent!.Active = floor.IsTop;
        player.Show(view.Player);
        ShowRewards(floor);
        // Written out now, because each row sets the same values for its own floor and its rewards.
        cleared.Text = texts.Say("specialEvent.list.stageclear.banner");
        ribbon.Text = texts.Say("specialEvent.list.grandprize.banner");
        (playText, retryText) = (texts.Say("specialEvent.list.button.play"), texts.Say("specialEvent.list.button.retry"));
        foreach (var it in new IPlaced[] { lamps, done, play, player.Object, rewards }) it.StopTweens();
        lamps.Object.Opacity = floor.State == FloorState.Locked ? 0 : 1;
        Settle(floor);
    }

    /// <summary>Shows everything on the floor as its state says, without any movement.</summary>
    void Settle(Floor floor)
    {
        var isHere = floor.State is FloorState.Current || floor == view.Place;
        var plate = floor.State == FloorState.Cleared ? Tone.Go : isHere ? Tone.Gold : Tone.Quiet;
        sign.Show(Look.Filling(38, plate));
        number.Style = plate.Letters(OnPlate);
        done.Hidden(floor.State != FloorState.Cleared).Scale = new(1);
        locked.Hidden(floor.State != FloorState.Locked).Object.Opacity = 0.5f;
        play.Hidden(floor.State != FloorState.Current).SetText(floor.IsRetry ? retryText : playText).Object.Scale = new(1);
        player.Object.Active = isHere;
        player.Object.Scale = new(1);
        rewards.Active = !floor.IsCollected;
        // On the player's floor the rewards make room for the button. Three fit beside it.
        rewards.Position = new(isHere ? -28 : 0, 14);
        foreach (var (i, prize) in prizes.Index()) prize.Position = new((i - (prizes.Count - 1) / 2f) * (isHere ? 68 : 78), 0);
        rewards.Scale = new(Math.Min(1, 3f / prizes.Count));
        rewards.Opacity = floor.State == FloorState.Locked ? 0.75f : 1;
    }

    /// <summary>The player takes the rewards of this floor.</summary>
    /// <returns>Where they fly from.</returns>
    public IPlaced Collect()
    {
        rewards.FadeTo(0, Seconds);
        return rewards;
    }

    void ShowRewards(Floor floor)
    {
        rewards.DestroyChildren();
        prizes.Clear();
        // On a floor without rewards, no text may name those of another.
        texts.DescribeWon(new());
        foreach (var reward in floor.Rewards)
        {
            var prize = rewards.Add(reward.name).Size(84, 84);
            prizes.Add(prize);
            texts.DescribeWon(reward);
            var words = texts.Describe(reward.name, reward.amount, "specialEvent.list.reward.label");
            prize.AddPicture(view.PictureOf(reward.name), 54).At(Corner.Top);
            prize.AddText(words, OnWall).Size(74, 22).At(Corner.Bottom).Fit = new(SingleLine: true, Shrinks: true);
        }
    }

    /// <summary>Shows how the floor has changed. Done when the player has seen it.</summary>
    public async Task Change()
    {
        var floor = Item;
        Settle(floor);
        var light = lamps.FadeTo(floor.State == FloorState.Locked ? 0 : 1, Seconds);
        if (floor.State == FloorState.Cleared) await Spring(done, "reward");
        if (floor.State == FloorState.Current)
        {
            Spring(player.Object, "card-place").Forget();
            await Spring(play, null);
        }
        await light;
    }

    async Task Spring(IPlaced it, string? sound)
    {
        it.Object.Scale = new(0.3f);
        if (sound != null) this.PlaySound(sound);
        await it.ScaleTo(1, Seconds).Ease(Easing.OutBack);
    }
}

/// <summary>The hill on which the tower stands.</summary>
sealed class GroundRow : Row<Floor>
{
    const float Height = 222;

    /// <summary>The picture of the hill has edges. These stripes continue the landscape to the sides of a wide window.</summary>
    static readonly (float From, SKColor Colour)[] Country = [(60, SKColor.Parse("#1B4344")), (98, SKColor.Parse("#153437")),
        (166, SKColor.Parse("#10292E"))];

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = Object.Height = Height;
        foreach (var (from, colour) in Country) Object.Add<Shade>("Country").Along(Edge.Bottom, Height - from).Colour = colour;
        Object.AddPicture("TowerGround", 1600, Height).At(Corner.Top);
    }

    public override bool Accepts(Floor floor) => floor.Look == null;

    protected override void Show(Floor floor) { }
}
