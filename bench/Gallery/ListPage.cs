namespace GinRummy.Gallery;

/// <summary>Ten thousand rows of different heights, of which only those in sight exist.</summary>
static class ListPage
{
    public static void Build(SceneObject page)
    {
        page.Add<Label>("Title").Write("Lists", Look.Title).Size(400, 44).At(Corner.Top, 0, -28);
        var list = page.Add<ListView<int>>("List").Fill(20, 92, 20, 96);
        list.Object.Clips = true;
        (list.Gap, list.UsualLength) = (12, 84);
        list.Make = _ => new NumberRow();
        list.SetItems(Enumerable.Range(1, 10_000));
        page.AddButton("To 5,000").OnClick(() => list.GlideTo(4_999, 0.8f)).At(Corner.Bottom, -112, 18);
        page.AddButton("Remove", ButtonKind.Gold).OnClick(() => list.Remove(list.Rows[1].Index)).At(Corner.Bottom, 112, 18);
    }

    sealed class NumberRow : Row<int>
    {
        Image suit = null!;
        Label title = null!, note = null!;

        protected override void Created()
        {
            Object.Add<Image>("Panel").Show(Look.Panel).Fill();
            suit = Object.Add<Image>("Suit").Size(34, 34).At(Corner.Left, 20);
            title = Object.Add<Label>("Title").Write("", Look.Heading, Corner.TopLeft).Fill(74, 14, 20, 0);
            note = Object.Add<Label>("Note").Write("", Look.Note, Corner.TopLeft).Fill(74, 44, 20, 0);
        }

        protected override void Show(int number)
        {
            Object.Height = 72 + number * 7 % 4 * 17.5f;
            suit.Show(CardPictures.Suits[number % 4]);
            title.Text = $"Row {number:N0}";
            note.Text = string.Join(' ', Enumerable.Repeat("Rows may be as high as their text wants them to be.", 1 + number * 7 % 4));
        }
    }
}
