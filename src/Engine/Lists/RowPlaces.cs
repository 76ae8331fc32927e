using System.Runtime.InteropServices;

namespace GinRummy.Engine;

/// <summary>How long the rows of a list are, and where they start. A row's length is a guess until the row has been in sight.</summary>
sealed class RowPlaces
{
    readonly List<float> lengths = [];

    /// <summary>
    /// Where each row starts and, as the last entry, where one more row would start. Only the entries up to <see cref="summed"/> are up to
    /// date.
    /// </summary>
    readonly List<double> starts = [0];
    int summed;

    /// <summary>Free space before the first row.</summary>
    public float Before { get; set { field = value; Forget(0); } }

    public float Gap { get; set { field = value; Forget(0); } }

    /// <summary>The length of a row.</summary>
    public float this[int index]
    {
        get => lengths[index];
        set
        {
            lengths[index] = value;
            Forget(index);
        }
    }

    public double StartOf(int index)
    {
        if (summed == 0) starts[0] = Before;
        CollectionsMarshal.SetCount(starts, lengths.Count + 1);
        for (; summed < index; summed++) starts[summed + 1] = starts[summed] + lengths[summed] + Gap;
        return starts[index];
    }

    /// <summary>The row at a distance from the start, or the nearest one.</summary>
    public int IndexAt(double offset)
    {
        StartOf(lengths.Count);
        var index = starts.BinarySearch(0, lengths.Count, offset, null);
        return Math.Clamp(index < 0 ? ~index - 1 : index, 0, lengths.Count - 1);
    }

    /// <summary>Adds rows of a given length at the end, or removes some there. The others keep their lengths.</summary>
    public void SetCount(int count, float length)
    {
        if (count < lengths.Count) Remove(count, lengths.Count - count);
        else Insert(lengths.Count, count - lengths.Count, length);
    }

    public void Insert(int index, int count, float length)
    {
        lengths.InsertRange(index, Enumerable.Repeat(length, count));
        Forget(index);
    }

    public void Remove(int index, int count)
    {
        lengths.RemoveRange(index, count);
        Forget(index);
    }

    /// <summary>Gives all rows the same length.</summary>
    public void Fill(float length)
    {
        CollectionsMarshal.AsSpan(lengths).Fill(length);
        Forget(0);
    }

    void Forget(int from) => summed = Math.Min(summed, from);
}
