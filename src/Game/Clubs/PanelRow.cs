namespace GinRummy.Game;

/// <summary>A row with a panel of its own in the middle of the screen.</summary>
abstract class PanelRow<TRow, T>(float height, LocalizationService texts) : Row<TRow, T> where T : TRow
{
    const float Width = 500;

    protected Image Panel { get; private set; } = null!;
    protected SceneObject Face => Panel.Object;
    protected LocalizationService Texts => texts;

    protected override void Created()
    {
        Panel = Object.Add("Shelf").Add<Image>("Panel").Show(Look.Panel).Fill();
        SetHeight(height);
        Fill();
    }

    protected void SetHeight(float height)
    {
        this.Size(Object.Width, height);
        Face.Parent!.Size(Width, height);
    }

    protected void MakeButton(System.Action act)
    {
        var button = Face.Parent!.Attach<Button>();
        button.Face = Face;
        button.WithFeedback().OnClick(act);
    }

    protected abstract void Fill();
}
