namespace GinRummy.Game;

/// <summary>Finds the pictures of packs, jokers and rewards.</summary>
sealed class CollectionsStyleService(Stage stage)
{
    /// <summary>The pictures that the server's configuration names.</summary>
    public CollectionsStyle style { get; set; } = new();

    /// <summary>Also works for players without an album, since the server names packs at tables.</summary>
    PackVariant? GetPackVariant(string? packName) =>
        style.packs.SelectMany(pack => pack.variants).FirstOrDefault(variant => variant.id == packName);

    /// <summary>The picture of a type of pack, or of one of its packs, whose names contain the type.</summary>
    public string GetPackImage(string? pack)
    {
        var type = style.packs.Find(type => type.id == pack || type.variants.Exists(variant => variant.id == pack))
            ?? style.packs.Find(type => pack?.Contains(type.id) == true);
        return $"{type?.image}|Reward_Cards";
    }

    /// <summary>The picture for all packs of a type. It is that of the pack which is opened next.</summary>
    public string GetPackInventoryImage(PacksByTypeDTO packs) =>
        $"{GetPackVariant(packs.next?.name)?.packInventoryPrefab}|{GetPackImage(packs.type)}";

    public string GetPackGrantImage(string packName) => $"{GetPackVariant(packName)?.grantPrefab}|{GetPackImage(packName)}";

    /// <summary>What is special about a pack, such as "lucky".</summary>
    public string? GetPackModifier(string? packName) => GetPackVariant(packName)?.modifier;

    /// <summary>A small sign on the pack. Null: there is none, or this version of the game doesn't have it.</summary>
    public string? GetModifierImage(string? modifier) => modifier != null
        && style.table?.modifiers.Find(tag => tag.id == modifier)?.prefab is { } sign && stage.Pictures.Has(sign) ? sign : null;

    public string GetDuplicateRewardImage(string type) =>
        $"{style.duplicateRewards?.types.Find(reward => reward.id == type)?.prefab}|Reward_Bundle";

    public AnimationStyle? FlightOf(string item) => AnimationStyle.Find(style.duplicateRewards?.openRewards, item);

    public string GetJokerImage(string joker) =>
        $"{style.jokers?.types.Find(type => type.id == joker)?.jokerInventoryPrefab}|Reward_Cards";
}
