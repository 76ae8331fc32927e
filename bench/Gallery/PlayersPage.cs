namespace GinRummy.Gallery;

/// <summary>A list of players in all its states: loading, empty, failed, and full of odd names.</summary>
static class PlayersPage
{
    static readonly string[] Names =
        ["Marta", "guest", "<size=90>Big", "Zażółć gęślą jaźń", "<sprite=0> rich", "Nobody can read the whole of this name",
            "standby.failed", "Ω"];

    public static void Build(SceneObject page)
    {
        var list = page.AddList<int>(_ => new FriendRow()).Fill(20, 64, 20, 12);
        var states = page.AddTabs<string>().Along(Edge.Top, 48, 0, margin: 20);
        foreach (var state in new[] { "Full", "Loading", "Empty", "Failed" }) states.Add(state, state);
        states.Selected.AddListener(Show);
        states.Select("Full");

        void Show(string state)
        {
            list.SetItems([]);
            if (state == "Full") list.Show(Enumerable.Range(0, 200), none: "");
            if (state == "Loading") list.ShowLoading();
            if (state == "Empty")
                list.Show([], none: "You have no friends here yet. Say hello to somebody you have played with.", "AddFriend");
            if (state == "Failed") list.ShowFailed(() => states.Select("Loading"));
        }
    }

    sealed class FriendRow : Row<int>
    {
        PlayerTag player = null!;
        Button challenge = null!;

        protected override void Created()
        {
            Object.Size(0, 76).AddPanel().Fill();
            player = Object.AddPlayer().Fill(16, 0, 150, 0);
            challenge = Object.AddButton("Play").Size(110, 48).At(Corner.Right, -16);
            challenge.OnClick(() => challenge.SetBusy());
        }

        protected override void Show(int number)
        {
            // Every fourth picture can't be loaded.
            player.Show(Names[number % Names.Length], new(number % 4 == 3 ? "lost" : $"DEFAULT:{number % 18}", null),
                number % 3 == 0 ? "" : "Online");
            challenge.SetBusy(false);
        }
    }
}
