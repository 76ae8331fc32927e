namespace GinRummy.Game;

/// <summary>
/// The server wants the player to have a name and a face before the game goes on. Players choose both here, or take them from an account
/// that they link. This can't be skipped.
/// </summary>
sealed class ProfileUpdateScene : SceneScreen<ProfileUpdateView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, ProfileUpdateStepCommand>()
        .AddCommand<ProfileForcedUpdateConfirmedAction, ProfileUpdateStepCommand>()
        .AddCommand<BackButtonAction, ProfileUpdateStepCommand>()
        .AddCommand<SaveProfileToBackendAction, SaveUpdatedProfileCommand>()
        .AddCommand<PlayerEditingCancelAction, UseLinkedAccountCommand>()
        .AddCommand<ThirdPartyVLConnectErrorAction, UseLinkedAccountCommand>();
}

enum ProfileUpdateStep { Edit, Intro, NoFace, Done }

/// <summary>The player has read the message.</summary>
sealed record ProfileForcedUpdateConfirmedAction : Action;

/// <summary>The editor, and messages in front of it.</summary>
sealed class ProfileUpdateView
{
    readonly LayerComposition messages;

    public ProfileUpdateView(SceneObject canvas, LocalizationService texts, InventoryService inventory, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Night);
        Editor = new(canvas.Add("Editor").Fill(20, 24, 20, 24), texts, inventory, events) { IsRequired = true };
        messages = canvas.Attach<LayerComposition>();
        AddMessage(ProfileUpdateStep.Intro, "intro");
        AddMessage(ProfileUpdateStep.NoFace, "noFace");
        AddMessage(ProfileUpdateStep.Done, "done");

        void AddMessage(ProfileUpdateStep step, string text)
        {
            var message = canvas.Add(text).Fill();
            var panel = message.AddDialog();
            panel.AddTitle($"profile.update.{text}.title");
            panel.AddBody($"profile.update.{text}.body");
            panel.AddButton($"profile.update.{text}.button").OnClick(() => events.Enqueue(new ProfileForcedUpdateConfirmedAction()));
            messages.Layer(step.ToString(), message);
        }
    }

    public ProfileEditor Editor { get; }
    public ProfileUpdateStep Step { get; private set; }

    public void Show(ProfileUpdateStep step)
    {
        Step = step;
        messages.SetActiveLayer(step.ToString());
    }
}

sealed class ProfileUpdateStepCommand(ProfileUpdateView view, InventoryService inventory, SceneService scenes)
    : ICommand<SceneReadyAction>, ICommand<ProfileForcedUpdateConfirmedAction>, ICommand<BackButtonAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        view.Editor.Show(state.userProfile?.name ?? "", AvatarHelper.GetAvatarItems(inventory),
            AvatarHelper.GetActiveAvatarItem(inventory));
        view.Editor.Cancel.SetText("profile.update.account").Hidden(!AccountLinking.IsOpen(state));
        view.Show(ProfileUpdateStep.Intro);
    }

    public void Execute(AppState state, ProfileForcedUpdateConfirmedAction action)
    {
        if (view.Step == ProfileUpdateStep.Done) scenes.Open(SceneNames.Home, addToHistory: false);
        else view.Show(ProfileUpdateStep.Edit);
    }

    public void Execute(AppState state, BackButtonAction action)
    {
        if (view.Step == ProfileUpdateStep.NoFace) view.Show(ProfileUpdateStep.Edit);
    }
}

sealed class SaveUpdatedProfileCommand(ProfileUpdateView view, SaveProfileProcess profile, SceneService scenes)
    : ICommand<SaveProfileToBackendAction>
{
    public void Execute(AppState state, SaveProfileToBackendAction action)
    {
        if (action.avatarItem == null) view.Show(ProfileUpdateStep.NoFace);
        else Save(state.userProfile, action).Forget();
    }

    async Task Save(UserProfile? player, SaveProfileToBackendAction action)
    {
        view.Editor.Cancel.Interactable = false;
        try
        {
            if (await view.Editor.Follow(profile.Execute(player, action))) view.Show(ProfileUpdateStep.Done);
        }
        // The player needn't wait any longer. If the profile turns out not to be saved, the next start asks again.
        catch (OperationCanceledException) { scenes.Open(SceneNames.Home, addToHistory: false); }
        finally { view.Editor.Cancel.Interactable = true; }
    }
}

/// <summary>The button stays busy until the player has signed in or changed their mind.</summary>
sealed class UseLinkedAccountCommand(ProfileUpdateView view, IEventStreamDispatcher events)
    : ICommand<PlayerEditingCancelAction>, ICommand<ThirdPartyVLConnectErrorAction>
{
    public void Execute(AppState state, PlayerEditingCancelAction action)
    {
        view.Editor.Cancel.SetBusy();
        events.Enqueue(new RequestThirdPartyVLConnectAction(
            ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.ProfileForcedUpdate));
    }

    public void Execute(AppState state, ThirdPartyVLConnectErrorAction action) => view.Editor.Cancel.SetBusy(false);
}
