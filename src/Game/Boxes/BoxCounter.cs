namespace GinRummy.Game;

/// <summary>Shows how much the player has of a currency, without what they have yet to see coming out of a box.</summary>
sealed class BoxCounter(Counter counter)
{
    /// <summary>Less than nothing if the player has already spent what they haven't seen.</summary>
    long amount;

    /// <summary>The newest balance that a box has told. One whose answer was late may tell an older one.</summary>
    long balance;

    public IPlaced Place => counter;

    public void Show(long newAmount) => counter.Show(Math.Max(0, amount = newAmount));

    public void Hold(IReadOnlyCollection<GoodsUpdate> found)
    {
        balance = Math.Max(balance, found.Max(good => good.item.amount));
        Show(Math.Min(amount, balance - found.Sum(good => good.changeAmount)));
    }

    public Tween Add(long found) => counter.CountTo(Math.Max(0, amount += found), 0.45f);
}
