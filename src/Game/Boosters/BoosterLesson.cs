namespace GinRummy.Game;

/// <summary>Lets the player try out what boosters do, without a match and without using one up.</summary>
sealed class BoosterLessonScene : SceneScreen<BoosterLessonView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, BeginBoosterLessonCommand>()
        .AddCommand<BoosterTriggeredAction, TryBoosterCommand>()
        .AddCommand<BoosterOnboardingFinishedAction, EndBoosterLessonCommand>()
        .AddCommand<BackButtonAction, BackCommand>()
        .AddCommand<SceneRemoveAction, ShowExperienceCommand>();
}

partial class SceneNames { public const string BoosterLesson = "BoosterOnboarding_newOnboarding"; }

/// <summary>The player wants to learn about boosters. Links from outside can ask for this too.</summary>
sealed record OpenBoosterOnboardingDeeplinkAction : Action;

/// <summary>The player has finished the lesson on boosters.</summary>
sealed record BoosterOnboardingFinishedAction : Action;

sealed class OpenBoosterLessonCommand(SceneService scenes) : ICommand<OpenBoosterOnboardingDeeplinkAction>
{
    public void Execute(AppState state, OpenBoosterOnboardingDeeplinkAction action) => scenes.Open(SceneNames.BoosterLesson);
}

sealed class BoosterLessonView
{
    /// <summary>What a win brings in the example, and which booster doubles it.</summary>
    static readonly (string Booster, string Picture, int Amount)[] Examples =
        [("xp_boost", "XpSingle", 30), ("trophy_boost", "IconTrophySmall", 4)];

    readonly SceneObject canvas, win;
    readonly LocalizationService texts;
    readonly Counter[] gains;
    readonly BoosterRow row;
    readonly Button done;
    readonly HashSet<string> chosen = [];
    BoosterData[] boosters = [];

    public BoosterLessonView(SceneObject canvas, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.canvas, this.texts) = (canvas, texts);
        canvas.AddBackdrop(Look.Felt);
        canvas.AddHeader("lesson.boosters.title").OnClick(() => events.Enqueue(new BoosterOnboardingFinishedAction()));
        canvas.AddPicture("table-ring", 480, 344).At(0, 130);
        Player = AddSeat("boosterLesson.you", -140);
        Leo = AddSeat("tutorial.opponentName", 140);
        canvas.AddPicture("Versus", 72).At(0, 300).Object.AddText("matching.versus", Look.Heading).Colour = Look.Gold;

