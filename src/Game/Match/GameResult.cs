namespace GinRummy.Game;

static class GameResultHelper
{
    /// <summary>Whether the game was played to its end, or one player left before.</summary>
    public static GameResultType GetResultType(string? type) =>
        type == "REGULAR_END" ? GameResultType.Regular : GameResultType.OnePlayerRemaining;

    public static bool IsRegularEnd(string? type) => GetResultType(type) == GameResultType.Regular;
}
