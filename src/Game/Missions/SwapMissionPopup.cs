namespace GinRummy.Game;

/// <summary>
/// Asks before the player gives up a mission that they have already begun. When the day is over, there is nothing left to swap.
/// </summary>
sealed class SwapMissionPopup : PopupScreen<SwapMissionView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<MissionTimerResetAction, ClosePopupCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string SwapMission = "Popup_Mission_Swap"; }

sealed class SwapMissionView
{
    public SwapMissionView(SceneObject canvas, Popup popup, MissionService missions, MissionPictures pictures, LocalizationService texts,
        IEventStreamDispatcher events)
    {
        var mission = missions.selected ?? new();
        var panel = canvas.AddDialog();
        panel.AddPicture(pictures.Of(mission), 96);
        panel.AddTitle("missions.swap.title");
        panel.AddBody(texts.Describe(mission));
        panel.AddPlace(24).AddProgressBar().Size(300, 24).SetProgress(mission.Part)
            .SetLabel(texts.CountProgress(mission.progress, mission.goal));
        panel.AddBody("missions.swap.body");
        var (keep, swap) = panel.AddChoice("missions.swap.keep", "missions.swap.confirm", ButtonKind.Alert);
        keep.OnClick(popup.Close);
        swap.OnClick(() =>
        {
            popup.Close();
            events.Enqueue(new SkipMissionAction(mission));
        });
    }
}
