namespace GinRummy.Game;

/// <summary>
/// Remembers what the player has been shown, and how far a new player has got: the first game, a box of presents, a first real match, and
/// then home. The server stores this, so it applies on every device.
/// </summary>
sealed class OnboardingService(Mutations mutations)
{
    /// <summary>A flag that only players of old versions have.</summary>
    const string SecondGame = "SecondRealGameFinished";

    const string AddFlags = "mutation($names:[String]){addOnboardingFlags(names: $names)}";

    static readonly (string Switch, OnboardingFlag Flag)[] Switches =
    [
        ("league", OnboardingFlag.League), ("boosters", OnboardingFlag.BoosterOnboarding), ("chest_upgrade", OnboardingFlag.ChestUpgrade),
        ("oklahoma", OnboardingFlag.Oklahoma),
    ];

    readonly List<string> flagsToSet = [];
    readonly HashSet<OnboardingFlag> repeated = [];
    OnboardingConfig config = new();
    bool requestInProgress;

    /// <summary>Null until the server has sent them. Until then, no introduction is due.</summary>
    HashSet<string>? flags;

    /// <param name="flags">Null: the server has no list. What is known here stays, and newcomers haven't seen anything yet.</param>
    public void SetData(OnboardingConfig? config, List<string>? flags, bool isNewcomer = false)
    {
        this.config = config ?? new();
        if (isNewcomer && this.flags == null) flags ??= [];
        if (flags == null)
        {
            Log.Warn("UserData: No onboardingFlags");
            return;
        }
        this.flags = [.. flags, .. flagsToSet];
        // Introductions that the server has switched off count as seen.
        SetDone([.. Switches.Where(entry => !IsFeatureOnboardingEnabled(entry.Switch)).Select(entry => entry.Flag)]);
        if (flags.Contains(SecondGame)) SetDone(OnboardingFlag.FtueFinished);
    }

    public bool IsDue(OnboardingFlag flag) => flags != null && !Has(flag);

    /// <summary>Marks introductions as seen: here at once, and on the server as soon as it answers.</summary>
    public void SetDone(params OnboardingFlag[] done)
    {
        if (flags == null) return;
        string[] news = [.. done.Select(flag => flag.ToString()).Where(flags.Add)];
        flagsToSet.AddRange(news);
        if (news.Length > 0) StoreFlags().Forget();
    }

    /// <summary>
    /// The leagues have been explained. Players who got that far have something to lose, so the next start offers them an account.
    /// </summary>
    public void SetLeagueDone()
    {
        SetDone(OnboardingFlag.League);
        if (IsDue(OnboardingFlag.LoginDone)) SetDone(OnboardingFlag.LoginPopupOnNextStart);
    }

    public bool IsLoginDue => flags != null && Has(OnboardingFlag.LoginPopupOnNextStart) && !Has(OnboardingFlag.LoginDone);

    /// <summary>Makes an introduction appear again.</summary>
    public void Repeat(OnboardingFlag flag)
    {
        flags?.Remove(flag.ToString());
        Begin(flag, isRepeated: true);
    }

    /// <summary>The player begins a lesson that has a screen of its own.</summary>
    /// <param name="isRepeated">From the list of lessons.</param>
    public void Begin(OnboardingFlag lesson, bool isRepeated)
    {
        if (isRepeated) repeated.Add(lesson);
        else repeated.Remove(lesson);
    }

    /// <summary>The player takes this lesson from the list of lessons.</summary>
    public bool IsRepeated(OnboardingFlag lesson) => repeated.Contains(lesson);

    /// <summary>The name in our statistics for taking a lesson for the first time, or again.</summary>
    public string TypeOf(OnboardingFlag lesson) => IsRepeated(lesson) ? "replay" : "regular";

    /// <summary>Sends the new flags to the server, one request at a time. Flags that it refuses are sent again with the next one.</summary>
    async Task StoreFlags()
    {
        if (requestInProgress) return;
        requestInProgress = true;
        try
        {
            while (flagsToSet.Count > 0)
            {
                string[] names = [.. flagsToSet];
                var answer = await mutations.Ask(new GraphQlRequest(AddFlags, new { names }), (Answer data) => data);
                if (answer.addOnboardingFlags is { } known) flags!.UnionWith(known);
                else Log.Warn("UserData: No onboardingFlags");
                flagsToSet.RemoveRange(0, names.Length);
            }
        }
        catch (ResponseException) { }
        finally
        {
            requestInProgress = false;
        }
    }

    sealed record Answer(List<string>? addOnboardingFlags);

    /// <summary>Whether players are warned of tables without trophies.</summary>
    public bool IsMaxTrophyOnboardingEnabled() => IsFeatureOnboardingEnabled("max_trophy");

    /// <summary>Introductions are on unless the server switches them off.</summary>
    public bool IsFeatureOnboardingEnabled(string name) => Array.Find(config.status, entry => entry.name == name)?.enabled != false;

    /// <summary>The rules of the first real match.</summary>
    public GameVariant FirstVariant => config.tableStakeOnboarding.gameMode is { } mode ? new(mode) : GameVariant.Classic;

    /// <summary>How far a new player has got.</summary>
    public FTUESteps CurrentStep =>
        flags == null || !IsFeatureOnboardingEnabled("ftue") ? FTUESteps.FtueDisabled
        : Has(OnboardingFlag.FtueFinished) || Has(OnboardingFlag.Home) || Has(OnboardingFlag.Ftue) ? FTUESteps.FtueFinished
        : Has(OnboardingFlag.FirstRealGameFinished) ? FTUESteps.FirstRealGameFinished
        : Has(OnboardingFlag.WelcomeGiftReceived) ? FTUESteps.WelcomeGiftReceived
        : Has(OnboardingFlag.TutorialFinished) || Has(OnboardingFlag.Tutorial) ? FTUESteps.TutorialFinished
        : FTUESteps.FtueStart;

    bool Has(OnboardingFlag flag) => flags!.Contains(flag.ToString());

    public bool IsFtueActive() => CurrentStep < FTUESteps.FtueFinished;

    public void SetFTUETutorialFinished() => SetDone(OnboardingFlag.TutorialFinished);
    public void SetFTUEWelcomeGiftReceived() => SetDone(OnboardingFlag.WelcomeGiftReceived);

    public void CheckForFirstFTUERealGameFinished()
    {
        if (CurrentStep <= FTUESteps.WelcomeGiftReceived) SetDone(OnboardingFlag.FirstRealGameFinished);
    }

    public void SetFTUEFinished() => SetDone(OnboardingFlag.FirstRealGameFinished, OnboardingFlag.FtueFinished);
}

static class NewcomerName
{
    /// <summary>Newcomers have no name yet. To themselves, they are "You" until they get home; others see a guest.</summary>
    public static string NameOfPlayer(this LocalizationService texts, UserProfile? player, OnboardingService onboarding) =>
        onboarding.IsFtueActive() ? texts.Say("matching.ftue.playerName") : texts.NameOf(player?.name);
}

/// <summary>The stages of a new player's first evening.</summary>
enum FTUESteps { FtueStart, TutorialFinished, WelcomeGiftReceived, FirstRealGameFinished, FtueFinished, FtueDisabled }
