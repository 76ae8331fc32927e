namespace GinRummy.Game;

static class ClubWidgets
{
    /// <summary>A club's emblem.</summary>
    public static ClubEmblem AddClubEmblem(this SceneObject parent, float size = 64) => parent.Add<ClubEmblem>("Emblem").Size(size, size);

    /// <summary>The badge that a club gets for the seasons it has won.</summary>
    public static ClubRankBadge AddClubRank(this SceneObject parent, float size = 40) => parent.Add<ClubRankBadge>("Rank").Size(size, size);

    /// <summary>A small crown on the founder's face.</summary>
    public static Image AddFounderSign(this PlayerTag player) =>
        player.Face.Object.AddPicture("Crown", 22).At(Corner.Top, 0, 8);

    public static ClubsWait AddClubsWait(this SceneObject parent) => parent.Add<ClubsWait>("Wait").Hidden();
}

/// <summary>A shape with a symbol on it, both in the club's colour. It appears only when both pictures have loaded.</summary>
sealed class ClubEmblem : Component
{
    Image shape = null!, symbol = null!;
    ClubsEmblemDTO? shown;

    protected override void Created()
    {
        shape = Object.Add<Image>("Shape").Fill();
        symbol = Object.Add<Image>("Symbol").Fill();
    }

    /// <param name="keepsOld">The old emblem stays until the new one has loaded, and for good if that fails.</param>
    public void Show(ClubsEmblemDTO? emblem, bool keepsOld = false)
    {
        if (emblem == shown) return;
        shown = emblem;
        if (!keepsOld) shape.Picture = symbol.Picture = null;
        if (emblem != null) Load(emblem).Forget();
    }

    async Task Load(ClubsEmblemDTO emblem)
    {
        var services = Object.Above<Context>()!.Container!;
        var (logo, assets) = (services.Resolve<ClubsService>().logoConfig, services.Resolve<IAssetManager>());
        try
        {
            Picture[] pictures = await Task.WhenAll(
                assets.Get<Picture>(logo.UrlOf(logo.backgrounds, emblem.shape, emblem.color)),
                assets.Get<Picture>(logo.UrlOf(logo.icons, emblem.symbol, emblem.color)));
            if (shown == emblem) (shape.Picture, symbol.Picture) = (pictures[0], pictures[1]);
        }
        catch (Exception error)
        {
            Log.Warn($"The emblem {emblem} can't be shown: {error.Message}");
            if (shown == emblem) shown = null;
        }
    }
}

partial record ClubClientConfigLogoDTO
{
    /// <summary>The address of a background's or an icon's picture.</summary>
    public string UrlOf(ClubClientConfigLogoImageDTO[] images, string? name, string? color) => $"{Find(images, name)?.urlBase}_{color}.png";

    /// <summary>A random emblem.</summary>
    public ClubsEmblemDTO Randomize()
    {
        if (backgrounds.Length == 0 || icons.Length == 0) return new();
        var background = Random.Shared.GetItems(backgrounds, 1)[0];
        return new(Random.Shared.GetItems(background.colorRefs, 1)[0], background.name, Random.Shared.GetItems(icons, 1)[0].name);
    }
}

/// <summary>Shows how many seasons a club has won: the badge gets better with them, and has steps in between.</summary>
sealed class ClubRankBadge : Component
{
    Image picture = null!;
    Label step = null!;

    protected override void Created()
    {
        picture = Object.Add<Image>("Picture").Fill();
        step = Object.Add<Label>("Step").Write("", Look.OnBadge).Fill(0, 0, 0, 2);
    }

    /// <summary>Shows the badge for this many won seasons. Clubs without any have no badge.</summary>
    public void Show(long seasonsWon)
    {
        var services = Object.Above<Context>()!.Container!;
        var badge = services.Resolve<StyleService>().Current.clubs?.rank?.BadgeFor(seasonsWon);
        Object.Active = badge != null;
        if (badge is not var (style, steps)) return;
        var texts = services.Resolve<LocalizationService>();
        texts.SetLocaleData(LocaleDataKeys.ClubRankBadgeValue, steps);
        step.Text = texts.Say("club.rank.badge");
        step.Colour = Colours.Read(style.color);
        picture.Show($"{style.badgeIcon}|ClubRank1");
    }
}

partial record ClubRankStyle
{
    /// <returns>The badge, and the club's step within it, counted from 1. The last badge has no last step.</returns>
    public (ClubRankBadgeStyle Style, long Step)? BadgeFor(long seasonsWon)
    {
        if (seasonsWon == 0) return null;
        var tier = stepsPerTier == 0 ? 0 : (seasonsWon - 1) / stepsPerTier;
        return badges.Where(badge => badge.tier <= tier).MaxBy(badge => badge.tier) is { } style
            ? (style, seasonsWon - stepsPerTier * style.tier) : null;
    }
}

partial class LocaleDataKeys { public const string ClubRankBadgeValue = "club.rank.badge.value"; }
