using GinRummy.Framework;
using GinRummy.Game;
using static GinRummy.PlayThrough.Tests.AccountTests;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Another player is signed in while the game runs, and their own begins.</summary>
public sealed class NewGameTests
{
    /// <summary>Deletes the player on another device. The game hears of it with its next request.</summary>
    static void Delete(Evening evening, string? player)
    {
        var world = evening.Backstage.World;
        world.Transact(() => world.Players.Delete(world.Players.Find(player!)!));
        evening.Test.Stage.Post(() => evening.Game?.Resolve<IEventStreamDispatcher>().Enqueue(new OutOfStepAction()));
    }

    [Theory]
    [InlineData("a scene loads")]
    [InlineData("a popup loads")]
    [InlineData("a match")]
    [InlineData("a lost answer")]
    [InlineData("another change")]
    [InlineData("minimised")]
    public async Task The_next_player_comes_home_whatever_was_going_on(string meanwhile)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1);
        var (former, stage) = (Player(evening), evening.Test.Stage);
        void Do(Action<Container> act) => stage.Post(() => act(evening.Game!));
        switch (meanwhile)
        {
            case "a scene loads":
                Do(game => game.Resolve<SceneService>().onSceneLoadIntermediateStep.AddListener((_, _) => Delete(evening, former)));
                Do(game => game.Resolve<SceneService>().Open(SceneNames.Shop));
                break;
            case "a popup loads":
                Delete(evening, former);
                Do(game => game.Resolve<IPopupService>().Show(PopupNames.AccountDeletion));
                break;
            case "a match":
                evening.ChooseTable().Search().Until(() => evening.IsAtTable).Pass(5);
                Delete(evening, former);
                break;
            case "a lost answer":
                evening.Wire.Trouble = ("updateUserProfile", null);
                Do(game => game.Resolve<ProfileService>().SaveProfile("Bea", null, isFacebookConnect: false).Forget());
                Delete(evening.Pass(1), former);
                break;
            case "minimised":
                evening.Test.Minimise();
                Delete(evening, former);
                break;
            default:
                Delete(evening, former);
                evening.Until(() => evening.Test.Stage != stage);
                Delete(evening, $"{int.Parse(former!) + 1}");
                break;
        }
        evening.Until(() => evening.Test.Stage != stage);
        evening.Wire.Trouble = null;
        evening.Until(() => evening.IsHome && Player(evening) != null).Pass(10);
        Assert.Equal(meanwhile == "another change" ? 2 : 1, int.Parse(Player(evening)!) - int.Parse(former!));
        Assert.Equal(["Main", SceneNames.Home], evening.Test.Stage.Scenes.Loaded.Select(scene => scene.Name));
        Assert.NotEqual("Bea", evening.State.userProfile!.name);
        Assert.Equal(meanwhile == "minimised" ? 0 : 1, evening.Test.Stage.Sounds.Master.Volume);
        evening.Test.Restore();
        Assert.Equal(1, evening.Pass(1).Test.Stage.Sounds.Master.Volume);
    }

    [Fact]
    public async Task A_switch_counts_even_if_the_disk_is_full_and_a_link_leads_the_next_player_on()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        var player = Player(evening);
        SignIn(evening).UntilShown("All linked");
        TakeAnotherDevice(evening);
        SignIn(evening).UntilShown("You’ve played before").Pass(0.5);
        var settings = Path.Combine(evening.Folder, "preferences.json");
        File.Move(settings, settings + ".kept");
        Directory.CreateDirectory(settings);
        evening.Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?goto=settings")).Press("Switch").UntilShown("All linked")
            .UntilShown("Nothing can be saved").Pass(0.5).Press("OK").Pass(0.5).Press("Continue").UntilAt(SceneNames.Settings);
        Assert.Equal(player, Player(evening));
        // Now there is room again.
        Directory.Delete(settings);
        evening.Happen(new MuteSoundAction()).Pass(1).Start().Until(() => evening.IsHome);
        Assert.Equal((player, ThirdPartyConnectFlags.Facebook), (Player(evening), evening.State.thirdPartyConnections));
    }

    [Fact]
    public async Task What_the_server_has_not_heard_of_yet_reaches_it_after_the_change()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        SignIn(evening, name: "Bea").UntilShown("All linked");
        TakeAnotherDevice(evening);
        var payer = Player(evening);
        SignIn(evening).UntilShown("All linked").Press("Continue").Until(() => evening.IsHome);

        // Something is paid, and something is reported, but the server doesn't answer.
        evening.Backstage.Fail(new("/store/purchase") { Status = 503, Times = 99 });
        evening.Backstage.Fail(new("/tracking/messages") { Status = 503, Times = 99 });
        evening.Pass(1).Test.Stage.Post(() =>
        {
            Deed.Pay(evening.Game!, "gems_1").Forget();
            evening.Game!.Resolve<ITrackingService>().Track("Trial", 1, null);
        });
        evening.Pass(1);
        Switch("Bea");
        evening.Backstage.Heal();
        evening.Until(() => evening.Requests.Any(line => line.Contains("200") && line.Contains("Trial")));
        Assert.Equal(50, evening.State.hardCurrencyBalance);
        Switch("Ada");
        Assert.Equal(payer, Player(evening));
        evening.Until(() => evening.State.hardCurrencyBalance == 120);

        void Switch(string name)
        {
            evening.Happen(new ConfirmFacebookVlLogoutAction()).Pass(1);
            SignIn(evening, name: name).UntilShown("You’ve played before").Pass(0.5).Press("Switch").UntilShown("All linked")
                .Press("Continue").Until(() => evening.IsHome);
        }
    }
}
