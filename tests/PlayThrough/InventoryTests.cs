using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Players among their things.</summary>
public sealed class InventoryTests
{
    static async Task<Evening> Open()
    {
        var evening = await new Evening { Step = 1 / 20.0, Opened = ["booster"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1).Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.Inventory);
        return evening;
    }

    [Fact]
    public async Task What_players_have_just_got_is_marked_until_they_look_at_it_and_on_their_profile_as_soon_as_they_choose_it()
    {
        await using var evening = await Open();
        evening.Backstage.SetBalance("af_silver", 1);
        var things = evening.Game!.Resolve<InventoryService>();
        evening.Until(() => things.GetNewItems().Length == 1).Press("Items").UntilAt(SceneNames.Inventory).Pass(1).Press("You").Pass(1);
        Assert.Single(evening.Texts, "New");
        Assert.Equal("1", Badge());
        Assert.False(IsOn("Profile", "AvatarFrame_Silver"));
        evening.Press("Silver frame").UntilShown("Use it").Pass(1).Press("Use it")
            .Until(() => IsOn("Profile", "AvatarFrame_Silver") && IsOn("Look", "AvatarFrame_Silver"), 5).Press("Silver frame").Pass(1);
        Assert.Equal((false, false, true), (evening.Shows("New"), evening.Shows("Use it"), evening.Shows("In use")));
        Assert.Null(Badge());
        evening.Test.Tap("Close");
        evening.Pass(1).Press("Table").Pass(1).Press("Sapphire cards").UntilShown("Use it").Pass(1).Press("Use it")
            .Until(() => IsOn("Look", "CardbackSapphire"), 5);

        // On the way to the items, in the bottom bar.
        string? Badge() => evening.Test.Find("inventory").Named("Badge") is { IsActive: true } badge ? badge.Find<Label>()!.Text : null;

        // The face in the top bar leads to the profile.
        bool IsOn(string place, string picture) =>
            evening.Test.Find(place).All<Image>().Any(image => image.Picture == evening.Test.Stage.Pictures.Get(picture));
    }

    [Fact]
    public async Task Things_lead_to_where_they_are_sold_or_used_and_players_come_back_to_the_same_tab()
    {
        await using var evening = await Open();
        evening.Press("Items").UntilAt(SceneNames.Inventory).Pass(1).Press("You").UntilShown("Rose frame").Pass(1).Press("Rose frame")
            .UntilShown("See it in the shop").Pass(1).Press("See it in the shop").UntilAt(SceneNames.Shop).Pass(4);
        Assert.InRange(evening.PlaceOf("Rose frame").Y, 400, 880);
        evening.Test.PressKey(Key.Escape);
        Assert.True(evening.UntilAt(SceneNames.Inventory).Pass(2).Shows("Rose frame"));
        evening.Press("Boosters").UntilShown("XP hour").Pass(1).Press("XP hour").UntilShown("Start it now").Pass(1).Press("Start it now")
            .UntilShown("The hour has begun. Play!", 5).Pass(1).Press("XP booster").UntilShown("Find a table").Pass(1)
            .Press("Find a table").UntilAt(SceneNames.TableSelection, 5).Learn().ChooseTable().UntilShown("Use a booster?");
        // The booster in whose place the hour counts says how long that is.
        Assert.Contains(evening.Pass(1).Texts, text => text.StartsWith("<sprite=16> 59:", StringComparison.Ordinal));
    }
}
