namespace GinRummy.Game;

/// <summary>The entries of the bottom bar, from left to right.</summary>
sealed record BottomBarConfig { public List<string> order = []; }

partial record VelloranConfiguration { public BottomBarConfig bottom_bar = new(); }

partial struct AppState { public List<string>? bottomBarConfig; }

/// <param name="usual">For servers that leave the order to the game.</param>
sealed class BottomBarConfigReducer(BottomBarConfig usual) : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) => state with
    {
        bottomBarConfig = action.configuration.bottom_bar.order is [_, ..] order ? order : state.bottomBarConfig ?? usual.order,
    };
}

partial class LocaleDataKeys { public const string BottomNavigationBadgeValue = "bottom.navigation.badge.{0}.value"; }
