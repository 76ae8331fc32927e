namespace GinRummy.Server;

/// <summary>Where a match is played: it passes messages on to the players, and keeps the time.</summary>
interface ITable
{
    void Tell(int seat, string key, object? value = null);

    /// <summary>Does something after a while, unless the result is disposed first.</summary>
    IDisposable Later(double seconds, Action act);

    /// <summary>The match is over. Nothing more comes from it.</summary>
    void End(Verdict verdict);
}
