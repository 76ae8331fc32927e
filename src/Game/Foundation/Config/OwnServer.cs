namespace GinRummy.Game;

/// <summary>The server that comes with the program, for worlds that run on this machine.</summary>
/// <param name="Address">It may still be starting.</param>
/// <param name="Key">Shows the server that the game may read its files. It isn't always the same.</param>
public sealed record OwnServer(Task<string> Address, Func<string?>? Key = null)
{
    /// <summary>Null if this isn't the address of our own server: no other is told the key.</summary>
    internal string? KeyFor(string address) =>
        Address.IsCompletedSuccessfully && address.TrimEnd('/') == Address.Result ? Key?.Invoke() : null;
}
