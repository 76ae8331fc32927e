using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Players who look for help.</summary>
public sealed class HelpTests
{
    [Fact]
    public async Task The_help_opens_at_the_page_that_players_need()
    {
        await using var evening = await new Evening { IsForTesters = true }.OpenServer();
        // No browser knows such addresses. The game then copies them, so that players can open them themselves.
        foreach (var page in evening.Backstage.Configuration["helpshift"]!["FAQs"]!.AsArray()) page!["permalink"] = $"http {page["clientId"]}";
        evening.Start().ChooseWorld().Until(() => evening.IsHome).Pass(1)
            .Happen(new SettingsButtonClickedAction()).UntilAt(SceneNames.Settings).Pass(1)
            .Press("Help").Until(() => IsOpen("Root"), 5).Happen(new RequestShopWithSectionAction(ShopSection.HardCurrency))
            .UntilAt(SceneNames.Shop).Pass(3).Press("1 toy dollar").UntilShown("70 gems").Pass(1).Press("Let it fail").UntilShown("Get help").Pass(1)
            .Press("Get help").Until(() => IsOpen("ShopError"), 5).Pass(1);
        Assert.False(evening.Shows("Get help"));

        // The button in the corner of an explanation.
        evening.Happen(new RequestShopWithSectionAction("")).Pass(1).Test.Tap("Info");
        evening.UntilShown("What’s what").Pass(1).Test.Tap("Help");
        evening.Until(() => IsOpen("Root") && !evening.Shows("What’s what"), 5);

        bool IsOpen(string page) => evening.Test.Stage.Window.Clipboard == $"http {page}";
    }
}
