namespace GinRummy.Framework;

/// <summary>The clock that all offers, events and seasons follow, whatever the player's own clock says.</summary>
public interface IServerTimeService
{
    IObservableProperty<IServerTime> Time { get; }

    /// <summary>In Unix seconds.</summary>
    double Now => Time.Value.GetInterpolatedTime();

    /// <summary>Asks the server for its time.</summary>
    Task<IServerTime> Update();
}

public interface IServerTime
{
    /// <summary>Now, in Unix seconds.</summary>
    double GetInterpolatedTime();

    /// <summary>Now, as a local date.</summary>
    DateTime GetTime();
}
