namespace GinRummy.Game;

/// <summary>Accounts elsewhere that a player can link.</summary>
[Flags]
enum ThirdPartyConnectFlags { None = 0, Facebook = 1, Apple = 2 }
