namespace GinRummy.Game;

/// <summary>A value of any kind that a text will show.</summary>
readonly record struct LocaleViewData(string key, object? value);

static class LocaleUtil
{
    /// <summary>The key of an item's own text among those of one kind.</summary>
    public static string GetQualifiedItemName(string baseName, string itemName) => $"{baseName}.{itemName}";

    /// <inheritdoc cref="GetQualifiedItemName(string, string)"/>
    public static string GetQualifiedItemName(string baseName, UserInventoryItem item) => GetQualifiedItemName(baseName, item.name);

    public static string GetQualifiedItemType(string baseName, string type) => $"{baseName}.{type}";
    public static string GetQualifiedItemType(string baseName, UserInventoryItem item) => GetQualifiedItemType(baseName, item.type);

    public static void UpdateConnectionStates(ThirdPartyConnectFlags linked, LocalizationService texts)
    {
        Set(LocaleDataKeys.FacebookConnectionState, ThirdPartyConnectFlags.Facebook);
        Set(LocaleDataKeys.AppleConnectionState, ThirdPartyConnectFlags.Apple);

        void Set(string id, ThirdPartyConnectFlags party) => texts.SetLocaleData(id, linked.HasFlag(party) ? "connected" : "disconnected");
    }

    public static string GetThirdPartyLoginLocale(ThirdPartyConnectFlags party) => party switch
    {
        ThirdPartyConnectFlags.Facebook => "facebook",
        ThirdPartyConnectFlags.Apple => "apple",
        _ => "",
    };

    /// <summary>Stores each value by its kind; what no text can show is left out.</summary>
    public static void SetLocaleViewData(IEnumerable<LocaleViewData> entries, LocalizationService texts)
    {
        foreach (var (key, value) in entries) texts.localeData.Copy(value, key);
    }
}

partial class LocaleDataKeys
{
    public const string FacebookConnectionState = "facebookConnectionState", AppleConnectionState = "appleConnectionState";
}
