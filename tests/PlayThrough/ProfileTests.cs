using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class ProfileTests
{
    [Theory]
    [InlineData("cardback_emerald", "Emerald cards", "Yours"), InlineData("cardback_deco", "Gilded age", "Hidden in boxes")]
    public async Task Who_likes_a_thing_on_somebodys_profile_reads_what_it_is_and_how_to_get_it(string item, string name, string state)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var other = evening.Backstage.World.Computers.All.First(one => one.InUse.Contains(item));
        evening.Happen(new ShowProfileAction($"{other.Id}")).UntilShown(other.Name).Pass(1).Press(name).UntilShown("Card backs")
            .UntilShown(state, 1);
        Assert.False(evening.Shows("Go to your items"));
    }

    [Fact]
    public async Task A_thing_on_the_players_own_profile_leads_to_where_they_have_others_like_it()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Test.Tap("Profile");
        evening.UntilShown("House felt").Pass(1).Press("House felt").UntilShown("Go to your items").Pass(1).Press("Go to your items")
            .UntilAt(SceneNames.Inventory).Pass(2);
        Assert.True(evening.Shows("Tower by night") && !evening.Shows("Ruby cards"));
    }

    [Fact]
    public async Task Whoever_closes_a_profile_while_the_players_club_is_still_coming_stays_where_they_are()
    {
        await using var evening = await new Evening { Opened = ["clubs"] }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var (world, other) = (evening.Backstage.World, evening.Backstage.World.Computers.All.First(one => one.Club != null));
        evening.Happen(new ShowProfileAction(other.UserId)).UntilShown(other.Name).Pass(1);
        evening.Wire.Trouble = ("club(clubId", TimeSpan.FromSeconds(3));
        evening.Press(world.Membership.ClubOf(other)!.Card.Name).Pass(1).Test.PressKey(Key.Escape);
        Assert.Equal(SceneNames.Home, evening.Pass(5).State.currentScene);
    }
}
