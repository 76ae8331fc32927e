using System.Globalization;

namespace GinRummy.Game;

/// <summary>The number on the game's icon. Android has none, so what would stand there is written to the log.</summary>
sealed class AppBadge
{
    public int Count { get; private set; }

    public void Set(int count)
    {
        if (count == Count) return;
        Count = count;
        Log.Info($"Icon: badge {count}");
    }
}

/// <summary>A link sets the number on the game's icon: "count".</summary>
sealed record SetBadgeDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class SetBadgeDeeplinkCommand(AppBadge badge) : ICommand<SetBadgeDeeplinkAction>
{
    public void Execute(AppState state, SetBadgeDeeplinkAction action)
    {
        if (int.TryParse(action.arguments.GetValueOrDefault("count"), CultureInfo.InvariantCulture, out var count)) badge.Set(count);
    }
}

/// <summary>Whoever is in the game has seen what the number was about.</summary>
sealed class ResetBadgeCommand(AppBadge badge) : ICommand<AppSetupProcessCompleteAction>, ICommand<EnterForegroundAction>
{
    const string Feature = "IosNotificationBadgeReset";

    public void Execute(AppState state, AppSetupProcessCompleteAction action) => Reset(state);
    public void Execute(AppState state, EnterForegroundAction action) => Reset(state);

    void Reset(AppState state)
    {
        if (state.featureFlags?.Contains(Feature) == true) badge.Set(0);
    }
}
