using SkiaSharp;

namespace GinRummy.Game;

/// <summary>
/// Home counts down to an event's opening, and then to its end. Players who are climbing see how far they have come, and the others what they
/// can win. The tile shines for those who haven't been there yet, or who have left a reward there.
/// </summary>
sealed class SpecialEventTiles(SpecialEventsService specialEvents, StyleService styles, RewardPictures pictures, LocalizationService texts,
    Stage stage) : IHomeTile
{
    static readonly Picture Night = Shapes.Panel(22, SKColor.Parse("#4A3A8F"), SKColor.Parse("#1E2456"), Look.Gold.WithAlpha(150));

    public HomeTileOrder Place => HomeTileOrder.SpecialEvent;

    public IEnumerable<HomeItem> Find(AppState state) =>
        stage.Scenes.Knows(SceneNames.SpecialEvent) ? specialEvents.GetActiveSpecialEvents().Select(Describe) : [];

    HomeItem Describe(SpecialEventData one)
    {
        var state = specialEvents.GetSpecialEventState(one.eventName);
        var isOpen = state == SpecialEventState.Started;
        var isWaiting = isOpen && one.streakModes.Exists(mode => mode.HasToClaim);
        var mode = one.ModeOnTile(styles.Current.specialEventsConfig?.home?.useZoomParameter == true);
        texts.Describe(one, state);
        var look = styles.GetSpecialEventStyle(mode?.Style);
        var sign = look?.GetRewardStyle(SpecialEventRewardStyle.GrandPrize)?.icon;
        var rewards = (mode?.rewardsForLevel is [.., var top] ? top.rewards : [])
            .ConvertAll(reward => Describe(reward, look?.GetRewardStyle(reward.name)?.icon));
        return new(
            $"{sign}|Gift",
            texts.Say("specialEvents.tile.title"),
            isWaiting ? texts.Say("specialEvents.tile.waiting")
                : isOpen && one.ModeToEnter is { Climb: { } climb } tower ? Describe(climb, tower) : string.Join("  ", rewards),
            new OpenSpecialEventSceneAction(one.eventName, one.ModeToEnter?.modeName))
        {
            EndTs = isOpen ? one.endDate : one.startDate,
            EndText = "specialEvents.tile.countdown",
            EndTitle = texts.Say("specialEvents.tile.countdownLabel"),
            IsEnabled = isOpen,
            Shines = isWaiting || isOpen && one.streakModes.TrueForAll(any => any.Entry == null),
            Panel = Night,
        };
    }

    string Describe(SpecialEventUserEntry climb, SpecialEventMode tower)
    {
        texts.SetLocaleData(
            (LocaleDataKeys.SpecialEventFloor, climb.progress + 1), (LocaleDataKeys.SpecialEventFloors, tower.maxAmountOfLevels));
        return texts.Say("specialEvents.tile.climbing");
    }

    /// <summary>A reward in a few letters: a small picture, and how much there is of it.</summary>
    string Describe(Reward reward, string? icon)
    {
        texts.SetLocaleData(
            (LocaleDataKeys.SpecialEventsTileReward, reward.name), (LocaleDataKeys.SpecialEventsTileRewardAmount, reward.amount));
        var picture = $"<sprite={icon}|{pictures.IconOf(reward.name)}>";
        return texts.Say("specialEvents.tile.reward.label") is { Length: > 0 } label ? $"{picture}\u00A0{label}" : picture;
    }
}
