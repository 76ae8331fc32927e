using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>A temporary effect that the player has.</summary>
sealed record ActiveEffectsDTO
{
    public string effectType = "";
    public long expireTs;
    public ActiveEffectDataDTO? effectData;
}

sealed record ActiveEffectDataDTO
{
    /// <summary>Identifies the effect within its type.</summary>
    public string? bonusId;

    /// <summary>In milliseconds, unlike all other times.</summary>
    public long? nextClaimingTs;

    public Reward? item;
}

/// <summary>How each effect looks. An entry's property "id" names its effect.</summary>
sealed record ActiveEffectsConfigDTO { public ActiveEffectConfigDTO[] effects = []; }

/// <summary>What the configuration says about an effect: strings and lists of strings, with arbitrary names.</summary>
[JsonConverter(typeof(ActiveEffectsConfigDTOConverter))]
sealed record ActiveEffectConfigDTO(Dictionary<string, string> properties, Dictionary<string, string[]> arrayProperties);

/// <summary>Sorts the members of an effect by their kind, and drops what is neither a string nor a list.</summary>
sealed class ActiveEffectsConfigDTOConverter : JsonConverter<ActiveEffectConfigDTO>
{
    public override ActiveEffectConfigDTO Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        var effect = JsonSerializer.Deserialize<Dictionary<string, JsonElement>>(ref reader, options)!;
        var members = effect.ToLookup(member => member.Value.ValueKind);
        return new(
            members[JsonValueKind.String].ToDictionary(member => member.Key, member => member.Value.GetString()!),
            members[JsonValueKind.Array].ToDictionary(
                member => member.Key, member => member.Value.EnumerateArray().Select(text => text.ToString()).ToArray()));
    }

    public override void Write(Utf8JsonWriter writer, ActiveEffectConfigDTO effect, JsonSerializerOptions options) =>
        throw new NotSupportedException();
}

/// <summary>Presents for several days in a row, unlocked by an item from the shop.</summary>
sealed record LimitedConsecutiveBonusConfigDTO { public LimitedConsecutiveBonusDTO[] bonusList = []; }

sealed record LimitedConsecutiveBonusDTO
{
    public string itemNameToEnableFeature = "", shopOfferGridItemName = "";
    public Reward[] collectableItemsPerDay = [];

    public bool HasInconsistentRewards => collectableItemsPerDay.DistinctBy(reward => reward.name).Count() > 1;
}

partial record VelloranUserData
{
    [Asks("effectData effectType expireTs")]
    public ActiveEffectsDTO[] activeEffects = [];
}

partial record VelloranConfiguration
{
    public ActiveEffectsConfigDTO? timed_effect_buffs;
    public LimitedConsecutiveBonusConfigDTO? limited_consecutive_bonus_config;
}
