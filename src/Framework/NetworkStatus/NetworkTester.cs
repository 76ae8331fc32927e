using System.Net;
using System.Net.NetworkInformation;

namespace GinRummy.Framework;

/// <summary>What this machine knows about its network without sending anything.</summary>
public interface INetworkTester
{
    /// <summary>The machine has got or lost an address. Raised on any thread.</summary>
    event Action? Changed;

    NetworkType GetReachability();

    /// <summary>Whether this machine has a connection at all, so that a request is worth trying.</summary>
    bool IsReachable();

    /// <summary>Whether an address is still this machine's own. If it can't tell, it says yes.</summary>
    bool HasAddress(IPAddress address);
}

sealed class NetworkTester : INetworkTester, IDisposable
{
    /// <summary>Names, without their number, of network interfaces that lead out of the machine.</summary>
    static readonly string[] Names = ["en", "p2p", "eth", "rmnet_data", "rmnet", "sit", "rmnet_ipa", "wlan"];

    readonly Device device;

    public NetworkTester(Device device)
    {
        this.device = device;
        try
        {
            // Not NetworkAvailabilityChanged: before it, .NET lists all networks, and the game would end if one vanished just then.
            NetworkChange.NetworkAddressChanged += Tell;
        }
        catch (Exception error) when (error is NetworkInformationException or PlatformNotSupportedException)
        {
            Log.Info($"The system doesn't report network changes: {error.Message}");
        }
    }

    public event Action? Changed;

    public NetworkType GetReachability() => device.IsOnline ? NetworkType.ReachableViaLocalAreaNetwork : NetworkType.NotReachable;

    public bool IsReachable() => GetReachability() != NetworkType.NotReachable ||
        device.Networks.Any(network => network.Name.Length > 1 && Names.Contains(network.Name[..^1]) && network.Addresses.Length > 0);

    public bool HasAddress(IPAddress address) =>
        device.Networks is not { Count: > 0 } networks
            || networks.SelectMany(network => network.Addresses).Any(own => AreSame(own, address));

    /// <summary>Compares only the bytes, since one IPv6 address may be written with different scopes.</summary>
    static bool AreSame(IPAddress one, IPAddress other) => one.GetAddressBytes().AsSpan().SequenceEqual(other.GetAddressBytes());

    void Tell(object? sender, EventArgs change) => Changed?.Invoke();

    public void Dispose() => NetworkChange.NetworkAddressChanged -= Tell;
}
