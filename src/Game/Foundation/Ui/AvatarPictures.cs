using System.Diagnostics.CodeAnalysis;

namespace GinRummy.Game;

/// <summary>
/// Players' pictures and their frames. A picture is one of twenty that the game has, an item of the inventory, or a web address.
/// </summary>
static partial class AvatarHelper
{
    public const string
        Generic = "", Bellhop = "bellhop", EmbeddedAvatarPrefix = "DEFAULT:",
        // Stands for the picture of a linked account until its address is known. It is never loaded.
        FacebookAvatarPlaceholder = "https://avatar.invalid/facebook";

    const string GenericImage = "AvatarGold.png", DefaultFrame = "AvatarFrame_Default.png";

    static readonly (string Image, string TechnicalName)[] Images =
    [
        ("AvatarGold", "unknown"),
        .. Numbered("male", 1, 6), .. Numbered("female", 1, 6),
        ("AvatarBellhop", "unknown"),
        .. Numbered("male", 7, 9), .. Numbered("female", 7, 9),
    ];

    static IEnumerable<(string, string)> Numbered(string kind, int first, int last) =>
        Enumerable.Range(first, last - first + 1).Select(number => ($"Avatar_{kind}_{number:00}", $"{kind}{number}"));

    /// <summary>The number of one of the game's own pictures; that of the first one if the identifier is unknown.</summary>
    public static int GetAvatarIndex(string? identifier)
    {
        if (identifier == Bellhop) return 13;
        var start = identifier?.IndexOf(EmbeddedAvatarPrefix, StringComparison.Ordinal) ?? -1;
        return start >= 0 && int.TryParse(identifier.AsSpan(start + EmbeddedAvatarPrefix.Length), out var number) ? number + 1 : 0;
    }

    public static string GetBundleImageName(int index)
    {
        if (index >= 0 && index < Images.Length) return Images[index].Image;
        Log.Warn($"Avatar index ({index}) is out of bounds, generic image used as fallback!");
        return Images[0].Image;
    }

    /// <summary>The picture's name for statistics.</summary>
    public static string GetTechnicalName(string? avatarUrl) =>
        IsFacebookAvatar(avatarUrl) ? "facebook"
        : string.IsNullOrWhiteSpace(avatarUrl) ? "default"
        : Images.ElementAtOrDefault(GetAvatarIndex(avatarUrl)).TechnicalName ?? "unknown";

    /// <summary>A picture from the web.</summary>
    public static bool IsFacebookAvatar([NotNullWhen(true)] string? avatarUrl) =>
        avatarUrl?.Contains("http", StringComparison.Ordinal) == true;

    public static bool IsPlaceholderUrl(string? avatarUrl) =>
        FacebookAvatarPlaceholder.Equals(avatarUrl, StringComparison.OrdinalIgnoreCase);

    /// <summary>Loads a player's picture.</summary>
    public static async Task<Picture> GetAvatar(string? avatarUrl, IAssetManager assets)
    {
        if (IsPlaceholderUrl(avatarUrl)) throw new InvalidOperationException("Trying to load placeholder avatar");
        var isOurs =
            string.IsNullOrEmpty(avatarUrl) || avatarUrl == Bellhop || avatarUrl.StartsWith(EmbeddedAvatarPrefix, StringComparison.Ordinal);
        var picture = await assets.Get<Picture>(isOurs ? GetBundleImageName(GetAvatarIndex(avatarUrl)) + ".png" : avatarUrl!);
        return IsFacebookAvatar(avatarUrl) ? picture.Round() : picture;
    }

    /// <summary>
    /// Shows a player's picture and frame, each as soon as it has been loaded. If one can't be loaded, the old one stays and the task
    /// fails.
    /// </summary>
    public static Task SetAvatar(ProfileUrls urls, AvatarViewInterface view, IAssetManager assets) =>
        Task.WhenAll(SetAvatar(urls.avatarUrl, view, assets), SetFrame(urls.avatarFrameUrl ?? DefaultFrame, view, assets));

    public static Task SetAvatar(string? avatarUrl, AvatarViewInterface view, IAssetManager assets) =>
        view.avatarImage.Show(GetAvatar(avatarUrl, assets));

    public static Task SetFrame(string frameUrl, AvatarViewInterface view, IAssetManager assets) =>
        view.avatarFrameImage.Show(assets.Get<Picture>(frameUrl));
}
