namespace GinRummy.Game;

/// <summary>The division, and how long the season runs.</summary>
sealed class LeagueHead
{
    public const float Height = 240;
    const float Margin = 20;

    readonly SceneObject head, title;
    readonly LocalizationService texts;
    readonly Label division, bonus, loyalty;

    public LeagueHead(SceneObject canvas, LocalizationService texts, IPopupService popups)
    {
        this.texts = texts;
        head = canvas.Add("Head").Along(Edge.Top, Height).Hidden();
        head.AddBar(Edge.Top, Height);

        title = head.Add("Division").Along(Edge.Top, 88, TopMenuBarView.Height + 8, margin: Margin);
        var badge = title.Add<Button>("Badge").Size(88, 88).At(Corner.Left, -4).WithFeedback().OnClick(ShowInfo);
        Badge = badge.Object.Add<Image>("Picture").Fill();
        badge.Face = Badge.Object;
        division = title.AddText("", Look.Heading, Corner.Left);
        bonus = title.AddText("", Look.Note, Corner.Left);
        loyalty = title.AddText("", Look.Note with { Colour = Look.Gold }, Corner.Left).Fill(96, 60, 188, 6);
        division.Fit = bonus.Fit = loyalty.Fit = new(SingleLine: true, Shrinks: true);
        End = title.AddCountdown("leagues.countdown").At(Corner.Right, -60);
        Info = title.AddIconButton("Info").Size(48, 48).At(Corner.Right).OnClick(ShowInfo);

        Tabs = head.AddTabs<string>().Along(Edge.Top, 46, 180, margin: Margin);
        foreach (var mode in new[] { LeaguesMode.Division, LeaguesMode.Leaderboard })
        {
            texts.SetLocaleData(LocaleDataKeys.LeaguesTab, mode);
            Tabs.Add(texts.Say("leagues.tab.label"), mode);
        }
        Tabs.Selected.AddListener(mode => texts.SetLocaleData(LocaleDataKeys.LeaguesTab, mode));
        Tabs.Select(LeaguesMode.Division);

        void ShowInfo() => popups.Show(PopupNames.LeagueInfo);
    }

    public Image Badge { get; }
    public Button Info { get; }
    public Countdown End { get; }
    public Tabs<string> Tabs { get; }

    public void Hide() => head.Hidden();

    /// <summary>For players who are in no group yet: how long the season runs, and a look at the divisions.</summary>
    public void ShowOutside(long endTs)
    {
        head.Hidden(false);
        foreach (var part in head.Children) part.Active = part == title;
        foreach (var part in title.Children) part.Active = part == Info.Object;
        End.Show(endTs);
    }

    public void Show(LeagueDataResponseLeague league)
    {
        head.Hidden(false);
        foreach (var part in head.Children.Concat(title.Children)) part.Active = true;
        Badge.Show(LeagueUtil.GetBadge(league.divisionId) ?? "Icon_leagues");
        division.SetText($"leagues.divisionId.{LeagueUtil.GetDivision(league.divisionId)}");
        // Written out at once, since the list of divisions sets the same value again for each of its rows.
        bonus.Text = texts.Say("leagues.bonus");
        End.Show(league.endTs);
        ShowLoyalty(league);
    }

    /// <summary>In the highest division, several seasons in a row bring a reward.</summary>
    void ShowLoyalty(LeagueDataResponseLeague league)
    {
        var seasons = league.IsAtTop ? league.consecutiveParticipationInHighestDivInfo : null;
        loyalty.Hidden(seasons is not { goal: > 0 });
        var lift = loyalty.Object.Active ? 12 : 0;
        division.Fill(96, 16 - lift, 188, 44 + lift);
        bonus.Fill(96, 46 - lift, 188, 18 + lift);
        if (seasons != null) loyalty.SetText("leagues.loyalty");
    }
}

partial class LocaleDataKeys { public const string LeaguesTab = "leagues.tab.name"; }
