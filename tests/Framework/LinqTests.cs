namespace GinRummy.Framework.Tests;

public class LinqTests
{
    [Fact]
    public void Sequences_can_be_searched_and_changed()
    {
        int[] empty = [], some = [5, 7, 7];
        Assert.Equal((1, -1), (some.FindIndex(number => number == 7), some.FindIndex(number => number == 9)));
        Assert.Equal(["a", "b"], new[] { "a", "b", "a", "c", "b", "a" }.GetDuplicates());
        Assert.Equal([9, 2, 9], new[] { 1, 2, 1 }.ReplaceOrAppend(number => number == 1, 9));
        Assert.Equal([1, 2, 9], new[] { 1, 2 }.ReplaceOrAppend(number => number == 3, 9));
        Assert.Equal([5, 7], some.TakeUntilInclusive(number => number == 7));
        Assert.Equal((5, 0, 7, 0), (new[] { 5 }.OnlyOrDefault(), some.OnlyOrDefault(), some.SecondOrDefault(), empty.SecondOrDefault()));
        Assert.Equal("x", new object?[] { 1, null, "x" }.GetSingle<string>(required: true));
        Assert.Null(new object[] { 1 }.GetSingle<string>(required: false));
        Assert.Throws<InvalidOperationException>(() => new object[] { "x", "y" }.GetSingle<string>(required: false));
        var list = new LinkedList<int>([1, 2, 1, 1]);
        Assert.Equal((3, 2), (list.RemoveAll(number => number == 1), Assert.Single(list)));
    }

    [Theory]
    [InlineData(-2, false, false, false, false), InlineData(-1, false, false, true, false), InlineData(0, true, false, true, false)]
    [InlineData(2, true, false, true, false), InlineData(3, true, true, false, true), InlineData(4, false, true, false, false)]
    public void Sequences_are_counted_no_further_than_needed(int amount, bool atLeast, bool atMost, bool moreThan, bool exactly)
    {
        Assert.Equal((atLeast, atMost, moreThan, exactly),
            (Three().HasAtLeast(amount), Three().HasAtMost(amount), Three().HasMoreThan(amount), Three().IsLength(amount)));
        Assert.Equal(atMost, Three().HasLessThan(amount + 1));

        IEnumerable<int> Three() => Enumerable.Range(0, 3).Concat(amount < 3 ? Forbidden() : []);
        static IEnumerable<int> Forbidden()
        {
            Assert.Fail("Read too far");
            yield break;
        }
    }
}
