using System.Globalization;

namespace GinRummy.Game;

/// <summary>Leads players who have just reached the leagues through a made-up one, as well as players who want to see that again.</summary>
sealed class LeagueLessonScene : SceneScreen<LeagueView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, BeginLeagueLessonCommand>()
        .AddCommand<RankListAnimationCompleteAction, TeachLeagueCommand>()
        .AddCommand<OnboardingStateEnteredAction, TrackLeagueLessonCommand>()
        .AddCommand<LeagueOnboardingFinishedAction, EndLeagueLessonCommand>()
        .AddCommand<BackButtonAction, LeaveLeagueLessonCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("leagues", showsOwnNews: false);
    }
}

partial class SceneNames { public const string LeagueLesson = "LeaguesMain_Onboarding"; }

/// <summary>The player has come to a step of a lesson.</summary>
sealed record OnboardingStateEnteredAction(string step) : Action;

sealed record LeagueOnboardingFinishedAction : Action;

/// <summary>The player wants to be shown the leagues once more.</summary>
sealed record RepeatLeagueLessonAction : Action;

sealed class RepeatLeagueLessonCommand(LeagueLessonService lesson) : ICommand<RepeatLeagueLessonAction>
{
    public void Execute(AppState state, RepeatLeagueLessonAction action) => lesson.Begin(isReplay: true);
}

sealed class LeagueLessonService(OnboardingService onboarding, SceneService scenes, ITrackingService tracking)
{
    public bool IsDue(AppState state) =>
        onboarding.IsDue(OnboardingFlag.League) && !onboarding.IsFtueActive() && onboarding.IsFeatureOnboardingEnabled("league")
            && !state.leaguesXp.isLocked;

    public void Begin(bool isReplay)
    {
        onboarding.Begin(OnboardingFlag.League, isReplay);
        if (!isReplay)
        {
            Track("Start");
            Track("007_League_Tab");
        }
        // Whoever was shown the way from the newcomers' home comes back to the real one.
        var isShownWay = scenes.currentSceneName == SceneNames.HomeOnboarding;
        if (isShownWay) scenes.AddToSceneStack(SceneNames.Home);
        scenes.Open(SceneNames.LeagueLesson, addToHistory: !isShownWay);
    }

    public void Track(string step) => tracking.Track($"League_Tutorial_{step}", 1, new()
    {
        ["league_tutorial_version"] = 2,
        ["tutorial_type"] = onboarding.TypeOf(OnboardingFlag.League),
    });
}

sealed class BeginLeagueLessonCommand(
    SceneObject canvas, LeagueView view, OnboardingService onboarding, LocalizationService texts, IServerTimeService serverTime)
    : ICommand<SceneReadyAction>
{
    /// <summary>Nobody can move down from the lowest division, so the lesson shows the one above.</summary>
    const string Division = "2";

    const string OwnId = "me";
    const long Hours = 60;

    public void Execute(AppState state, SceneReadyAction action)
    {
        // The lesson counts as done from its beginning, even if the player leaves it early.
        if (!onboarding.IsRepeated(OnboardingFlag.League)) onboarding.SetLeagueDone();
        // The players in the lesson are made up and have no profiles, so nothing can be tapped.
        canvas.Add("Glass").Fill().Attach<TouchBlocker>();
        view.Greeting = "leagues.lesson.title";
        view.Show(MakeUp(state), ranking: null, isFirstTime: true);
    }

    /// <summary>The texts say who is in the group, and how they are doing.</summary>
    LeagueDataResponseLeague MakeUp(AppState state)
    {
        var own = Number("self.index");
        var ranking = Enumerable.Range(1, Number("amount.sum")).Select(index => MakeUp(index, isOwn: index == own)).ToList();
        texts.SetLocaleData(LocaleDataKeys.LessonBoxes, ranking.Count(entry => entry.rewards.Count > 0));
        return new()
        {
            divisionId = Division,
            seasonId = "1067",
            endTs = (long)serverTime.Now + Hours * 60 * 60,
            participatedBefore = true,
            divisionInfo = state.league?.divisionInfo,
            divisionInstanceInfo = new()
            {
                userId = OwnId, position = own, points = Number("self.points"), promotionNumberOfUsers = Number("amount.promotion"),
                demotionNumberOfUsers = Number("amount.demotion"),
            },
            ranking = ranking,
        };
    }

    /// <param name="index">The place in the group, counted from 1.</param>
    LeagueDataResponseLeagueDivisionInstanceUserEntry MakeUp(int index, bool isOwn)
    {
        texts.SetLocaleData(LocaleDataKeys.LessonPlayer, index);
        var self = isOwn ? "self." : "";
        return new()
        {
            position = isOwn ? index : Number("position"),
            points = Number(self + "points"),
            userId = isOwn ? OwnId : $"{index}",
            // The player's row has their own face.
            user = new() { profile = new() { name = Say(self + "name"), avatarURL = isOwn ? null : Say("avatar") } },
            rewards = Say(self + "reward") is { Length: > 0 } reward ? [new(reward, 1)] : [],
        };
    }

    string Say(string what) => texts.Say("leagues.onboarding.player." + what);

    int Number(string what) => int.TryParse(Say(what), NumberStyles.Number, CultureInfo.InvariantCulture, out var number) ? number : 0;
}

