using R3;

namespace GinRummy.Framework;

/// <summary>Opens sockets on behalf of the player.</summary>
sealed class SocketFactory(IAuthenticationService authentication, INetworkTester network, WebRequests web, Stage stage)
{
    /// <summary>Waits for the player's token if necessary. The socket itself tells whether there is a connection.</summary>
    public async Task<WebSocket> Open(
        Func<IToken, string> url, TimeSpan pingInterval, string? subProtocol = null, CancellationToken cancellation = default)
    {
        var loan = await Borrow(cancellation);
        var socket = new WebSocket(stage.Time, network, web.Carrier);
        using (cancellation.Register(socket.Close)) await socket.Connect(url(loan.Token), pingInterval, subProtocol);
        GiveBack(loan, socket).Forget();
        cancellation.ThrowIfCancellationRequested();
        return socket;
    }

    async Task<IAuthentication> Borrow(CancellationToken cancellation)
    {
        var lent = new TaskCompletionSource<IAuthentication>();
        var subscription = authentication.Authenticate().Subscribe(loan => lent.TrySetResult(loan));
        using var _ = cancellation.Register(() =>
        {
            subscription.Dispose();
            lent.TrySetCanceled(cancellation);
        });
        return await lent.Task;
    }

    /// <summary>A server may refuse a token at any time, so the token stays on loan for as long as the socket is open.</summary>
    static async Task GiveBack(IAuthentication loan, WebSocket socket)
    {
        if (socket.Error == null) await socket.WhenEnded;
        if (socket.IsRefused) loan.SetRejected();
        else loan.SetCompleted();
    }
}