        win = canvas.AddPanel("Win").Size(460, 140).At(0, -200);
        win.AddText("boosterLesson.win", Look.Heading).Along(Edge.Top, 30, 20);
        gains = [.. Examples.Select((example, i) =>
            win.AddCounter(example.Picture).Size(170, 44).At((i - 0.5f) * 200, -24).Show(example.Amount))];
        row = canvas.Add("Boosters").Size(460, 88).At(0, -40).Attach(new BoosterRow(events, texts));
        done = canvas.AddButton("boosterLesson.done").At(Corner.Bottom, 0, 48)
            .OnClick(() => events.Enqueue(new BoosterOnboardingFinishedAction()));
    }

    public AvatarViewInterface Player { get; }
    public AvatarViewInterface Leo { get; }

    AvatarViewInterface AddSeat(string name, float x)
    {
        var seat = canvas.Add("Seat").Size(180, 180).At(x, 290);
        seat.AddText(name, Look.Heading).Size(200, 30).At(Corner.Bottom, 0, -10);
        return seat.AddAvatar(116);
    }

    public void Show(IEnumerable<UserInventoryItem> items)
    {
        // The lesson gives the player one of each, so that none of their own is used up.
        boosters = [.. items.Select(item =>
            new BoosterData(new() { name = item.name, type = item.type, clientConfig = item.clientConfig, amount = 1 }, null,
                isLocked: false, isFree: false, isActive: false))];
        row.Show(boosters);
    }

    /// <summary>Adds or removes a booster. The example's reward changes at once.</summary>
    public void Try(string booster)
    {
        if (!chosen.Remove(booster)) chosen.Add(booster);
        row.Show([.. boosters.Select(one => one with { isActive = chosen.Contains(one.item.name) })]);
        for (var i = 0; i < Examples.Length; i++)
        {
            var amount = Examples[i].Amount * (chosen.Contains(Examples[i].Booster) ? 2 : 1);
            if (amount == gains[i].Shown) continue;
            gains[i].CountTo(amount);
            gains[i].Object.Scale = new(1.12f);
            gains[i].ScaleTo(1, 0.25f);
        }
    }

    /// <param name="begin">Called with the index of each step as it begins.</param>
    public async Task Teach(Action<int> begin)
    {
        await canvas.Stage.NextFrame();
        if (canvas.IsLeft) return;
        var slots = row.Object.Children;
        await canvas.Teach(
            [
                Step(0, win),
                .. slots.Select((slot, i) => Step(1 + Array.IndexOf(BoosterShelf.Names, boosters[i].item.name), slot, answers: true)),
                Step(1 + BoosterShelf.Names.Length, row),
            ], begin);
        win.Lift = 0;

        LessonStep Step(int index, IPlaced about, bool answers = false) => new("boosterLesson.step", about, answers)
        {
            Begun = () =>
            {
                texts.SetLocaleData(LocaleDataKeys.BoosterLessonStep, $"index_{index}");
                // Shows the reward above the shade, so that the player sees how a booster changes it.
                if (answers) win.Lift = 401;
            },
        };
    }
}

partial class LocaleDataKeys { public const string BoosterLessonStep = "result.booster.onboarding.step"; }

sealed class BeginBoosterLessonCommand(
    BoosterLessonView view, InventoryService inventory, LocalizationService texts, ITrackingService tracking) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        // Until the player leaves, texts are about a match against Leo, in which boosters are open.
        texts.SetLocaleData((LocaleDataKeys.OpponentName, texts.Say("tutorial.opponentName")), (LocaleDataKeys.BoosterUnlocked, true),
            (LocaleDataKeys.BoosterUnlockLevel, state.currentUserXpData?.currentXpLevel ?? 0));
        view.Player.Show(AvatarHelper.GetProfileUrls(inventory));
        view.Leo.Show(new(AvatarHelper.Bellhop, null));
        view.Show(BoosterShelf.Names.Select(inventory.GetItem).OfType<UserInventoryItem>());
        view.Teach(step => tracking.TrackBoosterLesson(step == 0 ? "Start" : $"{step + 1}", isReplay: true)).Forget();
    }
}

sealed class TryBoosterCommand(BoosterLessonView view) : ICommand<BoosterTriggeredAction>
{
    public void Execute(AppState state, BoosterTriggeredAction action) => view.Try(action.booster.item.name);
}

sealed class EndBoosterLessonCommand(OnboardingService onboarding, SceneService scenes, ITrackingService tracking)
    : ICommand<BoosterOnboardingFinishedAction>
{
    public void Execute(AppState state, BoosterOnboardingFinishedAction action)
    {
        tracking.TrackBoosterLesson("Finish", isReplay: true);
        onboarding.SetDone(OnboardingFlag.BoosterOnboarding);
        scenes.Open(SceneNames.Tutorial, addToHistory: false);
    }
}

static class BoosterLessonTracking
{
    /// <summary>Tracks how far players get in a lesson on boosters: this one, or the short one in the result.</summary>
    public static void TrackBoosterLesson(this ITrackingService tracking, string step, bool isReplay) =>
        tracking.Track($"Booster_Tutorial_{step}", 1, new()
        {
            ["booster_tutorial_version"] = 1,
            ["tutorial_type"] = isReplay ? "replay" : "regular",
        });
}
