using System.Reflection;

namespace GinRummy.Game.Tests;

public sealed class ErrorPopupTests : IDisposable
{
    readonly GameStage game = new(bindings =>
    {
        ConfigInstaller.Install(bindings);
        ErrorInstaller.Install(bindings);
        MatchInstaller.Install(bindings);
        MarketingInstaller.Install(bindings);
        foreach (var scene in new[] { SceneNames.Boot, SceneNames.Home }) bindings.Screen<PlainScene>(scene);
    });

    public ErrorPopupTests()
    {
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
    }

    public void Dispose() => game.Dispose();

    string[] Open(AppError error)
    {
        game.Enqueue(new ShowGenericErrorAction(error));
        game.Test.Play(0.5);
        return [.. game.Test.Stage.Scenes[PopupNames.ErrorMessage]!.Canvas.All<Label>().Where(label => label.IsRunning)
            .Select(label => label.Text)];
    }

    [Fact]
    public void Every_error_has_a_text()
    {
        foreach (var error in typeof(AppError).GetFields(BindingFlags.Static | BindingFlags.Public)
            .Select(error => (AppError)error.GetValue(null)!))
        {
            var texts = Open(error);
            Assert.True(texts is [{ Length: > 3 }, { Length: > 10 }, { Length: > 1 }, ..], error.Name);
            Assert.DoesNotContain(texts, text => text.Contains("error.") || text.Contains('{'));
            game.Popups.CloseAll();
            game.Test.Play(0.2);
        }
    }

    [Fact]
    public void The_button_continues_the_game()
    {
        Confirm<OpponentLeftConfirmedAction>(AppError.OpponentLeft, staysOpen: true);
        Confirm<TimeoutConfirmedAction>(AppError.YouTimedOut);
        Confirm<GenericMatchmakingErrorConfirmedAction>(AppError.SewsNotJoined);
        Confirm<UserDataProcessFailedConfirmedAction>(AppError.AppSetupError);
        Confirm<CloseApplicationAction>(AppError.AppTooLongInBackgroundError, staysOpen: true);
        Confirm<CloseErrorPopupAction>(AppError.BuddyInvitationLimit);

        void Confirm<T>(AppError error, bool staysOpen = false) where T : Action
        {
            var heard = 0;
            game.App.AddListener<T>((_, _) => heard++);
            Open(error);
            var button = game.Test.Find("Button").WorldBounds.Center;
            // The second tap comes from an impatient player.
            game.Test.TapAt(button).TapAt(button).Play(0.3);
            Assert.Equal((1, staysOpen), (heard, game.Popups.IsVisible(PopupNames.ErrorMessage)));
            game.Popups.CloseAll();
            game.Test.Play(0.3);
        }
    }

    [Fact]
    public void Of_two_errors_at_the_same_moment_the_second_is_told_later_unless_both_lead_away()
    {
        Assert.Equal([AppError.BuddyInvitationLimit, AppError.OpponentLeft], Read(AppError.BuddyInvitationLimit, AppError.OpponentLeft));
        Assert.Equal([AppError.YouTimedOut, AppError.NoShopLogin], Read(AppError.YouTimedOut, AppError.WasAway, AppError.NoShopLogin));

        List<AppError?> Read(params AppError[] errors)
        {
            var read = new List<AppError?>();
            foreach (var error in errors) game.Enqueue(new ShowGenericErrorAction(error));
            for (game.Test.Play(0.5); game.Popups.IsVisible(PopupNames.ErrorMessage); game.Test.Play(0.5))
            {
                read.Add(game.Dispatcher.AppState.lastError);
                game.Popups.Close(PopupNames.ErrorMessage);
            }
            return read;
        }
    }

    [Fact]
    public void Whoever_has_just_gone_on_is_not_led_on_by_an_error_but_still_told_of_others()
    {
        game.Open(SceneNames.Boot).Scenes.Open(SceneNames.Home);
        foreach (var error in new[] { AppError.ConnectionLost, AppError.BuddyInvitationLimit })
            game.Enqueue(new ShowGenericErrorAction(error));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ErrorMessage));
        Assert.Equal((SceneNames.Home, AppError.BuddyInvitationLimit), (game.Scenes.currentSceneName, game.Dispatcher.AppState.lastError));
    }

    [Fact]
    public void Players_who_get_no_refund_can_write_to_us()
    {
        Assert.DoesNotContain("Write to us", Open(AppError.ConnectionLost));
        game.Popups.CloseAll();
        game.Test.Play(0.2);
        game.Assume(state => state with { helpshiftConfig = [] });
        Assert.Contains("Write to us", Open(AppError.ConnectionLost));
    }
}
