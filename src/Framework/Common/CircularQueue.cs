using System.Collections;

namespace GinRummy.Framework;

/// <summary>Keeps the latest items, up to a limit. Any thread may use it; enumerating it enumerates a copy.</summary>
public sealed class CircularQueue<T> : IEnumerable<T>
{
    const int DefaultMaxCapacity = 5000;

    readonly Queue<T> items = new();
    int capacity;

    public CircularQueue(int capacity = DefaultMaxCapacity) => Capacity = capacity;

    public int Capacity
    {
        get => capacity;
        set
        {
            if (value < 1) throw new ArgumentOutOfRangeException(nameof(Capacity), value, "Values below 1 are not supported");
            lock (items)
            {
                capacity = value;
                Trim();
            }
        }
    }

    public int Count
    {
        get { lock (items) return items.Count; }
    }

    public void Enqueue(T item)
    {
        lock (items)
        {
            items.Enqueue(item);
            Trim();
        }
    }

    public T Dequeue()
    {
        lock (items) return items.Dequeue();
    }

    public T[] ToArray()
    {
        lock (items) return items.ToArray();
    }

    public void Clear()
    {
        lock (items) items.Clear();
    }

    void Trim()
    {
        while (items.Count > capacity) items.Dequeue();
    }

    public IEnumerator<T> GetEnumerator() => ToArray().AsEnumerable().GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
