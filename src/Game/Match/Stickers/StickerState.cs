namespace GinRummy.Game;

/// <summary>How many stickers may be sent within how many seconds.</summary>
sealed record StickerConfig
{
    public int sendRateLimit;
    public float sendRateTime;
}

struct StickerState
{
    public StickerConfig? stickerConfig;

    /// <summary>When the player recently sent stickers, in Unix seconds.</summary>
    public double[]? stickerTimestamps;

    /// <summary>The player has sent too many stickers. Until the next match no more are sent.</summary>
    public bool stickerSendingBlocked;
}

sealed record StickerTabStyle
{
    public string name = "";
    public string? icon, prefab;
    public int priority;
}

partial record Styles { public List<StickerTabStyle> stickerTabs = []; }

partial record VelloranConfiguration { public StickerConfig? sticker_config; }

partial struct AppState { public StickerState stickerState; }
