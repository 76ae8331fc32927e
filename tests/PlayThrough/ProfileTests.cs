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
    }
}
