namespace GinRummy.Game;

/// <summary>The server that the program brings along, for worlds that are played on this machine. It may still be starting.</summary>
sealed record OwnServer(Task<string> Address);
