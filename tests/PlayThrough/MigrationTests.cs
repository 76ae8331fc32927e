using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Players who come from our other card game.</summary>
public sealed class MigrationTests
{
    const string Link = "com.velloran.cardgame://?action=migration&userid=1234567890";

    static Task<Evening> Open() => new Evening
    {
        Settings =
            """
            "accounts": { "features": ["FacebookLogin"] },
            "migration": { "accounts": { "wilma": { "name": "Wilma", "chips": 25000, "cardback": "cardback_koi", "code": "1234567890" } } }
            """,
    }.OpenServer();

    [Theory]
    [InlineData("registerMigration")]
    [InlineData("migrateData")]
    [InlineData("registerMigration", true)]
    public async Task Whatever_takes_too_long_to_move_arrives_later(string call, bool returns = false)
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        evening.Happen(new DeeplinkReceivedAction(Link)).UntilShown("We’ve met before!").Pass(0.5);
        evening.Wire.Trouble = (call, Timeout.InfiniteTimeSpan);
        evening.Press("Bring them along").Pass(1).Until(() => evening.IsHome, 17);
        // Whoever has chosen isn't asked again.
        if (returns) evening.Happen(new DeeplinkReceivedAction(Link)).UntilShown("One moment");
        evening.Wire.Trouble = null;
        if (returns) evening.UntilShown("And your card back").Press("Continue").Until(() => evening.IsHome);
        evening.UntilShown("30,000").Until(() => evening.State.userProfile?.name == "Wilma");
        // The player has yet to see what came along.
        if (!returns) evening.Start().UntilShown("And your card back").Press("Continue").Until(() => evening.IsHome);
    }

    [Fact]
    public async Task Players_who_follow_a_link_are_asked_at_each_start_until_everything_has_come_along()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        evening.Backstage.Fail(new("registerMigration") { Status = 500, Times = 20 });
        evening.Happen(new DeeplinkReceivedAction(Link));
        evening.UntilShown("We’ve met before!").Pass(0.5).Press("Bring them along").UntilShown("That didn’t work").Pass(0.5).Press("OK")
            .Until(() => evening.IsHome);
        evening.Backstage.Heal();

        evening.Start().UntilShown("We’ve met before!").Pass(0.5).Press("Bring them along").UntilShown("And your card back").Press("Continue")
            .Until(() => evening.IsHome).UntilShown("30,000");
        evening.Start().Until(() => evening.IsHome);
    }

    [Fact]
    public async Task Only_a_linked_account_begins_the_move_and_one_that_has_moved_says_so()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        AccountTests.SignIn(evening).UntilShown("All linked").Press("Continue").Until(() => evening.IsHome);
        evening.Happen(new DeeplinkReceivedAction(Link)).UntilShown("We’ve met before!").Pass(0.5).Press("Bring them along")
            .UntilShown("And your card back").Press("Continue").Until(() => evening.IsHome);

        AccountTests.TakeAnotherDevice(evening).Happen(new DeeplinkReceivedAction(Link));
        LinkFirst().Press("Stay here");
        LinkFirst().Press("Switch").UntilShown("All linked").Press("Continue")
            .UntilShown("This account brings nothing along. Perhaps it did so before.").Pass(0.5).Press("OK").Until(() => evening.IsHome);
        Assert.Null(evening.Game!.Resolve<UserMigrationService>().userId);

        Evening LinkFirst() => AccountTests.FillIn(evening.UntilShown("Link an account first").Pass(0.5).Press("Link an account first"))
            .UntilShown("You’ve played before").Pass(0.5);
    }
}
