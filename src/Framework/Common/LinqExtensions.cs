namespace GinRummy.Framework;

/// <summary>Queries that LINQ doesn't have. They read no further than they need to.</summary>
public static class LinqExtensions
{
    /// <summary>The index of the first element that matches; -1 if none does.</summary>
    public static int FindIndex<T>(this IEnumerable<T> sequence, Func<T, bool> predicate)
    {
        foreach (var (index, item) in sequence.Index())
            if (predicate(item)) return index;
        return -1;
    }

    public static void ForEach<T>(this IEnumerable<T> sequence, Action<T> action)
    {
        foreach (var item in sequence) action(item);
    }

    /// <summary>What is there more than once, named a single time.</summary>
    public static IEnumerable<T> GetDuplicates<T>(this IEnumerable<T> sequence) =>
        sequence.GroupBy(item => item).Where(group => group.HasAtLeast(2)).Select(group => group.Key);

    /// <summary>The only object of a type. Throws if there are several, or if there is none although one is required.</summary>
    public static T? GetSingle<T>(this IEnumerable<object?> objects, bool required) =>
        required ? objects.OfType<T>().Single() : objects.OfType<T>().SingleOrDefault();

    public static bool HasAtLeast<T>(this IEnumerable<T> sequence, int amount) => amount >= 0 && sequence.Take(amount).Count() == amount;
    public static bool HasAtMost<T>(this IEnumerable<T> sequence, int amount) => amount >= 0 && !sequence.HasMoreThan(amount);
    public static bool HasLessThan<T>(this IEnumerable<T> sequence, int amount) => sequence.HasAtMost(amount - 1);
    public static bool HasMoreThan<T>(this IEnumerable<T> sequence, int amount) => sequence.HasAtLeast(amount + 1);
    public static bool IsLength<T>(this IEnumerable<T> sequence, int amount) => amount >= 0 && sequence.Take(amount + 1).Count() == amount;
    public static bool IsEmpty<T>(this IEnumerable<T> sequence) => !sequence.Any();

    /// <summary>The element of a sequence that has exactly one.</summary>
    public static T? OnlyOrDefault<T>(this IEnumerable<T> source) => source.Take(2).ToArray() is [var only] ? only : default;

    public static T Second<T>(this IEnumerable<T> sequence) => sequence.Skip(1).First();
    public static T? SecondOrDefault<T>(this IEnumerable<T> sequence) => sequence.ElementAtOrDefault(1);

    /// <summary>Replaces all elements that match with another one, or adds that one at the end if none match.</summary>
    public static IEnumerable<T> ReplaceOrAppend<T>(this IEnumerable<T> sequence, Func<T, bool> match, T replacement)
    {
        var isReplaced = false;
        foreach (var item in sequence)
        {
            var matches = match(item);
            isReplaced |= matches;
            yield return matches ? replacement : item;
        }
        if (!isReplaced) yield return replacement;
    }

    /// <summary>Ends with the first element that matches.</summary>
    public static IEnumerable<T> TakeUntilInclusive<T>(this IEnumerable<T> source, Func<T, bool> predicate)
    {
        foreach (var item in source)
        {
            yield return item;
            if (predicate(item)) yield break;
        }
    }

    /// <summary>Removes all elements that match, and returns how many there were.</summary>
    public static int RemoveAll<T>(this LinkedList<T> list, Func<T, bool> predicate)
    {
        var before = list.Count;
        for (var (node, next) = (list.First, list.First?.Next); node != null; (node, next) = (next, next?.Next))
            if (predicate(node.Value)) list.Remove(node);
        return before - list.Count;
    }

    /// <summary>The elements that an enumerator has not reached yet.</summary>
    public static IEnumerable<T> ToEnumerable<T>(this IEnumerator<T> cursor)
    {
        while (cursor.MoveNext()) yield return cursor.Current;
    }
}
