namespace GinRummy.Game;

/// <summary>The weekly quest before and after a mission's points. Until players see that, newer data may have been loaded.</summary>
/// <param name="Rewards">What the steps that were reached have brought.</param>
sealed record QuestClimb(WeeklyQuestData? Before, WeeklyQuestData? After, List<QuestStepRewards> Rewards);

/// <summary>A part of the way up the weekly quest, as its bar shows it.</summary>
/// <param name="step">Counted from 1.</param>
sealed record QuestProgress(int step, int from, int to, int goal)
{
    /// <summary>The way from the quest's old state to its new one, with one part for each step on it.</summary>
    public static List<QuestProgress> Between(WeeklyQuestData? before, WeeklyQuestData? after)
    {
        if (before?.Ladder is not { } old || after?.Ladder is not { } now) return [];
        var steps = old.stepInfoList;
        // The bar fills to the end of the old quest. The new quest's tile shows how that one begins.
        if (after.isNewQuest)
            return [.. Enumerable.Range(old.step, steps.Count - old.step).Select(step => Whole(step, step == old.step ? old.stepPoints : 0))];
        if (old.step >= now.step)
            return old.step == now.step && old.stepPoints < now.stepPoints
                ? [new(old.Current.step, old.stepPoints, now.stepPoints, old.Current.goal)] : [];
        List<QuestProgress> way = [Whole(old.step, old.stepPoints)];
        for (var step = old.step + 1; step < Math.Min(now.step, steps.Count); step++) way.Add(Whole(step, 0));
        if (now.step < steps.Count) way.Add(new(steps[now.step].step, 0, now.stepPoints, steps[now.step].goal));
        return way;

        QuestProgress Whole(int step, int from) => new(steps[step].step, from, steps[step].goal, steps[step].goal);
    }
}
