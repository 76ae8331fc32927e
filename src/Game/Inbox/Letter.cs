namespace GinRummy.Game;

/// <summary>Something to read in the inbox. Its buttons follow links; several links are separated by ';'.</summary>
sealed record Letter(string id, long deliveryTimestamp)
{
    public string title = "", subtitle = "";

    /// <summary>What it says. If there is none, the main button's link is followed at once.</summary>
    public string? text;

    public string? image;

    /// <summary>A wide picture above its title. Without it the small one stands there.</summary>
    public string? banner;

    /// <summary>The template of the paper on which it is written, if that isn't the usual one.</summary>
    public string? prefab;

    /// <summary>The link and the text of the main button.</summary>
    public string? deeplink, confirmText;

    /// <summary>The link and the text of the other button. Without a link there is no such button.</summary>
    public string? deeplink2, dismissText;

    /// <summary>The link that the cross and the back key follow. Without it they close the letter.</summary>
    public string? deleteDeeplink;

    /// <summary>0: never.</summary>
    public long expirationTimestamp;

    public bool isRead;

    /// <summary>The server's message that this letter is about. Both are deleted together.</summary>
    public string? messageId;

    /// <param name="key">The beginning of the keys of its texts.</param>
    public static Letter Write(LocalizationService texts, string key, string id, long deliveryTimestamp) =>
        new(id, deliveryTimestamp)
        {
            title = texts.Say(key + ".title"),
            subtitle = texts.Say(key + ".subtitle"),
            text = texts.LocalizeString(key + ".message"),
            image = texts.LocalizeString(key + ".image"),
            banner = texts.LocalizeString(key + ".banner"),
            prefab = texts.LocalizeString(key + ".prefab"),
            deeplink = texts.LocalizeString(key + ".deeplink"),
            confirmText = texts.LocalizeString(key + ".confirm") ?? texts.LocalizeString(key + ".accept"),
            deeplink2 = texts.LocalizeString(key + ".declineDeeplink"),
            dismissText = texts.LocalizeString(key + ".decline"),
            deleteDeeplink = texts.LocalizeString(key + ".closeDeeplink") ?? texts.LocalizeString(key + ".deleteDeeplink"),
        };
}
