namespace GinRummy.Game;

/// <summary>Explains the special rules of Oklahoma to players who play it for the first time, and then starts the match.</summary>
sealed class OklahomaPopup : PopupScreen<OklahomaView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OklahomaShownCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string Oklahoma = "Popup_Oklahoma"; }

sealed class OklahomaView
{
    public OklahomaView(SceneObject canvas, Popup popup, TablesService tables, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("oklahoma.title");
        var cards = panel.AddPlace(176);
        cards.AddPicture("card-back", 110, 161).At(-62, 0).Turned(4);
        cards.AddPicture("diamonds-seven", 110, 161).At(62, 0).Turned(-4);
        panel.AddBody("oklahoma.body");
        panel.AddButton("oklahoma.button").OnClick(() =>
        {
            popup.Close();
            events.Enqueue(new OpenTableAction(tables.selectedTableConfig!, GameVariant.Oklahoma));
        });
        panel.AddCloseButton().OnClick(popup.Close);
    }
}

sealed class OklahomaShownCommand(OnboardingService onboarding) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => onboarding.SetDone(OnboardingFlag.Oklahoma);
}
