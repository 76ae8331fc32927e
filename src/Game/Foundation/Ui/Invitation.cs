namespace GinRummy.Game;

/// <summary>
/// Shown in place of a feature that the player hasn't unlocked yet: what awaits them, how to get there, and a button for the first step.
/// </summary>
/// <example><code>
/// invitation = canvas.Add&lt;Invitation&gt;("Invitation").Fill();
/// invitation.Next.SetText("Play").OnClick(Play);
/// invitation.Show("LeagueBadge4", "Leagues open at level 4", "Each match brings you closer.");
/// </code></example>
sealed class Invitation : Component
{
    /// <summary>How much room the words need.</summary>
    public const float ShortHeight = 160;

    Image picture = null!;
    Label title = null!, words = null!;

    public Button Next { get; private set; } = null!;

    /// <summary>Whether there are only words, without a picture and a button.</summary>
    public bool IsShort { set => picture.Object.Parent!.Active = Next.Object.Parent!.Active = !value; }

    protected override void Created()
    {
        var column = Object.AddColumn(16).Size(420, 0);
        var place = column.AddPlace(230);
        place.Add<Image>("Rays").Show(Festive.Rays).Size(460, 460).Object.Opacity = 0.5f;
        picture = place.Add<Image>("Picture").Size(190, 190);
        title = column.AddTitle("");
        words = column.AddText("", Look.Body with { Colour = Look.Quiet });
        Next = column.AddPlace(72).AddButton("").Size(230, 64);
    }

    public void Show(string picture, string title, string words)
    {
        this.picture.Show(picture);
        this.title.SetText(title);
        this.words.SetText(words);
    }
}
