namespace GinRummy.Game;

/// <summary>
/// The look of whatever changes more often than the game. It names pictures and templates. Each feature has its own part, and extends
/// <see cref="StyleService"/> by what it asks.
/// </summary>
sealed partial record Styles
{
    /// <summary>Adds what the game itself has put into the former styles.</summary>
    internal partial void KeepAdded(Styles former);
}

partial record VelloranConfiguration { public Styles special_offer_styles = new(); }

/// <summary>Holds the styles that the server has sent last.</summary>
sealed class StyleService
{
    public Styles Current { get; private set; } = new();

    public void SetStyles(Styles styles)
    {
        styles.KeepAdded(Current);
        Current = styles;
    }
}

sealed class SetStylesCommand(StyleService styles) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => styles.SetStyles(action.configuration.special_offer_styles);
}
