using System.Security.Cryptography;
using System.Text;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Somebody who has played for weeks: everything is open to them, much has begun, and much waits to be collected.</summary>
static class OldHand
{
    /// <summary>The player has just come for the first time, and comes again after weeks in which all this has happened.</summary>
    public static void Become(Evening evening, int seed)
    {
        evening.Until(() => Holdings.AreKnown(evening)).Sleep(TimeSpan.FromDays(Dice("days").Next(60)));
        evening.Change((world, player) =>
        {
            (player.Name, player.Level) = ("Marta", 18);
            player.OnboardingFlags.UnionWith(Enum.GetNames<OnboardingFlag>().Except([nameof(OnboardingFlag.LoginPopupOnNextStart)]));
            foreach (var item in world.Catalogue.Types.SelectMany(world.Catalogue.Of))
                if (Dice(item.Name).Next(-2, 4) is > 0 and var amount) world.Inventory.Set(player, item.Name, amount);
            world.Inventory.Set(player, "chips", Dice("chips").Next(200_000));
            world.Inventory.Set(player, "gems", Dice("gems").Next(2000));
            if (Maybe("subscription")) (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + Dice("vip_7").Next(7200));
            player.WinStreak = new() { Wins = Dice("streak").Next(1, world.Settings.WinStreak.Goal), IsBroken = Maybe("broken") };
            // Only a few cards are missing, so that pages soon become full.
            foreach (var collection in world.Settings.Albums.Of(player.Album!).Collections)
                player.Album!.Found.UnionWith(collection.Items.Keys.Skip(Dice(collection.Name).Next(3)));
            foreach (var (tower, mode) in world.SpecialEvents.Towers)
                player.Climbs[mode.Id] = new()
                {
                    Start = tower.At(world.Now).Start,
                    Wins = Dice($"{mode.Id} wins").Next(mode.Floors.Length),
                    Lives = Dice($"{mode.Id} lives").Next(mode.Lives + 1),
                };
            if (Maybe("club"))
            {
                var club = world.Records.All<Server.Club>().First(club => world.Membership.HasSeat(club));
                world.Membership.Enter(player, club);
                if (Maybe("founder")) world.Membership.HandOver(club, player.Id);
            }
            for (var matches = 0; matches < 5; matches++)
            {
                var match = world.Matches.Begin(
                    world.Settings.Tables[3], "quick", [new(player.Id, null, []), new(world.Computers.All[0].Id, null, [])]);
                world.Matches.Finish(match, new(Dice($"match {matches}").Next(2), [0, 0], []), world.Features);
            }
            foreach (var deed in Deed.All)
                if (Maybe(deed.Call)) deed.Prepare(world, player);
        });
        // What waits since the start is then always newer than what has happened before.
        evening.Sleep(TimeSpan.FromSeconds(5));
        evening.Start();

        bool Maybe(string what) => Dice(what).Next(2) == 0;

        // Each thing has dice of its own, so that a new one changes nothing about the others.
        Random Dice(string what) => new(BitConverter.ToInt32(SHA256.HashData(Encoding.UTF8.GetBytes($"{seed} {what}"))));
    }
}
