using System.Numerics;

namespace GinRummy.Engine;

/// <summary>
/// The player's latest taps at one place. People who wait for something to end tap on and on, and don't see at once what comes up there. If
/// they pause for longer than before, they have probably looked.
/// </summary>
sealed class TapRhythm
{
    /// <summary>Taps that are further apart, in units or seconds, have nothing to do with each other.</summary>
    const double Reach = 24, LongestPause = 1.5;

    Vector2 place;
    double last = double.NegativeInfinity, longest;
    int taps;

    /// <summary>When these taps began, in <see cref="Stage.RealTime"/>.</summary>
    public double Began { get; private set; }

    /// <summary>The seconds since the tap before.</summary>
    public double Pause { get; private set; }

    /// <summary>Whether the last tap was at least the third one.</summary>
    public bool GoesOn => taps > 2;

    /// <summary>For how many seconds something must have been there for the last tap to be meant for it.</summary>
    public double TimeToSee { get; private set; }

    public void Add(Vector2 tap, double now)
    {
        Pause = Vector2.Distance(tap, place) > Reach ? double.PositiveInfinity : now - last;
        if (Pause > LongestPause) (taps, longest, Began) = (0, 0, now);
        taps++;
        // A single tap is made by somebody who looks. Of the others, those who tap on and on without a longer pause are the last to see it.
        TimeToSee = taps == 1 ? Pointer.Reaction : GoesOn && Pause < Math.Max(Pointer.Reaction, 1.5 * longest) ? 2 : 1;
        if (taps > 1) longest = Math.Max(longest, Pause);
        (place, last) = (tap, now);
    }
}
