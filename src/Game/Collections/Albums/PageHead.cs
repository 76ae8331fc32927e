namespace GinRummy.Game;

/// <summary>
/// The header of an album's page: its name, how full it is, the reward for filling it, and the buttons to its neighbours.
/// </summary>
sealed class PageHead
{
    public const float Height = 138;

    readonly Image picture;
    readonly Label name, prize;
    readonly ProgressBar progress;
    readonly Button back, next;
    readonly LocalizationService texts;

    /// <param name="turn">Called with 1 for the next page, and with -1 for the previous one.</param>
    public PageHead(SceneObject canvas, LocalizationService texts, Action<int> turn)
    {
        this.texts = texts;
        var head = canvas.Add("Head").Along(Edge.Top, Height, TopMenuBarView.Height);
        picture = head.Add<Image>("Picture").Size(92, 92).At(Corner.Top, -144, -22);
        name = head.AddText("", Look.Title with { Size = 28 }).Size(270, 40).At(Corner.Top, 46, -12);
        name.Fit = new(SingleLine: true, Shrinks: true);
        progress = head.AddProgressBar().Size(240, 22).At(Corner.Top, 46, -62).Hidden();
        prize = head.AddPill("");
        prize.Fit = new(SingleLine: true, Shrinks: true);
        prize.Object.Parent!.At(Corner.Top, 46, -98).Hidden().Get<FitContent>()!.Most = 320;
        back = head.AddIconButton("Next").Size(48, 48).At(Corner.TopLeft, 20, -14).OnClick(() => turn(-1));
        back.Face!.Turned(180);
        next = head.AddIconButton("Next").Size(48, 48).At(Corner.TopRight, -20, -14).OnClick(() => turn(1));
    }

    /// <summary>Whether there is another page to turn to.</summary>
    public bool HasNeighbours { set => back.Object.Active = next.Object.Active = value; }

    /// <param name="image">The picture of the collection or the album.</param>
    public void Show(string title, string? image, Tally tally, string reward)
    {
        name.Text = title;
        picture.Show(image);
        progress.Hidden(false).Tone = tally.IsComplete ? Tone.Gold : Tone.Go;
        progress.Show(tally, texts);
        prize.SetText(reward);
        prize.Object.Parent!.Active = !string.IsNullOrWhiteSpace(reward);
    }

    /// <summary>Slides the new page in from its side.</summary>
    public void ComeIn(IPlaced page, int way)
    {
        name.PlaySound("swipe");
        foreach (var it in new[] { page, picture, name }) it.SlideIn(from: way * 160);
    }
}
