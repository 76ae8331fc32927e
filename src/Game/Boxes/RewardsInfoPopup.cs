namespace GinRummy.Game;

/// <summary>Says what can be in each kind of box: one page for each, to swipe through.</summary>
sealed class RewardsInfoPopup : PopupScreen<RewardsInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowRewardsInfoCommand>()
        .AddCommand<BackButtonAction, PopupBackCommand>();
}

partial class PopupNames { public const string RewardsInfo = "Popup_RewardsInfo"; }

/// <summary>The player wants to know what is in a box.</summary>
sealed record SuitcaseInfoRequestedAction(string suitcaseTier) : Action;

partial struct AppState { public RewardsInfoData rewardsInfoData; }

/// <param name="leagueDivisionId">The division for which the boxes are shown: higher ones have richer boxes. Null: they aren't shown for
/// a division.</param>
readonly record struct RewardsInfoData(List<SuitcaseInfo>? suitcaseList, int defaultSuitcaseIndex, string? leagueDivisionId);

sealed class SuitcaseInfoReducer : IReducer<SuitcaseInfoRequestedAction>, IReducer<LeagueDivisionInfoReadyAction>
{
    public AppState Reduce(AppState state, SuitcaseInfoRequestedAction action)
    {
        var boxes = state.rewardsInfo ?? [];
        var index = boxes.FindIndex(box => box.baseName == SuitcaseUtil.GetSuitcaseTierPrefix(action.suitcaseTier));
        return state with { rewardsInfoData = new(boxes, Math.Max(0, index), state.league?.divisionId) };
    }

    public AppState Reduce(AppState state, LeagueDivisionInfoReadyAction action) =>
        state with { rewardsInfoData = new(SuitcaseUtil.SortSuitcaseInfoByTier(action.boxInfo), 0, action.divisionId) };
}

sealed class ShowSuitcaseInfoCommand(IPopupService popups) : ICommand<SuitcaseInfoRequestedAction>
{
    public void Execute(AppState state, SuitcaseInfoRequestedAction action) => popups.Show(PopupNames.RewardsInfo);
}

/// <param name="lines">What can be in the box.</param>
sealed record RewardPage(string picture, string title, (string Picture, string Text)[] lines);

sealed class RewardsInfoView
{
    /// <summary>Room for what is above the lines of a page, and for the dots below them.</summary>
    const float Above = 212, Below = 36;
    const float LineHeight = 38, Gap = 8;

    readonly SceneObject place;
    readonly Carousel<RewardPage> pages;
    readonly Button previous, next;
    readonly Image badge;
    readonly Label bonus;

    public RewardsInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        place = panel.AddPlace(0);
        pages = place.AddCarousel<RewardPage>(_ => new PageRow()).Fill();
        previous = place.AddIconButton("Next").At(Corner.Left, -16, 90).OnClick(() => Turn(-1));
        previous.Face!.Turned(180);
        next = place.AddIconButton("Next").At(Corner.Right, 16, 90).OnClick(() => Turn(1));
        pages.List.Scrolled.AddListener(UpdateArrows);
        (badge, bonus) = AddLeague(panel);
        panel.AddButton("rewardsInfo.close").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }

    void Turn(int by) => pages.MoveToIndex(pages.CurrentIndex + by);

    void UpdateArrows()
    {
        previous.Hidden(pages.CurrentIndex <= 0);
        next.Hidden(pages.CurrentIndex >= pages.List.Items.Count - 1);
    }

    public void Show(IReadOnlyCollection<RewardPage> all, int first, string? badgePicture, string bonusText)
    {
        place.Get<FixedSize>()!.Height = Above + all.Select(page => page.lines.Length).DefaultIfEmpty().Max() * (LineHeight + Gap) + Below;
        pages.SetItems(all);
        pages.List.JumpTo(first);
        badge.Object.Parent!.Active = badgePicture != null;
        if (badgePicture != null) badge.Show(badgePicture);
        bonus.Text = bonusText;
        pages.After(0, UpdateArrows);
    }

    sealed class PageRow : Row<RewardPage>
    {
        Image box = null!;
        Label title = null!;
        SceneObject lines = null!;

        protected override void Created()
        {
            box = Object.Add<Image>("Box").Size(150, 150).At(Corner.Top, 0, -4);
            title = Object.AddText("", Look.Title).Along(Edge.Top, 40, 162, margin: 10);
            title.Fit = new(SingleLine: true, Shrinks: true);
            lines = Object.Add("Lines").Fill(34, Above, 34, 0);
            lines.Attach<Line>().Gap = Gap;
        }

        protected override void Show(RewardPage page)
        {
            box.Show(page.picture);
            title.Text = page.title;
            lines.DestroyChildren();
            AddLines(lines, page.lines);
        }
    }

    /// <summary>Lists what can be in a box.</summary>
    public static void AddLines(SceneObject column, IEnumerable<(string Picture, string Text)> lines)
    {
        foreach (var (picture, text) in lines)
        {
            var line = column.Add<Image>("Line").Show(Look.Field).Object;
            line.Attach<FixedSize>().Height = LineHeight;
            line.AddPicture(picture, 28).At(Corner.Left, 12);
            line.AddText(text, Look.OnTab, Corner.Left).Fill(52, 0, 12, 0).Fit = new(SingleLine: true, Shrinks: true);
        }
    }

    /// <summary>Says how much more the boxes of a division hold.</summary>
    public static (Image Badge, Label Bonus) AddLeague(SceneObject panel)
    {
        var league = panel.AddPlace(52);
        var bonus = league.AddText("", Look.Note, Corner.Left).Fill(70, 0, 0, 0);
        bonus.Fit = new(Shrinks: true);
        return (league.Add<Image>("Badge").Size(48, 48).At(Corner.Left, 10), bonus);
    }
}

