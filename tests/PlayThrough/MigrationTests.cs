using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Players who come from our other card game.</summary>
public sealed class MigrationTests
{
    static bool IsHome(Evening evening) => evening.State.currentScene == SceneNames.Home && !evening.Game!.Resolve<SceneService>().IsInProgress();

    [Fact]
    public async Task Who_follows_a_link_is_asked_at_each_start_until_all_has_come_along()
    {
        await using var evening = await new Evening
        {
            Settings = """ "migration": { "accounts": { "wilma": { "name": "Wilma", "chips": 25000, "cardback": "cardback_koi", "code": "1234567890" } } } """,
        }.OpenServer();
        evening.Start().Until(() => IsHome(evening));
        evening.Backstage.Fail(new("registerMigration") { Status = 500, Times = 20 });
        evening.Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?action=migration&userid=1234567890"));
        evening.UntilShown("You know us!").Pass(0.5).Press("Bring them along").UntilShown("That didn’t work").Pass(0.5).Press("OK").Until(() => IsHome(evening));
        evening.Backstage.Heal();

        evening.Start().UntilShown("You know us!").Pass(0.5).Press("Bring them along").UntilShown("And your cards").Press("Continue").Until(() => IsHome(evening)).UntilShown("30,000");
        evening.Start().Until(() => IsHome(evening));
    }
}