sealed class TeachLeagueCommand(SceneObject canvas, LeagueView view, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<RankListAnimationCompleteAction>
{
    public void Execute(AppState state, RankListAnimationCompleteAction action) => Teach().Forget();

    async Task Teach()
    {
        await canvas.Teach(
            Step("01 - Intro", "leagues.lesson.season", () => null),
            Step("02 - Division Number", "leagues.lesson.divisions", () => view.Head.Badge),
            Step("03 - Timer", "leagues.lesson.end", () => view.Head.End),
            Step("04 - Promotion", "leagues.lesson.up", () => view.ScrollTo(item => item is RankItem { Zone: PromotionZone.Up })),
            Step("05 - Safety", "leagues.lesson.stay", () => ScrollTo(PromotionZone.Stay)),
            Step("06 - Demotion", "leagues.lesson.down", () => ScrollTo(PromotionZone.Down)),
            Step("07 - Player Position 1", "leagues.lesson.own", ScrollToOwn),
            Step("08 - Player Position 2", "leagues.lesson.rival", ScrollToOwn),
            Step("09 - Sticky", "leagues.lesson.pinned", view.ScrollAwayFromOwn),
            Step("10 - Info", "leagues.lesson.info", () => view.Head.Info));
        events.Enqueue(new LeagueOnboardingFinishedAction());
    }

    /// <param name="name">For texts that choose their words by it. Our statistics write it in one piece.</param>
    LessonStep Step(string name, string text, Func<IPlaced?> find) => new(text)
    {
        Begun = () =>
        {
            texts.SetLocaleData(LocaleDataKeys.LessonStep, "Step " + name);
            events.Enqueue(new OnboardingStateEnteredAction(name.Replace(" - ", "_").Replace(' ', '_')));
        },
        Find = find,
    };

    IPlaced? ScrollToOwn() => view.ScrollTo(item => item is RankItem { IsOwn: true });

    IPlaced? ScrollTo(PromotionZone zone) => view.ScrollTo(item => item is ZoneItem found && found.zone == zone);
}

sealed class TrackLeagueLessonCommand(LeagueLessonService lesson) : ICommand<OnboardingStateEnteredAction>
{
    public void Execute(AppState state, OnboardingStateEnteredAction action) => lesson.Track(action.step);
}

sealed class EndLeagueLessonCommand(OnboardingService onboarding, SceneService scenes, ILocalStorage storage, ITrackingService tracking,
    LeanplumService marketing)
    : ICommand<LeagueOnboardingFinishedAction>
{
    public void Execute(AppState state, LeagueOnboardingFinishedAction action)
    {
        if (onboarding.IsRepeated(OnboardingFlag.League))
        {
            scenes.Open(SceneNames.Tutorial, addToHistory: false);
            return;
        }
        // The lesson has already greeted the player, so the league needn't do it again.
        if (state.league is { IsActive: true, seasonId: { } season }) storage.Set(LeagueSettings.LastShown, season);
        tracking.TrackUnlock(marketing, "leagues");
        scenes.Open(SceneNames.Leagues, addToHistory: false);
    }
}

/// <summary>Leaves the lesson early: back to the list of lessons, or on to the real league.</summary>
sealed class LeaveLeagueLessonCommand(OnboardingService onboarding, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (onboarding.IsRepeated(OnboardingFlag.League)) scenes.Back();
        else events.Enqueue(new LeagueOnboardingFinishedAction());
    }
}

partial class LocaleDataKeys
{
    public const string LessonPlayer = "leagues.onboarding.player.index", LessonBoxes = "leagues.lesson.boxes.count",
        LessonStep = "leagues.onboarding.step";
}
