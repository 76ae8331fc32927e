namespace GinRummy.Game;

/// <summary>Shows a card back that can be won in the league.</summary>
sealed class PromotionRewardPopup : PopupScreen<PromotionRewardView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowCardBackCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string LeaguePromotion = "Popup_LeaguePromotion"; }

sealed record LeaguePromotionTeaserClickedAction(UserInventoryItem promotionReward) : Action;

partial struct AppState { public UserInventoryItem? leaguePromotionRewardTeaserItem; }

sealed class PromotionRewardReducer : IReducer<LeaguePromotionTeaserClickedAction>
{
    public AppState Reduce(AppState state, LeaguePromotionTeaserClickedAction action) =>
        state with { leaguePromotionRewardTeaserItem = action.promotionReward };
}

sealed class ShowPromotionRewardCommand(IPopupService popups) : ICommand<LeaguePromotionTeaserClickedAction>
{
    public void Execute(AppState state, LeaguePromotionTeaserClickedAction action) => popups.Show(PopupNames.LeaguePromotion);
}

sealed class PromotionRewardView
{
    public PromotionRewardView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog();
        var place = panel.AddPlace(236);
        place.Add<Image>("Rays").Show(Festive.Rays).Size(340, 340).Object.Opacity = 0.7f;
        Card = place.Add<Image>("Card").Size(220, 228);
        panel.AddTitle("leagues.reward.title");
        panel.AddBody("leagues.reward.body");
        panel.AddButton("leagues.reward.close").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }

    public Image Card { get; }
}

sealed class ShowCardBackCommand(PromotionRewardView view, LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var item = state.leaguePromotionRewardTeaserItem;
        texts.DescribeCardBack(item?.name);
        view.Card.Show($"{ItemProperties.PictureOf(item)}|IconCardback");
    }
}
