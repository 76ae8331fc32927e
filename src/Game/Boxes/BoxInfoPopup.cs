namespace GinRummy.Game;

/// <summary>Says in a few lines what one box can hold.</summary>
sealed class BoxInfoPopup : PopupScreen<BoxInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowBoxInfoCommand>()
        .AddCommand<BackButtonAction, PopupBackCommand>();
}

partial class PopupNames { public const string BoxInfo = "Popup_BoxInfo"; }

/// <summary>The player wants to know what can be in this box.</summary>
sealed record BoxInfoRequestedAction(string box) : Action;

partial struct AppState { public string? boxToExplain; }

sealed class BoxInfoReducer : IReducer<BoxInfoRequestedAction>
{
    public AppState Reduce(AppState state, BoxInfoRequestedAction action) => state with { boxToExplain = action.box };
}

sealed class OpenBoxInfoCommand(IPopupService popups) : ICommand<BoxInfoRequestedAction>
{
    public void Execute(AppState state, BoxInfoRequestedAction action) => popups.Show(PopupNames.BoxInfo);
}

sealed class BoxInfoView(SceneObject canvas, Popup popup)
{
    readonly SceneObject panel = canvas.AddDialog(380);

    /// <param name="badge">The badge of the player's division, if they are in a league.</param>
    public void Show(string picture, string title, IEnumerable<(string Picture, string Text)> lines, string? badge, string bonus)
    {
        panel.AddPicture(picture, 116);
        panel.AddTitle(title);
        RewardsInfoView.AddLines(panel.AddColumn(8), lines);
        if (badge != null)
        {
            var league = RewardsInfoView.AddLeague(panel);
            league.Badge.Show(badge);
            league.Bonus.Text = bonus;
        }
        panel.AddEnd("rewardsInfo.close", popup.Close);
    }
}

sealed class ShowBoxInfoCommand(BoxInfoView view, Popup popup, BoxContents contents, LocalizationService texts)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var kind = SuitcaseUtil.GetSuitcaseTierPrefix(state.boxToExplain!);
        if (state.rewardsInfo?.Find(box => box.baseName == kind) is not { } box)
        {
            Log.Warn($"Nobody knows what is in {state.boxToExplain}");
            popup.Close();
            return;
        }
        texts.SetLocaleData(LocaleDataKeys.RewardsInfoIsForFreeBox, kind == SuitcaseUtil.ActivityBonusName);
        var division = state.league?.divisionId;
        view.Show(SuitcaseUtil.GetMediumIconUrl(kind), contents.NameOf(box),
            contents.Of(box).Select(line => (line.Picture, line.Text)), LeagueUtil.GetBadge(division), contents.BonusOf(state, division));
    }
}
