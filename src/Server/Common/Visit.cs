namespace GinRummy.Server;

/// <summary>A signed-in player's request.</summary>
/// <param name="Host">The address by which the client reached us, and so reaches our other services too.</param>
sealed record Visit(World World, Player Player, string Host);
