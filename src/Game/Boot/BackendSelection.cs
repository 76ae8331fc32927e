namespace GinRummy.Game;

/// <summary>Asks testers which server to use, before anything connects to one. Their choice is remembered.</summary>
sealed class BackendSelectionPopup : PopupScreen<BackendSelectionView>
{
    protected override void Map(DispatcherConfig config) =>
        config.Add<ConfigSelectedAction, SkipIntroductionsReducer, FinalizePreBootCommand>();
}

partial class PopupNames { public const string BackendSelection = "Popup_BackendSelection"; }

/// <summary>A tester has chosen the world to play in.</summary>
/// <param name="baseUrl">Blank for the world's own server, or the address that was entered last.</param>
sealed record ConfigSelectedAction(
    RuntimeConfigType env, string? baseUrl, bool restoreUser, bool blockCrmMessages, bool skipIntroductions) : Action;

partial struct AppState
{
    /// <summary>A tester wants to start at home, like somebody who has played for a while.</summary>
    public bool skipIntroductions;
}

sealed class BackendSelectionView
{
    readonly TextField address;
    readonly Switch restore, block, skip;
    readonly SceneObject worlds;
    readonly IEventStreamDispatcher events;

    public BackendSelectionView(SceneObject canvas, LocalizationService texts, IEventStreamDispatcher events)
    {
        this.events = events;
        canvas.AddBackdrop(Look.Night);
        var panel = canvas.AddDialog();
        panel.AddTitle("backend.title");
        address = panel.AddPlace(52).AddField(texts.Say("backend.address")).Fill();
        restore = AddSwitch("backend.restore").SetActive(true);
        block = AddSwitch("backend.crm");
        skip = AddSwitch("backend.skip");
        worlds = panel.AddColumn();
        foreach (var world in new[] { RuntimeConfigType.Inhouse, RuntimeConfigType.Staging, RuntimeConfigType.Live })
            worlds.AddButton($"backend.{world}", world == RuntimeConfigType.Live ? null : ButtonKind.Quiet).OnClick(() => Choose(world));

        Switch AddSwitch(string text)
        {
            var row = panel.AddPlace(40);
            row.AddText(text, Look.Body, Corner.Left).Fill(4, 0, 76, 0);
            return row.AddSwitch(text).At(Corner.Right);
        }
    }

    /// <summary>Only the first choice counts. An invalid address isn't accepted, because the game couldn't start with it.</summary>
    void Choose(RuntimeConfigType world)
    {
        if (!string.IsNullOrWhiteSpace(address.Text) && !Uri.TryCreate(UrlUtil.AddSchema(address.Text.Trim()), UriKind.Absolute, out _))
        {
            address.Focus();
            return;
        }
        foreach (var button in worlds.All<Button>()) button.Interactable = false;
        events.Enqueue(new ConfigSelectedAction(world, address.Text.Trim(), restore.IsOn, block.IsOn, skip.IsOn));
    }
}

sealed class SkipIntroductionsReducer : IReducer<ConfigSelectedAction>
{
    public AppState Reduce(AppState state, ConfigSelectedAction action) => state with { skipIntroductions = action.skipIntroductions };
}

/// <summary>Continues the start with the world that the tester has chosen.</summary>
sealed class FinalizePreBootCommand(BootProcess boot) : ICommand<ConfigSelectedAction>
{
    public void Execute(AppState state, ConfigSelectedAction action) =>
        boot.FinalizeBootProcess(action.env, action.baseUrl, action.restoreUser, action.blockCrmMessages).Forget();
}
