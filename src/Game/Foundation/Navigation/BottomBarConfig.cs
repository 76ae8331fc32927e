namespace GinRummy.Game;

/// <summary>The entries of the bottom bar, from left to right.</summary>
sealed record BottomBarConfig { public List<string>? order; }

partial record VelloranConfiguration { public BottomBarConfig? bottom_bar; }

partial struct AppState { public List<string>? bottomBarConfig; }

sealed class BottomBarConfigReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) =>
        state with { bottomBarConfig = action.configuration.bottom_bar?.order ?? state.bottomBarConfig };
}

partial class LocaleDataKeys { public const string BottomNavigationBadgeValue = "bottom.navigation.badge.{0}.value"; }
