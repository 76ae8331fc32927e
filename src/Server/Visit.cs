namespace GinRummy.Server;

/// <summary>A signed-in player's request.</summary>
/// <param name="Host">The address at which the client reached us, and at which it can reach our other services too.</param>
sealed record Visit(World World, Player Player, string Host);
