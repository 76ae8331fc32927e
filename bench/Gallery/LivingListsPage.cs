namespace GinRummy.Gallery;

/// <summary>Lists whose rows come and go: a leaderboard with the player's row always in sight, and messages that move aside.</summary>
static class LivingListsPage
{
    const int Own = 24;

    public static void Build(SceneObject page)
    {
        var ranks = page.AddList<int>(_ => new Rank(), usualLength: 56, gap: 8).Along(Edge.Top, 380, 0, margin: 20);
        ranks.SetItems(Enumerable.Range(1, 30));
        ranks.Pin(Own - 1);
        ranks.OnEnd(() =>
        {
            if (ranks.Items.Count < 200) ranks.Insert(ranks.Items.Count, [.. Enumerable.Range(ranks.Items.Count + 1, 30)]);
        });

        var chat = page.AddList<string>(_ => new Line(), usualLength: 44, gap: 8).Fill(20, 396, 20, 84);
        chat.SetItems(["Hello", "Well played"]);
        page.AddButton("Say it").Size(160, 56).At(Corner.Bottom, -170, 12)
            .OnClick(() => chat.Move(() => chat.Add($"Message {chat.Items.Count + 1}")));
        page.AddButton("Remove", ButtonKind.Alert).Size(160, 56).At(Corner.Bottom, 0, 12)
            .OnClick(() => chat.Move(() => chat.Remove(chat.Rows[0].Index)));
        page.AddButton("Put first", ButtonKind.Gold).Size(160, 56).At(Corner.Bottom, 170, 12)
            .OnClick(() => chat.Move(() => chat.Insert(0, [$"News {chat.Items.Count + 1}"])));
    }

    sealed class Rank : Row<int>
    {
        Label number = null!;
        PlayerTag player = null!;
        Image panel = null!;

        protected override void Created()
        {
            panel = Object.Size(0, 56).Add<Image>("Panel").Fill();
            number = Object.AddText("", Look.Number).Size(50, 30).At(Corner.Left, 8);
            player = Object.AddPlayer(40).Fill(66, 0, 20, 0);
        }

        protected override void Show(int rank)
        {
            panel.Show(rank == Own ? Look.Offer : Look.Panel);
            number.Text = $"{rank}";
            player.Show(rank == Own ? "You" : $"Player {rank}", new($"DEFAULT:{rank % 18}", null));
        }
    }

    sealed class Line : Row<string>
    {
        Label words = null!;

        protected override void Created()
        {
            Object.Size(0, 44).AddPanel().Fill();
            words = Object.AddPlayersText("", alignment: Corner.Left).Fill(16, 0, 16, 0);
        }

        protected override void Show(string item) => words.Text = item;
    }
}
