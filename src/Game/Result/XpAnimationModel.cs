using System.Globalization;

namespace GinRummy.Game;

/// <summary>In the order in which the result names them.</summary>
enum XpIncrementReason { Win, Loss, FirstWinOfTheDay, ConsecutiveGame, StakeMultiplier, XpBoost, Unknown }

/// <summary>Why a match brought experience, and how much of it.</summary>
sealed record XpIncrement(XpIncrementReason reason, long amount)
{
    public static XpIncrement Of(XpOutcomeIncrementsDetail detail) => new(
        detail.id.Equals("xpBoostMultiplier", StringComparison.OrdinalIgnoreCase) ? XpIncrementReason.XpBoost
            : Enum.TryParse<XpIncrementReason>(detail.id, ignoreCase: true, out var reason) ? reason : XpIncrementReason.Unknown,
        long.TryParse(detail.value, CultureInfo.InvariantCulture, out var amount) ? amount : 0);
}

/// <summary>One part of the bar's animation, within a single level.</summary>
/// <param name="toLevel">The level that is shown when this part is done.</param>
sealed record XpAnimationLoop(long fromLevel, long toLevel, float fromProgress, float toProgress);

/// <summary>How a match has changed the player's experience, and how the bar shows it, level by level.</summary>
sealed class XpAnimationModel
{
    public XpAnimationModel(XpDataModel before, XpDataModel after, XpOutcomeIncrements? increments)
    {
        var parts = (increments?.detail ?? []).ConvertAll(XpIncrement.Of);
        Increments = [.. parts.Take(1), .. parts.Skip(1).GroupBy(part => part.reason).OrderBy(bonus => bonus.Key)
            .Select(bonus => new XpIncrement(bonus.Key, bonus.Sum(part => part.amount)))];
        NewLevel = after.currentXpLevel;
        HasLevelUp = after.currentXpLevel > before.currentXpLevel;
        if (HasLevelUp)
            for (var level = before.currentXpLevel; level < after.currentXpLevel; level++)
                Loops.Add(new(level, level + 1, level == before.currentXpLevel ? before.Progress : 0, 1));
        if (HasLevelUp || after.currentXpValue > before.currentXpValue)
            Loops.Add(new(after.currentXpLevel, after.currentXpLevel, HasLevelUp ? 0 : before.Progress, after.Progress));
        if (Loops.Count == 0) Loops.Add(new(after.currentXpLevel, after.currentXpLevel, after.Progress, after.Progress));
    }

    /// <summary>The base amount first, then each bonus once.</summary>
    public IReadOnlyList<XpIncrement> Increments { get; }

    public long FinalValue => Increments.Sum(increment => increment.amount);
    public long NewLevel { get; }
    public bool HasLevelUp { get; }

    /// <summary>The parts of the animation. There is at least one, even if the bar doesn't move.</summary>
    public List<XpAnimationLoop> Loops { get; } = [];
}
