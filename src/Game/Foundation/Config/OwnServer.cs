namespace GinRummy.Game;

/// <summary>The server that comes with the program, for worlds that run on this machine. It may still be starting.</summary>
sealed record OwnServer(Task<string> Address);
