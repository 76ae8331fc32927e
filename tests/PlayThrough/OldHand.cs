using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Somebody who has played for weeks: everything is open to them, much has begun, and much waits to be collected.</summary>
static class OldHand
{
    /// <summary>The player has just come for the first time, and comes again after weeks in which all this has happened.</summary>
    public static void Become(Evening evening, Random random)
    {
        evening.Until(() => Holdings.AreKnown(evening)).Sleep(TimeSpan.FromDays(random.Next(60)));
        evening.Change((world, player) =>
        {
            (player.Name, player.Level) = ("Marta", 18);
            player.OnboardingFlags.UnionWith(Enum.GetNames<OnboardingFlag>().Except([nameof(OnboardingFlag.LoginPopupOnNextStart)]));
            foreach (var item in world.Catalogue.Types.SelectMany(world.Catalogue.Of))
                if (Maybe()) world.Inventory.Set(player, item.Name, random.Next(1, 4));
            world.Inventory.Set(player, "chips", random.Next(200_000));
            world.Inventory.Set(player, "gems", random.Next(2000));
            if (Maybe()) (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + random.Next(7200));
            player.WinStreak = new() { Wins = random.Next(1, world.Settings.WinStreak.Goal), IsBroken = Maybe() };
            // Only a few cards are missing, so that pages soon become full.
            foreach (var collection in world.Settings.Albums.Of(player.Album!).Collections)
                player.Album!.Found.UnionWith(collection.Items.Keys.Skip(random.Next(3)));
            foreach (var (tower, mode) in world.SpecialEvents.Towers)
                player.Climbs[mode.Id] =
                    new() { Start = tower.At(world.Now).Start, Wins = random.Next(mode.Floors.Length), Lives = random.Next(mode.Lives + 1) };
            if (Maybe())
            {
                var club = world.Records.All<Server.Club>().First(club => world.Membership.HasSeat(club));
                world.Membership.Enter(player, club);
                if (Maybe()) world.Membership.HandOver(club, player.Id);
            }
            for (var matches = 0; matches < 5; matches++)
            {
                var match = world.Matches.Begin(
                    world.Settings.Tables[3], "quick", [new(player.Id, null, []), new(world.Computers.All[0].Id, null, [])]);
                world.Matches.Finish(match, random.Next(2), new(0, [0, 0], []), world.Features);
            }
            foreach (var deed in Deed.All)
                if (Maybe()) deed.Prepare(world, player);
        }).Start();

        bool Maybe() => random.Next(2) == 0;
    }
}
