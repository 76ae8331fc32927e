namespace GinRummy.Game;

/// <summary>Says what to do for one mission, and leads to the tables.</summary>
sealed class MissionInfoPopup : PopupScreen<MissionInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<BackButtonAction, PopupBackCommand>()
        .AddCommand<CloseMissionInfoPopupAction, ClosePopupCommand>()
        .Add<MissionInfoPopupConfirmButtonClickAction, MissionRulesReducer, ClosePopupCommand>()
        .AddCommand<MissionInfoPopupConfirmButtonClickAction, PlayForMissionCommand>();
}

partial class PopupNames { public const string MissionInfo = "Popup_Mission_Info", MissionsInfo = "Popup_Missions_Info"; }

sealed record CloseMissionInfoPopupAction : Action;

/// <summary>The player wants to play.</summary>
sealed record MissionInfoPopupConfirmButtonClickAction : Action;

/// <summary>Some missions are about matches with certain rules, and their id is the name of those rules.</summary>
sealed class MissionRulesReducer(MissionService missions) : IReducer<MissionInfoPopupConfirmButtonClickAction>
{
    public AppState Reduce(AppState state, MissionInfoPopupConfirmButtonClickAction action)
    {
        var rules = new GameVariant(missions.selected?.id);
        return state.gameModes?.Contains(rules) == true ? state with { selectedGameMode = rules } : state;
    }
}

sealed class PlayForMissionCommand(SceneService scenes) : ICommand<MissionInfoPopupConfirmButtonClickAction>
{
    public void Execute(AppState state, MissionInfoPopupConfirmButtonClickAction action) =>
        scenes.Open(SceneNames.TableSelection);
}

sealed class MissionInfoView
{
    public MissionInfoView(SceneObject canvas, MissionService missions, MissionPictures pictures, LocalizationService texts,
        IEventStreamDispatcher events)
    {
        var mission = missions.selected ?? new();
        texts.SetLocaleData(LocaleDataKeys.ExplainedMission, mission.id);
        var panel = canvas.AddDialog();
        panel.AddPicture(pictures.Of(mission), 96);
        panel.AddTitle(texts.Describe(mission));
        panel.AddBody(texts.Say("missions.info.hint"));
        panel.AddButton("missions.info.play").OnClick(() => events.Enqueue(new MissionInfoPopupConfirmButtonClickAction()));
        panel.AddCloseButton().OnClick(() => events.Enqueue(new CloseMissionInfoPopupAction()));
    }
}

/// <summary>Explains missions and the weekly quest.</summary>
sealed class MissionsInfoPopup() : InfoPopup<MissionsInfoView>("missions");

sealed class MissionsInfoView
{
    public MissionsInfoView(SceneObject canvas, Popup popup, MissionPictures pictures)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("missions.help.title");
        foreach (var (topic, picture) in new[] { ("missions", "Missions"), ("quest", pictures.Points), ("extra", "RewardTier02_Medium") })
            panel.AddTopic(picture, $"missions.help.{topic}.title", $"missions.help.{topic}");
        panel.AddEnd("missions.help.button", popup.Close);
    }
}

partial class LocaleDataKeys { public const string ExplainedMission = "missions.info.id"; }
