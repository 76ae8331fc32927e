namespace GinRummy.Game;

/// <summary>Remembers what the player has been shown. Nobody is led by the hand through a first game yet.</summary>
sealed class OnboardingService(IGraphQlService backend)
{
    OnboardingConfig config = new();

    /// <summary>Null before the server has said anything: then nothing is due.</summary>
    HashSet<string>? flags;

    public void SetData(OnboardingConfig? config, List<string>? flags)
    {
        this.config = config ?? new();
        if (flags == null) Log.Warn("UserData: No onboardingFlags");
        else this.flags = [.. flags];
    }

    public bool IsDue(OnboardingFlag flag) => flags?.Contains(flag.ToString()) == false;

    /// <summary>Counts here at once. If the server doesn't hear of it, the player is shown it again another day.</summary>
    public void SetDone(OnboardingFlag flag)
    {
        if (flags?.Add(flag.ToString()) == true) Store(flag.ToString()).Forget();
    }

    async Task Store(params string[] names)
    {
        try { flags!.UnionWith(await backend.Ask(new("mutation($names:[String]){addOnboardingFlags(names: $names)}", new { names }), (FlagsData data) => data.addOnboardingFlags)); }
        catch (ResponseException) { }
    }

    /// <summary>Whether players are warned of tables without trophies. What the server doesn't switch off is on.</summary>
    public bool IsMaxTrophyOnboardingEnabled() => Array.Find(config.status, entry => entry.name == "max_trophy")?.enabled != false;

    public bool IsFtueActive() => false;
    public bool ShouldShowLoginPopup() => false;
    public bool ShouldChangePlayerNameDuringFTUE() => false;

    sealed record FlagsData(List<string>? addOnboardingFlags);
}

static class OnboardingInstaller
{
    public static void Install(Bindings bindings) => bindings.Map(app => app.AddCommand<UserDataReadyAction, RememberOnboardingCommand>());
}

sealed class RememberOnboardingCommand(OnboardingService onboarding) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => onboarding.SetData(action.configuration.onboarding_config, action.userData.onboardingFlags);
}
