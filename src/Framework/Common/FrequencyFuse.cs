using System.Globalization;

namespace GinRummy.Framework;

public interface IFrequencyFuse
{
    bool IsBlown { get; }
    void Init(TimeSpan timeLimit, int volumeLimit, string sourceFilePath, int sourceLineNumber);
    bool Load();
    void Reset();
}

/// <summary>
/// Allows a certain number of calls within any period of a given length. After one more, it blocks all calls until it is reset.
/// </summary>
public sealed class FrequencyFuse(DateTimeProvider clock) : IFrequencyFuse
{
    Queue<DateTime>? calls;
    TimeSpan timeLimit;
    int volumeLimit;
    string owner = "";

    public bool IsBlown { get; private set; }

    public void Init(TimeSpan timeLimit, int volumeLimit, string sourceFilePath, int sourceLineNumber)
    {
        if (timeLimit < TimeSpan.FromMilliseconds(1)) throw new InvalidOperationException("Time limit too short");
        if (volumeLimit < 1) throw new InvalidOperationException("Volume limit too small");
        if (calls != null) throw new InvalidOperationException("Already initialized");
        owner = $"{Path.GetFileName(sourceFilePath)}:{sourceLineNumber} ";
        (this.timeLimit, this.volumeLimit, calls) = (timeLimit, volumeLimit, new());
    }

    /// <summary>Counts one call; false if it must not be made.</summary>
    public bool Load()
    {
        if (calls == null) throw new InvalidOperationException("Not initialized");
        if (IsBlown) return false;
        // UTC, since local time jumps twice a year.
        var now = clock.UtcNow;
        calls.Enqueue(now);
        while (calls.Peek() < now - timeLimit) calls.Dequeue();
        if (calls.Count <= volumeLimit) return true;
        var load = calls.Count / (float)(now - calls.Peek()).TotalSeconds;
        Log.Warn(string.Create(CultureInfo.InvariantCulture, $"Frequency fuse has blown ({owner}, load: {load}Hz)"));
        IsBlown = true;
        calls.Clear();
        return false;
    }

    public void Reset()
    {
        IsBlown = false;
        calls?.Clear();
    }
}
