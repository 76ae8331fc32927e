namespace GinRummy.Gallery;

/// <summary>Ten thousand rows of three kinds and of different heights, of which only those in sight exist.</summary>
static class ListPage
{
    public static void Build(SceneObject page)
    {
        page.Add<Label>("Title").Write("Lists", Look.Title).Size(400, 44).At(Corner.Top, 0, -28);
        var list = AddList(page).Fill(20, 92, 20, 96);
        page.AddButton("To 5,000").OnClick(() => list.GlideTo(4_999, 0.8f)).At(Corner.Bottom, -112, 18);
        page.AddButton("Remove", ButtonKind.Gold).OnClick(() => list.Remove(list.Rows[1].Index)).At(Corner.Bottom, 112, 18);
    }

    public static ListView<int> AddList(SceneObject parent)
    {
        var list = parent.AddList<int>(number => (number % 6) switch { 1 => new Heading(), 4 => new MissionRow(), _ => new NumberRow() });
        list.UsualLength = 84;
        list.SetItems(Enumerable.Range(1, 10_000));
        return list;
    }

    sealed class Heading : Row<int>
    {
        Label title = null!;

        public override bool Accepts(int number) => number % 6 == 1;
        protected override void Created() => title = Object.Size(0, 32).AddText("", Look.OnTab, Corner.Left).Fill(4, 0, 0, 0);
        protected override void Show(int number) => title.Text = $"Chapter {number / 6 + 1:N0}";
    }

    sealed class MissionRow : Row<int>
    {
        Image reward = null!;
        Label title = null!;
        ProgressBar progress = null!;

        public override bool Accepts(int number) => number % 6 == 4;

        protected override void Created()
        {
            Object.Size(0, 96).AddPanel().Fill();
            reward = Object.Add<Image>("Reward").Size(64, 64).At(Corner.Left, 16);
            title = Object.AddText("", Look.OnTab, Corner.TopLeft).Fill(96, 20, 20, 0);
            progress = Object.AddProgressBar().Fill(96, 56, 20, 20);
        }

        protected override void Show(int number)
        {
            reward.Show($"RewardTier0{number / 6 % 6}_Medium");
            title.Text = $"Win {number:N0} games";
            progress.SetProgress(number % 100 / 100f).SetLabel($"{number % 100} / 100");
        }
    }

    sealed class NumberRow : Row<int>
    {
        Image suit = null!;
        Label title = null!, note = null!;

        public override bool Accepts(int number) => number % 6 is not (1 or 4);

        protected override void Created()
        {
            Object.AddPanel().Fill();
            suit = Object.Add<Image>("Suit").Size(34, 34).At(Corner.Left, 20);
            title = Object.Add<Label>("Title").Write("", Look.Heading, Corner.TopLeft).Fill(74, 14, 20, 0);
            note = Object.Add<Label>("Note").Write("", Look.Note, Corner.TopLeft).Fill(74, 44, 20, 0);
        }

        protected override void Show(int number)
        {
            Object.Height = 80 + number * 7 % 4 * 20;
            suit.Show(CardPictures.Suits[number % 4]);
            title.Text = $"Row {number:N0}";
            note.Text = string.Join(' ', Enumerable.Repeat("Rows may be as high as their text wants them to be.", 1 + number * 7 % 4));
        }
    }
}
