namespace GinRummy.Game;

/// <summary>An amount of an item; chips and gems are items too. Everything that the game gives away is a list of these.</summary>
sealed record Reward(string name = "", long amount = 0);

static class Rewards
{
    public static long AmountOf(this IEnumerable<Reward> rewards, string item) =>
        rewards.Where(reward => reward.name == item).Sum(reward => reward.amount);
}
