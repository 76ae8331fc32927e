using System.Net;
using R3;

namespace GinRummy.Framework.Tests;

public sealed class NetworkStatusTests
{
    const string Probe = "/gen_204";

    readonly List<(bool IsOnline, double Seconds)> changes = [];

    [Fact]
    public void Only_the_right_answer_means_online()
    {
        using var client = new Client();
        client.Server.Fail(new(Probe) { Status = 200 });
        Listen(client);
        client.Play(130);
        Assert.Equal([5, 60, 60], client.Wire.PausesOf(Probe));
        client.Server.Fail(new(Probe) { Status = 200 });
        client.Server.Fail(new(Probe) { Status = 0 });
        client.Play(75);
        Assert.Equal([(false, 0), (true, 10), (false, 190), (true, 200)], changes);
    }

    /// <param name="isTold">If a cable was out for a moment, some systems don't tell that the network is back.</param>
    [Theory]
    [InlineData(true, 1), InlineData(false, 6)]
    public void Without_a_network_nothing_is_sent_until_there_is_one(bool isTold, double seconds)
    {
        var network = new Network();
        using var client = new Client(install: bindings =>
        {
            bindings.Instance<INetworkTester>(network);
            bindings.Instance(new NetworkStatusConfig(new("https://0.0.0.0:9/gen_204") { Method = HttpMethod.Get, MaxRetries = 0 }, 204));
        });
        Listen(client);
        client.Play(100);
        Assert.Empty(client.Wire.CallsOf(Probe));
        network.ComeBack(isTold);
        client.PlayUntil(() => client.Wire.CallsOf(Probe).Length > 0, seconds);
        client.Play(11);
        Assert.Equal([5, 5], client.Wire.PausesOf(Probe));
        Assert.Empty(changes);
    }

    void Listen(Client client) => client.Get<INetworkStatusService>().Status.Observe()
        .Subscribe(status => changes.Add((status.IsOnline, Math.Round(client.Now / 10) * 10)));

    sealed class Network : INetworkTester
    {
        NetworkType type;

        public event Action? Changed;

        public NetworkType GetReachability() => type;
        public bool IsReachable() => type != NetworkType.NotReachable;

        public bool HasAddress(IPAddress address) => true;

        public void ComeBack(bool isTold)
        {
            type = NetworkType.ReachableViaLocalAreaNetwork;
            if (isTold) Changed?.Invoke();
        }
    }
}
