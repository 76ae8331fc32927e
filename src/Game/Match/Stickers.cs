namespace GinRummy.Game;

/// <summary>So many stickers may be sent within so many seconds.</summary>
sealed record StickerConfig
{
    public int sendRateLimit;
    public float sendRateTime;
}

struct StickerState
{
    public StickerConfig? stickerConfig;
}

partial struct AppState { public StickerState stickerState; }
