using SkiaSharp;

namespace GinRummy.Game;

/// <summary>What the lists of the league consist of.</summary>
abstract record LeagueItem;

/// <summary>A heading that says what happens to the players below it after the season.</summary>
/// <param name="division">Where they will play next.</param>
sealed record ZoneItem(PromotionZone zone, int division) : LeagueItem;

/// <summary>A player's row in a ranking.</summary>
sealed record RankItem(int position, long points, string userId, string name, ProfileUrls face) : LeagueItem
{
    public PromotionZone Zone { get; init; } = PromotionZone.None;
    public List<Reward> Rewards { get; init; } = [];
    public bool IsOwn { get; init; }

    // Rows of the same player are equal, so that the list moves them when their place changes.
    public bool Equals(RankItem? other) => userId == other?.userId;
    public override int GetHashCode() => userId.GetHashCode();
}

/// <summary>A card back that the top players of the group will get.</summary>
sealed record PromotionTeaserItem(UserInventoryItem item, int position) : LeagueItem
{
    // The item is another object each time the player's document is loaded.
    public bool Equals(PromotionTeaserItem? other) => (item.name, position) == (other?.item.name, other?.position);
    public override int GetHashCode() => HashCode.Combine(item.name, position);
}

/// <summary>One of the best players of the whole division.</summary>
sealed record LeaderItem(RankItem player) : LeagueItem;

static class ZoneLook
{
    public static SKColor ColourOf(PromotionZone zone) => zone switch
    {
        PromotionZone.Up => Tone.Go.Light,
        PromotionZone.Down => SKColor.Parse("#FF7D8A"),
        _ => Look.Quiet,
    };
}

sealed class ZoneRow(LocalizationService texts) : Row<LeagueItem, ZoneItem>
{
    Label text = null!;
    Image arrow = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 30;
        text = Object.AddText("", Look.OnPill).Fill();
        text.Fit = new(SingleLine: true);
        arrow = Object.AddPicture("Next", 13);
    }

    protected override void Show(ZoneItem item)
    {
        var (zone, division) = item;
        var colour = ZoneLook.ColourOf(zone);
        texts.SetLocaleData(LocaleDataKeys.ZoneDivision, texts.LocalizeString($"leagues.divisionId.{division}"));
        text.Text = texts.Say($"leagues.zone.{zone}");
        text.Colour = arrow.Tint = colour;
        arrow.Hidden(zone == PromotionZone.Stay).Turned(zone == PromotionZone.Up ? 90 : -90).At(-text.PreferredWidth / 2 - 16, 0);
    }
}

/// <summary>A player, what they have won, and what their place will bring.</summary>
sealed class RankRow(LeagueView view, RewardPictures pictures, StyleService styles) : Row<LeagueItem, RankItem>
{
    public const float Height = 60;
    const int MostRewards = 2;

    static readonly Picture
        Plain = Shapes.Panel(16, SKColor.Parse("#1D2B49"), edge: Look.Hairline),
        Own = Shapes.Panel(16, SKColor.Parse("#4A4327"), SKColor.Parse("#332E1E"), Look.Gold.WithAlpha(170), shadow: 6);

    static readonly TextStyle Place = new(18, 800) { EqualDigits = true };

