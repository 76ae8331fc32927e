using R3;

namespace GinRummy.Framework;

/// <summary>
/// A connection to a card table's server on behalf of the player. Everything is reported on the main thread. To miss nothing, subscribe
/// before connecting.
/// </summary>
public interface IAtmosphereWebSocket : INetworkQualityMonitor, IDisposable
{
    /// <summary>The server's texts, one per frame. When the connection ends, so does this, with an error unless we closed it.</summary>
    Observable<string> WhenReceived { get; }

    Task WhenConnected { get; }

    /// <summary>Done when the server has accepted the player. Can be called once.</summary>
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
/// <param name="pingInterval">The pause between two measurements of the connection; 0 for none.</param>
public sealed record ConnectionConfig(
    string url, IReadOnlyList<(string Name, string Value)>? parameters = null, TimeSpan pingInterval = default, string? subProtocol = null);
