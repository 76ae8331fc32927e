using R3;

namespace GinRummy.Framework;

/// <summary>
/// One connection to a server of the card tables, in the player's name. It is made anew for each connection, and tells of everything on
/// the main thread. Whoever wants to hear all subscribes before connecting.
/// </summary>
public interface IAtmosphereWebSocket : INetworkQualityMonitor, IDisposable
{
    /// <summary>The server's texts, one in a frame. It ends with an error if the connection does, unless we closed it.</summary>
    Observable<string> WhenReceived { get; }

    Task WhenConnected { get; }

    /// <summary>Done when the server has accepted the player. Works once.</summary>
    Task Connect(ConnectionConfig config);

    /// <summary>False if there is no socket to carry the text.</summary>
    bool Send(string text);

    /// <summary>Ends the connection as if it had broken.</summary>
    void Suspend();

    /// <summary>Ends the connection.</summary>
    void Close();
}

/// <param name="url">Without a scheme it is reached over an encrypted connection.</param>
/// <param name="parameters">Added to the address, in their order.</param>
/// <param name="pingInterval">The pause between two measurements of the connection; 0: none are made.</param>
public sealed record ConnectionConfig(
    string url, IReadOnlyList<(string Name, string Value)>? parameters = null, TimeSpan pingInterval = default, string? subProtocol = null);
