using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Framework;

/// <summary>What the server tells the player without having been asked.</summary>
public interface INotificationService
{
    /// <summary>Each notification once. Who comes late still gets the latest.</summary>
    Observable<ReceivedNotification> WhenNotificationReceived { get; }

    /// <summary>The server is back after so long that what the game knows of the player may be out of date.</summary>
    Observable<Unit> WhenLongServiceOutage { get; }

    IObservableProperty<bool> IsConnected { get; }

    /// <summary>Tells the server something, as JSON; if need be when it is back.</summary>
    void Send(object notification);

    /// <summary>Keeps the connection for so long when the game goes to the background.</summary>
    void DisableSuspend(TimeSpan duration);

    void EnableSuspend();
}

/// <param name="Id">Numbers the notifications of a player; 0 if it has no number.</param>
/// <param name="Time">When it came, by this machine's clock.</param>
public sealed record ReceivedNotification(int Id, JsonObject Value, DateTime Time);
