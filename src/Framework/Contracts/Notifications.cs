using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Framework;

/// <summary>The socket for pushes, which the server sends without being asked.</summary>
public interface INotificationService
{
    /// <summary>Each push once. Late subscribers still get the recent ones.</summary>
    Observable<ReceivedNotification> WhenNotificationReceived { get; }

    /// <summary>The server is back after such a long time that the game's data about the player may be out of date.</summary>
    Observable<Unit> WhenLongServiceOutage { get; }

    IObservableProperty<bool> IsConnected { get; }

    /// <summary>Sends the server a message as JSON, if necessary once it is back.</summary>
    void Send(object notification);

    /// <summary>Keeps the connection for the given time when the game goes to the background.</summary>
    void DisableSuspend(TimeSpan duration);

    void EnableSuspend();
}

/// <summary>A push.</summary>
/// <param name="Id">Numbers the pushes to a player; 0 if it has no number.</param>
/// <param name="Time">When it came, by this machine's clock.</param>
public sealed record ReceivedNotification(int Id, JsonObject Value, DateTime Time);
