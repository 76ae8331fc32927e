namespace GinRummy.Gallery;

/// <summary>All pictures that come with the game, on both of its backgrounds.</summary>
static class PicturesPage
{
    const int Columns = 5;

    public static void Build(SceneObject page)
    {
        var felt = page.Add<Image>("Felt").Show(Look.Felt).Fill().Hidden();
        felt.KeepsShape = false;
        var list = page.Add<ListView<string[]>>("Pictures").Fill(10, 84, 10, 0);
        list.Make = _ => new PictureRow();
        list.SetItems(page.Stage.Pictures.Names.Order().Chunk(Columns));
        var grounds = page.AddTabs<bool>().Along(Edge.Top, 48, 24, margin: 20);
        grounds.Add("Night", false);
        grounds.Add("Felt", true);
        grounds.Selected.AddListener(isFelt => felt.Hidden(!isFelt));
        grounds.Select(false);
    }

    sealed class PictureRow : Row<string[]>
    {
        readonly Image[] pictures = new Image[Columns];
        readonly Label[] names = new Label[Columns];

        protected override void Created()
        {
            this.Size(Object.Width, 104);
            for (var i = 0; i < Columns; i++)
            {
                pictures[i] = Object.Add<Image>("Picture").Size(72, 72).At(Corner.Top, (i - 2) * 104, -6);
                names[i] = Object.Add<Label>("Name").Write("", Look.Note).Size(100, 18).At(Corner.Top, (i - 2) * 104, -82);
                names[i].Fit = new(SingleLine: true, Shrinks: true);
            }
        }

        protected override void Show(string[] item)
        {
            for (var i = 0; i < Columns; i++)
            {
                pictures[i].Show((Picture?)null);
                if (i < item.Length) pictures[i].Show(item[i]);
                names[i].Text = i < item.Length ? item[i] : "";
            }
        }
    }
}
