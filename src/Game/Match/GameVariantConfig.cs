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
