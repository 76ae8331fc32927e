namespace GinRummy.Game;

/// <summary>A link from outside the game, as it came.</summary>
sealed record RawDeeplinkAction(string deeplink) : Action;

/// <summary>A link leads to the shop.</summary>
sealed record OpenShopDeeplinkAction(Dictionary<string, string> arguments) : Action;