    Image panel = null!;
    Label number = null!, points = null!;
    PlayerTag player = null!;
    SceneObject rewards = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = Height;
        var button = Object.Add<Button>("Player").Fill().OnClick(() => view.Tap(this));
        button.Face = button.Object.Add("Face").Fill();
        panel = button.Face.Add<Image>("Panel").Fill();
        number = button.Face.AddText("", Place).Size(34, 30).At(Corner.Left, 8);
        number.Fit = new(SingleLine: true, Shrinks: true);
        player = button.Face.AddPlayer(44).Fill(46, 8, 196, 8);
        points = button.Face.AddText("", Look.Number, Corner.Right).Size(96, 30).At(Corner.Right, -14);
        points.Fit = new(SingleLine: true, Shrinks: true);
        rewards = Object.Add<Button>("Rewards").Size(84, 56).At(Corner.Right, -112).WithFeedback()
            .OnClick(() => view.TapRewards(Item)).Object;
        button.WithFeedback();
    }

    protected override void Show(RankItem row)
    {
        panel.Show(row.IsOwn ? Own : Plain);
        number.Text = $"{row.position}";
        number.Colour = row.IsOwn ? Look.Gold : ZoneLook.ColourOf(row.Zone);
        player.Show(row.name, row.face);
        points.Text = $"{view.Write(row.points)} {TextSpriteTypes.Trophy.Write()}";
        ShowRewards(row.Rewards);
    }

    void ShowRewards(List<Reward> all)
    {
        rewards.DestroyChildren();
        // If there are too many, card backs are left out: they are announced above the list.
        var shown = all.OrderBy(reward => !SuitcaseUtil.IsSuitcase(reward.name) && !LeagueUtil.IsAvatarFrame(reward.name));
        foreach (var (i, reward) in shown.Take(MostRewards).Index())
            pictures.Show(rewards.Add<Image>(reward.name).Size(38, 38).At(Corner.Right, -i * 42),
                $"{styles.GetLeaguesAvatarFrame(reward.name)}|{pictures.IconOf(reward.name)}", reward.name);
        rewards.Interactable = all.Exists(reward => SuitcaseUtil.IsSuitcase(reward.name));
    }
}

sealed class PromotionTeaserRow(RewardPictures pictures, LocalizationService texts, IEventStreamDispatcher events)
    : Row<LeagueItem, PromotionTeaserItem>
{
    Image card = null!;
    Label note = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 76;
        var button = Object.Add<Button>("Teaser").Fill()
            .OnClick(() => events.Enqueue(new LeaguePromotionTeaserClickedAction(Item.item)));
        button.Face = button.Object.Add<Image>("Face").Show(Look.Offer).Fill().Object;
        card = button.Face.Add<Image>("Card").Size(60, 64).At(Corner.Left, 14);
        button.Face.AddText("leagues.teaser.title", Look.OnTab, Corner.Left)
            .Fill(88, 12, 44, 38).Fit = new(SingleLine: true, Shrinks: true);
        note = button.Face.AddText("", Look.Note with { Colour = SKColor.Parse("#D6CBFF") }, Corner.Left).Fill(88, 40, 44, 12);
        note.Fit = new(SingleLine: true, Shrinks: true);
        button.Face.AddArrow();
        button.WithFeedback();
    }

    protected override void Show(PromotionTeaserItem item)
    {
        var (reward, position) = item;
        card.Show(pictures.Of(reward.name));
        texts.DescribeCardBack(reward.name);
        texts.SetLocaleData(LocaleDataKeys.TeaserPlace, position);
        note.Text = texts.Say("leagues.teaser.note");
    }
}

sealed class LeaderRow(LeagueView view) : Row<LeagueItem, LeaderItem>
{
    AvatarViewInterface face = null!;
    Label name = null!, points = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 172;
        Object.Add<Image>("Rays").Show(Festive.Rays).Size(280, 280).Object.Opacity = 0.5f;
        var button = Object.Add<Button>("Leader").Size(110, 110).At(Corner.Top, 0, -2).OnClick(() => view.Tap(this));
        face = button.Object.AddAvatar(96);
        button.Object.AddPicture("Crown", 46).At(Corner.Top, 0, 12);
        name = Object.AddPlayersText("", Look.Heading).Along(Edge.Bottom, 28, 22);
        points = Object.AddText("", Look.Note).Along(Edge.Bottom, 20, 2);
        name.Fit = new(SingleLine: true, Shrinks: true);
        button.WithFeedback();
    }

    protected override void Show(LeaderItem item)
    {
        var leader = item.player;
        face.Show(leader.face);
        name.Text = leader.name;
        points.Text = $"{view.Write(leader.points)} {TextSpriteTypes.Trophy.Write()}";
    }
}

partial class LocaleDataKeys
{
    public const string ZoneDivision = "leagues.zone.division", TeaserPlace = "leagues.teaser.place";
}
