namespace GinRummy.Game;

/// <summary>How the card table looks and sounds in each variant.</summary>
sealed record GameVariantConfigDto { public GameVariantDataDto[] gameVariants = []; }

sealed record GameVariantDataDto
{
    public string name = "";
    public GameplayDataDto gameplay = new();
}

sealed record GameplayDataDto
{
    public bool showRoundBonus, showShadowCard;
    public string? scoreBoxLayout, music;
}

partial record VelloranConfiguration { public GameVariantConfigDto? game_variant_config; }

partial struct AppState
{
    public GameVariantDataDto[]? gameVariants;

    /// <summary>The settings of a variant. Null if the server has sent none, which is an error.</summary>
    public readonly GameplayDataDto? GetGameplay(GameVariant variant)
    {
        var found = Array.Find(gameVariants ?? [], data => new GameVariant(data.name) == variant);
        if (found == null) Log.Error($"No settings for the variant '{(string?)variant}'");
        return found?.gameplay;
    }
}
