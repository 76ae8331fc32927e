namespace GinRummy.Game;

/// <summary>A panel that can be tapped: a picture in a round light, a title and a note.</summary>
sealed class Tile : Component
{
    public Button Button { get; private set; } = null!;
    public Image Picture { get; private set; } = null!;
    public Label Title { get; private set; } = null!;
    public Label Note { get; private set; } = null!;

    protected override void Created()
    {
        this.Size(158, 132);
        Button = Object.Attach<Button>();
        var face = Button.Face = Object.AddPanel("Face").Fill();
        face.Add<Image>("Light").Show(Look.Light).Size(48, 48).At(Corner.Top, 0, -16);
        Picture = face.Add<Image>("Picture").Size(32, 32).At(Corner.Top, 0, -24);
        Title = face.AddText("", Look.OnTab).Along(Edge.Bottom, 24, 34, margin: 7);
        Note = face.AddText("", Look.Note).Along(Edge.Bottom, 20, 14, margin: 7);
        Title.Fit = Note.Fit = new(SingleLine: true, Shrinks: true);
        Button.WithFeedback();
    }
}
