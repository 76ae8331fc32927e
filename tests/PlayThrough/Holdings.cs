using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>What a player has, as their game knows it. After a start that is what the server knows, so both can be compared.</summary>
static class Holdings
{
    /// <summary>The game knows that this is out of date, and asks the server before it shows any of it.</summary>
    const string ToBeRead = "to be read";

    public static Dictionary<string, string> Of(Evening evening)
    {
        var (state, game) = (evening.State, evening.Game!);
        var (collections, missions, club) =
            (game.Resolve<CollectionsService>(), game.Resolve<MissionService>(), game.Resolve<ClubsService>().membership?.clubInfo);
        var things = game.Resolve<InventoryService>().GetInventoryItems();
        return new()
        {
            ["balances"] = $"{state.softCurrencyBalance} chips, {state.hardCurrencyBalance} gems",
            ["things"] = Join(things.Where(item => item.amount > 0 && collections.GetPackType(item.name) == null)
                .Select(item => $"{item.amount} {item.name}")),
            ["in use"] = Join(things.Where(item => item.IsActive).Select(item => item.name)),
            ["tables"] = Join((game.Resolve<TablesService>().tableList ?? []).Where(table => table.IsPlayable()).Select(table => table.id)),
            ["VIP"] = $"{game.Resolve<SubscriptionService>().Active?.expireTimestampSec}",
            ["club"] = $"{club?.name}",
            ["packs"] = $"{collections.AvailablePacks}",
            ["albums"] = Join((collections.album?.collectionList ?? []).SelectMany(collection => collection.items)
                .Where(item => !item.IsMissing).Select(item => item.name)),
            ["duplicates"] = $"{collections.duplicates.pointsRewardProgress}",
            ["streak"] = game.Resolve<WinStreakService>() is { IsOutdated: false } streak ? $"{streak.GetProgress()}" : ToBeRead,
            ["hearts"] = Join(game.Resolve<SpecialEventsService>().specialEvents.SelectMany(one => one.streakModes)
                .Select(mode => $"{mode.modeName} {mode.Climb?.progress} {mode.Climb?.remainingAttempts}")),
            ["missions"] = Join((missions.data?.missions ?? []).Select(mission => $"{mission.id} {mission.progress} {mission.claimed}"))
                + missions.data?.skipRemaining,
            ["presents"] = Join(game.Resolve<ActivityBonusService>().All.Select(bonus => $"{bonus.type} {bonus.nextClaimingTs}")),
            ["effects"] =
                Join(game.Resolve<ActiveEffectService>().All.Select(effect => $"{effect.id} {effect.expireTs} {effect.nextClaimingTs}")),
            ["name"] = $"{state.userProfile?.name}",
        };

        static string Join(IEnumerable<string> parts) => string.Join(", ", parts.Order());
    }

    /// <summary>Whether the game has started, and so knows what the player has.</summary>
    public static bool AreKnown(Evening evening) => evening.State is { userProfile: not null, currentScene: not (null or SceneNames.Boot) };

    /// <summary>What the game has got wrong. To find out, the game is restarted and both states are compared.</summary>
    public static string[] FindFalse(Evening evening)
    {
        var known = Of(evening);
        evening.Start().Until(() => AreKnown(evening)).Pass(2);
        var real = Of(evening);
        return [.. known.Keys.Where(key => known[key] != ToBeRead && known[key] != real[key])
            .Select(key => $"{key}: {known[key]}\n   is {real[key]}")];
    }
}
