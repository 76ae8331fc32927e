namespace GinRummy.Server;

/// <summary>A signed-in player's request.</summary>
/// <param name="Host">The address at which the client reached us, and at which it can reach our other services too.</param>
sealed record Visit(World World, Player Player, string Host)
{
    /// <summary>Where the client finds a file of ours, whose path is all that is stored, since we may have another address by then.</summary>
    public string AddressOf(string path) => path.StartsWith('/') ? $"http://{Host}{path}" : path;
}
