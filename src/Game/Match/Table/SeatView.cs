namespace GinRummy.Game;

/// <summary>One player's corner of the table: picture, name, score and turn timer.</summary>
sealed class SeatView
{
    static readonly Picture Light = Shapes.Pill(Look.Gold.WithAlpha(36), edge: Look.Gold),
        Alarm = Shapes.Pill(Look.Alert.WithAlpha(184), edge: Look.Alert);

    readonly Animator animator;
    readonly Spinner spinner;

    public readonly AvatarViewInterface avatar;
    public readonly TimerBarView timer;

    readonly Label name, points;

    /// <param name="text">The key of the player's name. The key of the score begins with it.</param>
    public SeatView(SceneObject seat, string text)
    {
        Object = seat;
        seat.Add<Image>("Plate").Show(GameViewInterface.Plate).Fill();
        seat.Add<Image>("Light").Show(Light).Fill();
        seat.Add<Image>("Alarm").Show(Alarm).Fill().Object.Opacity = 0;
        avatar = seat.AddAvatar(58);
        avatar.Object.At(Corner.Left, 4);
        spinner = avatar.Object.AddSpinner().Fill(-2).Hidden();
        name = seat.AddText(text, new(18, 700), Corner.Left).Size(150, 24).At(Corner.TopLeft, 76, -7);
        name.Fit = new(SingleLine: true);
        points = seat.AddText($"{text}.score", new(15) { Colour = Look.QuietOnFelt, EqualDigits = true }, Corner.Left).Size(150, 20)
            .At(Corner.TopLeft, 76, -30);
        timer = new(seat.Add("Timer").Size(146, 5).At(Corner.BottomLeft, 76, 7));
        animator = seat.Attach(new Animator(SeatMachine));
    }

    public SceneObject Object { get; }

    /// <summary>Only matches of more than one round have scores.</summary>
    public void ShowScore(bool isShown)
    {
        points.Enabled = isShown;
        name.At(Corner.TopLeft, 76, isShown ? -7 : -17);
    }

    /// <summary>Lights up while it is this player's turn.</summary>
    public void ShowTurn(bool isPlaying) => animator.SetBool("IsPlaying", isPlaying);

    /// <summary>The player's time is nearly up.</summary>
    public void ShowAlarm(bool isLate) => animator.SetBool("IsLate", isLate);

    /// <summary>The player has lost the connection.</summary>
    public void ShowWaiting(bool isWaiting) => spinner.Hidden(!isWaiting);

    static readonly Machine SeatMachine = new Machine()
        .State("Waiting", new Clip(0.25f).Fade("Light", 0)).Go("Playing", "IsPlaying")
        .State("Playing", new Clip(0.4f).Fade("Light", 1)
            .Scale("Avatar", 1.16f).During(0, 0.16f).Scale("Avatar", 1).During(0.16f, 0.24f)).Go("Waiting", "!IsPlaying")

        .Layer("Time")
        .State("Enough", new Clip(0.15f).Fade("Alarm", 0)).Go("Short", "IsLate")
        .State("Short", new Clip(0.3f).Fade("Alarm", 1)).Go("Enough", "!IsLate");
}
