using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class InboxTests
{
    [Theory]
    [InlineData("How high can you climb?", "To the tower", "Play")]
    [InlineData("The best of the shop", "Show me", "Starter bundle")]
    [InlineData("Make friends at the table", "To my friends", "Last opponents")]
    [InlineData("Twice the trophies", "3 for 15 gems", "35")]
    [InlineData("I’ve put one aside", "Get it for 35 gems", "Rare box")]
    public async Task Letters_lead_to_what_they_are_about_for_the_price_that_they_name(string letter, string button, string place)
    {
        await using var evening = await new Evening
        {
            Step = 0.1, Opened = ["leagues"],
            Settings = """
                "marketing": { "letters": {
                "friends": { "day": 0 }, "towers": { "day": 0 }, "boost": { "day": 0 }, "offers": { "day": 0 }, "box": { "day": 0 } } }
                """,
        }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Happen(new OpenAppInboxSceneAction()).UntilShown(letter).Pass(1).Press(letter)
            .UntilShown(button).Pass(1).Press(button).UntilShown(place);
        if (place != "Rare box") return;
        evening.Pass(1).Press("<sprite=1> 35").Until(() => evening.Game!.Resolve<IPopupService>().IsVisible(PopupNames.RewardBox));
        Assert.Equal(15, evening.State.hardCurrencyBalance);
        // There was only one.
        evening.Until(() => evening.Game!.Resolve<AppInboxService>().GetMessage("letter.box") == null);
    }

    [Fact]
    public async Task A_present_that_comes_late_leaves_the_player_in_the_middle_of_a_purchase()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Happen(new OpenAppInboxSceneAction()).UntilShown("Welcome to the card room").Pass(1)
            .Press("Welcome to the card room").UntilShown("Take the chips").Pass(1);
        evening.Wire.Trouble = ("grantLandingRewards", null);
        evening.Press("Take the chips").Pass(16).Happen(new RequestShopWithSectionAction(ShopSection.SoftCurrency))
            .UntilAt(SceneNames.Shop).Pass(3).Press("<sprite=1> 20").UntilShown("2,500 chips");
        evening.Wire.Trouble = null;
        evening.Pass(30);
        Assert.True(evening.Shows("2,500 chips"));
    }

    [Fact]
    public async Task The_inbox_knows_of_a_box_that_has_just_arrived()
    {
        await using var evening = await new Evening
        {
            Opened = ["missions"], Step = 0.1, Settings = """ "features": ["FEATURE_MISSIONS_ENABLED"] """,
        }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Change((world, player) =>
        {
            (player.Missions.Finished, player.Missions.All[0].Progress) = (world.Settings.Missions.Every, player.Missions.All[0].Goal);
        });
        evening.Test.Stage.Post(() => _ = evening.Game!.Resolve<MissionService>().FetchMissions());
        evening.Pass(1).Press("Missions").UntilShown("Collect").Pass(1).Press("Collect").UntilShown("OK").Pass(1)
            .Press("OK").Pass(5).Test.Tap("Inbox");
        evening.UntilShown("2 boxes are waiting for you", 5);
    }

    [Fact]
    public async Task The_envelope_counts_a_letter_that_comes_while_the_game_runs()
    {
        await using var evening = await new Evening { Step = 0.1 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Change((world, player) => player.Letters[0].SentTs -= Server.World.Day);
        evening.Until(() => evening.Game!.Resolve<AppInboxService>().GetMessage("letter.knock") != null, 90);
    }
}