sealed class ShowRewardsInfoCommand(
    RewardsInfoView view, Popup popup, BoxContents contents, LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var (boxes, first, division) = state.rewardsInfoData;
        if (boxes is null or [])
        {
            Log.Warn("Need at least 1 suitcase in list to show popup");
            popup.Close();
            return;
        }
        texts.SetLocaleData(LocaleDataKeys.RewardsInfoIsForFreeBox, false);
        // They may be another division's. Texts on other screens are about the player's own.
        SuitcaseUtil.UpdateSuitcaseRewardValues(texts, boxes);
        var bonus = contents.BonusOf(state, division);
        var pages = boxes.ConvertAll(box => new RewardPage(SuitcaseUtil.GetMediumIconUrl(box.baseName),
            contents.NameOf(box), [.. contents.Of(box).Select(line => (line.Picture, line.Text))]));
        SuitcaseUtil.UpdateSuitcaseRewardValues(texts, state.rewardsInfo ?? []);
        view.Show(pages, first, LeagueUtil.GetBadge(division), bonus);
    }
}

/// <summary>Says what can be in a box: how many chips, gems, card backs and boosters.</summary>
sealed class BoxContents(LocalizationService texts) : ITransient
{
    /// <summary>How much more the boxes of a division hold.</summary>
    public string BonusOf(AppState state, string? division)
    {
        var percentage = LeagueUtil.GetDivisionBonusPercentage(state.league?.divisionInfo?.leagueDivisionActivityBonusList, division);
        texts.SetLocaleData(LocaleDataKeys.LeagueDivisionBonusInfoPopup, percentage);
        texts.SetLocaleData(LocaleDataKeys.ZoneDivision, texts.LocalizeString($"leagues.divisionId.{LeagueUtil.GetDivision(division)}"));
        return texts.Say("rewardsInfo.league");
    }

    public string NameOf(SuitcaseInfo box)
    {
        texts.SetLocaleData(LocaleDataKeys.RewardsInfoBox, box.baseName);
        return texts.Say("rewardsInfo.suitcase.title");
    }

    public IEnumerable<BoxLine> Of(SuitcaseInfo box)
    {
        texts.SetLocaleData(LocaleDataKeys.RewardsInfoBox, box.baseName);
        if (box.chipsMax > 0) yield return Line("chips", "ChipsSingle", "chips", box.chipsMin, box.chipsMax);
        if (box.gemsMax > 0) yield return Line("gems", "GemsSingle", "gems", box.gemsMin, box.gemsMax);
        if (box.cardsMax > 0) yield return Line("cardback", "IconCardbackRandom", "vanity", box.cardsMin, box.cardsMax);
        if (box.boostersMax > 0) yield return Line("booster", "BoostersGenericSmall", "booster", box.boostersMin, box.boostersMax);

        BoxLine Line(string kind, string picture, string text, int least, int most)
        {
            texts.SetLocaleData((LocaleDataKeys.RewardsInfoLeast, least), (LocaleDataKeys.RewardsInfoMost, most));
            if (least != most) text += ".range";
            // A box may have texts of its own. The others share theirs.
            var own = $"rewardsInfo.overview.{box.baseName}.{text}";
            return new(kind, picture, least, most, texts.Say(texts.HasContent(own) ? own : $"rewardsInfo.{text}"));
        }
    }
}

/// <summary>One kind of thing that a box can hold, and how much of it.</summary>
sealed record BoxLine(string Kind, string Picture, long Least, long Most, string Text);

partial class LocaleDataKeys
{
    public const string
        LeagueDivisionBonusInfoPopup = "leagueDivisionBonusInfoPopup",
        RewardsInfoIsForFreeBox = "isRewardInfoForFreeChest",
        RewardsInfoBox = "rewardsInfo.suitcase.type",
        RewardsInfoLeast = "rewardsInfo.least",
        RewardsInfoMost = "rewardsInfo.most";
}
