namespace GinRummy.SelfPlay;

/// <summary>What a new player does in every run.</summary>
static class Steps
{
    /// <summary>From the greeting to the home screen: takes the present, and has a look at where opponents are found.</summary>
    public static async Task GoHome(this Guest guest)
    {
        await guest.UntilOpen(SceneNames.HomeOnboarding, 100);
        await guest.Click("onboarding.skip");
        await guest.TakePresent();
    }

    /// <summary>The present leads to the search for the first opponent, and from there the guest goes home.</summary>
    public static async Task TakePresent(this Guest guest)
    {
        await guest.Click("onboarding.open");
        await guest.UntilOpen(PopupNames.RewardBox);
        await guest.OpenAllBoxes();
        var (chips, gems) = (guest.State.softCurrencyBalance, guest.State.hardCurrencyBalance);
        Guest.Assert(chips > 0 && gems >= 0, $"A new player has {chips} chips and {gems} gems");
        await guest.UntilOpen(SceneNames.Matchmaking);
        await guest.Click("Back");
        await guest.UntilOpen(SceneNames.Home);
    }

    /// <summary>Opens one box after the other until none is left.</summary>
    public static async Task OpenAllBoxes(this Guest guest)
    {
        while (guest.IsOpen(PopupNames.RewardBox))
        {
            if (guest.CanClick("rewardBox.next")) await guest.Click("rewardBox.next");
            else await guest.Tap(guest.Stage.Canvas.Center);
            await guest.Stage.Delay(0.5f);
        }
    }

    /// <summary>Goes through all pages of a match's result, and opens the boxes that come with a new level.</summary>
    public static async Task ReadResult(this Guest guest)
    {
        while (!guest.CanClick("result.home"))
        {
            if (guest.IsOpen(PopupNames.RewardBox)) await guest.OpenAllBoxes();
            else await guest.Tap(guest.Stage.Canvas.Center);
            await guest.Stage.Delay(0.5f);
        }
    }

    /// <summary>Reads the lesson at the tables. It would end at a table that it chooses, so the guest leaves it and comes again.</summary>
    static async Task ReadLesson(this Guest guest)
    {
        await guest.GoOn(steps: 3);
        await guest.Click("Back");
        await guest.UntilOpen(SceneNames.Home);
        await guest.OpenTables();
    }

    static async Task GoOn(this Guest guest, int steps)
    {
        for (var step = 0; step < steps; step++) await guest.Click("Go on");
    }

    static async Task OpenTables(this Guest guest)
    {
        await guest.Click("home.play");
        await guest.UntilOpen(SceneNames.TableSelection);
    }

    /// <summary>Meets an opponent at a table who has joined the game just for that.</summary>
    public static async Task SitDownWith(this Guest guest, AiPlayer opponent)
    {
        await opponent.ConnectToServer();
        await opponent.OpenInitialChest();
        await guest.ChooseTable();
        // First, win streaks are explained.
        await guest.GoOn(steps: 3);
        await guest.Click("matching.play");
        await opponent.WaitForMatch();
        await guest.UntilOpen(SceneNames.GetGameplayScene(1));
    }

    /// <summary>Chooses the first table and the Oklahoma rules, which are then explained.</summary>
    static async Task ChooseTable(this Guest guest)
    {
        await guest.OpenTables();
        await guest.ReadLesson();
        await guest.Click("tableStakes.tab.oklahoma");
        await guest.Until(() => guest.State.selectedGameMode == GameVariant.Oklahoma, "Oklahoma is chosen");
        await guest.Click("Table");
        await guest.Click("oklahoma.button");
        await guest.UntilOpen(SceneNames.Matchmaking);
    }
}
