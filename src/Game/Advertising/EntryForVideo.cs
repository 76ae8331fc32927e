namespace GinRummy.Game;

/// <summary>Offers a video to players who can't pay a table's entry fee.</summary>
sealed class EntryForVideo(RewardedVideoService videos) : IEntryOffer
{
    public string? Find(TableConfigVo table, GameVariant mode) =>
        table.GetLook(mode)?.rewardedVideoTrigger is { Length: > 0 } bonus && videos.IsReady(bonus) ? PopupNames.EntryForVideo : null;
}

sealed class EntryForVideoPopup : PopupScreen<EntryForVideoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OfferVideoCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string EntryForVideo = "Popup_EntryForVideo"; }

sealed class EntryForVideoView
{
    public EntryForVideoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog();
        panel.AddPicture("ChipsSingle", 96);
        panel.AddTitle("entryForVideo.title");
        panel.AddBody("entryForVideo.body");
        (Chips, Watch) = panel.AddChoice("entryForVideo.chips", "entryForVideo.watch");
        Chips.OnClick(popup.Close);
        Watch.OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }

    public Button Chips { get; }
    public Button Watch { get; }
}

sealed class OfferVideoCommand(SceneObject canvas, EntryForVideoView view, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        canvas.WriteOnce(texts);
        var table = state.match.table!;
        var video = new StartRewardedVideoAction(table.GetLook(state.match.variant)!.rewardedVideoTrigger!,
            state.currentScene == SceneNames.Result
                ? RewardedVideoRewardSources.FreeTableEntryResultScene : RewardedVideoRewardSources.FreeTableEntryTableStakes);
        view.Watch.OnClick(() => events.Enqueue(video));
        view.Chips.OnClick(() => events.Enqueue(new TableStakeOutOfFundsAction(table)));
    }
}
