namespace GinRummy.Game;

partial record Styles { public WinStreakStyle? winStreak; }

sealed record WinStreakStyle
{
    public WinStreakInfoPopupStyle? infoPopup;
    public int progressFlameVisibleFromStep;
}

sealed record WinStreakInfoPopupStyle { public List<WinStreakRewardStyle>? rewards; }

sealed record WinStreakRewardStyle(string name = "", int priority = 0, bool hideDescription = false);
