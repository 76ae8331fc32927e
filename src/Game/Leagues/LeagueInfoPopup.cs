namespace GinRummy.Game;

/// <summary>All divisions, the highest first, and how rich their boxes are. A tap on one shows what is in them.</summary>
sealed class LeagueInfoPopup() : InfoPopup<LeagueInfoView>("leagues")
{
    protected override void Map(DispatcherConfig config)
    {
        base.Map(config);
        config
            .AddCommand<OpenPopupAction, ShowDivisionsCommand>()
            .AddCommand<DivisionInfoRequestedAction, RequestDivisionInfoCommand>()
            .Add<LeagueDivisionInfoReadyAction, SuitcaseInfoReducer, ShowDivisionInfoCommand>()
            .AddCommand<LeagueDivisionInfoLoadingErrorAction, ShowDivisionInfoCommand>();
    }
}

partial class PopupNames { public const string LeagueInfo = "Popup_LeagueInfo"; }

sealed record DivisionInfoRequestedAction(string divisionId, int bonusPercentage) : Action;

/// <summary>The contents of a division's boxes have arrived.</summary>
sealed record LeagueDivisionInfoReadyAction(string divisionId, List<SuitcaseInfo> boxInfo) : Action;

sealed record LeagueDivisionInfoLoadingErrorAction : Action;

/// <param name="bonusPercentage">Null: the server doesn't say.</param>
sealed record DivisionEntry(int division, int? bonusPercentage, bool isOwn);

sealed class LeagueInfoView
{
    readonly ListView<DivisionEntry> list;

    public LeagueInfoView(SceneObject canvas, Popup popup, LocalizationService texts, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("leagues.info.title");
        panel.AddBody("leagues.info.body");
        list = panel.AddPlace(470).AddList<DivisionEntry>(_ => new DivisionRow(texts, events), DivisionRow.Height, gap: 8).Fill();
        panel.AddEnd("leagues.info.close", popup.Close);
    }

    public bool IsLeft => list.Object.IsLeft;

    /// <summary>Shows the divisions, with the player's own in the middle.</summary>
    public void Show(List<DivisionEntry> divisions)
    {
        list.SetItems(divisions);
        list.JumpTo(divisions.FindIndex(entry => entry.isOwn), 0.5f, 0.5f);
    }

    /// <summary>Shows that the contents of a division's boxes are being loaded. Until then, no other division can be chosen.</summary>
    public void SetBusy(int division)
    {
        list.Object.Interactable = division == 0;
        foreach (var row in list.Rows.Cast<DivisionRow>()) row.SetBusy(row.Item.division == division);
    }

    sealed class DivisionRow(LocalizationService texts, IEventStreamDispatcher events) : Row<DivisionEntry>
    {
        public const float Height = 66;

        Button button = null!;
        Image panel = null!, badge = null!;
        Label name = null!, bonus = null!, own = null!;

        protected override void Created()
        {
            Object.Attach<FixedSize>().Height = Height;
            button = Object.Add<Button>("Division").Fill()
                .OnClick(() => events.Enqueue(new DivisionInfoRequestedAction($"{Item.division}", Item.bonusPercentage ?? 0)));
            panel = button.Object.Add<Image>("Panel").Fill();
            button.Face = panel.Object;
            badge = panel.Object.Add<Image>("Badge").Size(54, 54).At(Corner.Left, 10);
            name = panel.Object.AddText("", Look.OnTab, Corner.Left).Fill(76, 10, 110, 32);
            bonus = panel.Object.AddText("", Look.Note, Corner.Left).Fill(76, 36, 44, 8);
            name.Fit = bonus.Fit = new(SingleLine: true, Shrinks: true);
            own = panel.Object.AddText("leagues.info.own", Look.Note with { Colour = Look.Gold }, Corner.Right).Size(64, 24)
                .At(Corner.TopRight, -42, -10);
            panel.Object.AddArrow();
            button.WithFeedback();
        }

        protected override void Show(DivisionEntry item)
        {
            panel.Show(item.isOwn ? Look.TabLight : Look.Field);
            badge.Show(LeagueUtil.GetBadge($"{item.division}") ?? "Icon_leagues");
            name.SetText($"leagues.divisionId.{item.division}");
            texts.SetLocaleData(LocaleDataKeys.LeagueDivisionBonus, item.bonusPercentage ?? 0);
            bonus.Text = texts.Say("leagues.info.bonus");
            own.Hidden(!item.isOwn);
            SetBusy(false);
        }

        public void SetBusy(bool busy) => button.SetBusy(busy);
    }
}

sealed class ShowDivisionsCommand(LeagueInfoView view) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var league = state.league ?? new();
        var (own, bonuses) = (LeagueUtil.GetDivision(league.divisionId), league.divisionInfo?.leagueDivisionActivityBonusList ?? []);
        view.Show([.. Enumerable.Range(1, league.NumberOfDivisions).Reverse()
            .Select(division =>
                new DivisionEntry(division, bonuses.ElementAtOrDefault(division - 1)?.activityBonusPercentage, division == own))]);
    }
}

/// <summary>Finds out what is in the boxes of a division. For the player's own division the game already knows.</summary>
sealed class RequestDivisionInfoCommand(LeagueInfoView view, Queries queries, IEventStreamDispatcher events)
    : ICommand<DivisionInfoRequestedAction>
{
    static readonly Query<Answer> Query = $$"""query ($bonus:Long) {me {boxInfo(bonus:$bonus) { {{SuitcaseInfo.Fields}} } } }""";
    const int Least = 2;

    public void Execute(AppState state, DivisionInfoRequestedAction action)
    {
        if (action.divisionId == state.league?.divisionId && state.rewardsInfo is { } own)
            events.Enqueue(new LeagueDivisionInfoReadyAction(action.divisionId, own));
        else LoadDivisionInfo(action).Forget();
    }

    async Task LoadDivisionInfo(DivisionInfoRequestedAction action)
    {
        view.SetBusy(LeagueUtil.GetDivision(action.divisionId));
        Action outcome;
        try
        {
            var boxes = await queries.Ask(new(Query, new { bonus = action.bonusPercentage }),
                (Answer data) => data.me?.boxInfo?.Count >= Least ? data.me.boxInfo : null);
            outcome = new LeagueDivisionInfoReadyAction(action.divisionId, boxes);
        }
        catch (ResponseException) { outcome = new LeagueDivisionInfoLoadingErrorAction(); }
        // The player may have closed the list, and opened it again.
        if (!view.IsLeft) events.Enqueue(outcome);
    }

    sealed record Answer(Me? me);
    sealed record Me(List<SuitcaseInfo>? boxInfo);
}

sealed class ShowDivisionInfoCommand(LeagueInfoView view, SceneObject canvas, IPopupService popups)
    : ICommand<LeagueDivisionInfoReadyAction>, ICommand<LeagueDivisionInfoLoadingErrorAction>
{
    public void Execute(AppState state, LeagueDivisionInfoReadyAction action)
    {
        view.SetBusy(0);
        popups.Show(PopupNames.RewardsInfo);
    }

    public void Execute(AppState state, LeagueDivisionInfoLoadingErrorAction action)
    {
        view.SetBusy(0);
        canvas.Tell("standby.failed");
    }
}
