namespace GinRummy.Game;

/// <summary>So many of an item; chips and gems are items too. Whatever the game gives away comes as a list of these.</summary>
sealed record Reward(string name = "", long amount = 0);
