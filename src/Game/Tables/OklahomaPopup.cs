namespace GinRummy.Game;

/// <summary>Explains the special rule of Oklahoma: before a player's first match, which then begins, and again in the lessons.</summary>
sealed class OklahomaPopup : PopupScreen<OklahomaView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowOklahomaCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string Oklahoma = "Popup_Oklahoma"; }

sealed class OklahomaView
{
    public OklahomaView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("oklahoma.title");
        var cards = panel.AddPlace(176);
        cards.AddPicture("card-back", 110, 161).At(-62, 0).Turned(4);
        cards.AddPicture("diamonds-seven", 110, 161).At(62, 0).Turned(-4);
        panel.AddBody("oklahoma.body");
        Done = panel.AddButton("lesson.done").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }

    public Button Done { get; }
}

sealed class ShowOklahomaCommand(
    SceneObject canvas, OklahomaView view, OnboardingService onboarding, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        onboarding.SetDone(OnboardingFlag.Oklahoma);
        // Among the lessons, the player hasn't chosen a table, and doesn't want to pay for one.
        if (state.currentScene == SceneNames.Tutorial) return;
        view.Done.SetText("oklahoma.button")
            .OnClick(() => events.Enqueue(new OpenTableAction(state.match.table!, GameVariant.Oklahoma)
            {
                isFirstMatch = state.match.IsFirst,
            }));
        canvas.WriteOnce(texts);
    }
}
