namespace GinRummy.Game;

/// <summary>So many of an item; chips and gems are items too. Whatever the game gives away comes as a list of these.</summary>
sealed record Reward(string name = "", long amount = 0);

static class Rewards
{
    public static long AmountOf(this IEnumerable<Reward> rewards, string item) =>
        rewards.Where(reward => reward.name == item).Sum(reward => reward.amount);
}
