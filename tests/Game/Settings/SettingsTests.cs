namespace GinRummy.Game.Tests;

public sealed class SettingsTests
{
    static readonly string[] Switches = ["Music", "Sound", "Motion", "Fan", "Lock"];

    static GameStage Start() => GameStage.WithHome(bindings =>
    {
        AudioInstaller.Install(bindings);
        SettingsInstaller.Install(bindings);
    });

    [Fact]
    public void Switches_take_effect_at_once_and_at_the_next_start()
    {
        using var game = Start();
        var test = game.Test;
        var (audio, storage) = (game.Game.Resolve<AudioManager>(), game.Game.Resolve<ILocalStorage>());
        SoundClip.Get("music-menu");
        Begin();
        Assert.Equal(["Music", "Sound", "Motion"], SwitchedOn());
        audio.PlayMenuMusic();
        test.Play(4);
        Assert.Equal(AudioManager.MusicVolume, Music());

        foreach (var name in Switches) test.Tap(name + " switch").Play(0.3);
        test.Play(1);
        Assert.Equal(["Fan", "Lock"], SwitchedOn());
        Assert.Equal((0, 0, 30), (Music(), test.Stage.Sounds.Effects.Volume, test.Stage.FrameRate));
        Assert.Equal(CardLayout.Arch, game.Dispatcher.AppState.cardLayout);
        Assert.True(game.Dispatcher.AppState.IsMeldProtected);

        game.Open(SceneNames.Home);
        Begin();
        Assert.Equal(["Fan", "Lock"], SwitchedOn());
        Assert.False(game.Dispatcher.AppState.isMeldProtectionTutorialEnabled);

        // Whoever changes their mind gets everything back, wherever on the rows they tap.
        foreach (var name in Switches) test.TapAt(test.Find(name + " switch").Parent!.WorldBounds.Center).Play(0.3);
        test.Play(1);
        Assert.Equal((AudioManager.MusicVolume, 1, 60), (Music(), test.Stage.Sounds.Effects.Volume, test.Stage.FrameRate));
        Assert.Equal((CardLayout.Straight, false), (game.Dispatcher.AppState.cardLayout, game.Dispatcher.AppState.IsMeldProtected));
        game.Open(SceneNames.Home);
        Begin();
        Assert.Equal(["Music", "Sound", "Motion"], SwitchedOn());

        // Starts the game with the stored settings.
        void Begin()
        {
            var start = new AppStartedAction(storage);
            game.Assume(_ =>
                new MutingReducer().Reduce(new MatchSettingsReducer().Reduce(new() { featureFlags = ["MeldProtection"] }, start), start));
            audio.Init(game.Dispatcher.AppState.musicMuted, game.Dispatcher.AppState.soundMuted);
            game.Open(SceneNames.Settings).Test.Play(0.5);
        }

        IEnumerable<string> SwitchedOn() => Switches.Where(name => test.Find(name + " switch").Get<Switch>()!.IsOn);
        float Music() => test.Find("music-menu").Get<SoundSource>()!.Mixer!.Volume;
    }

    [Fact]
    public void The_button_that_opens_the_settings_also_leads_back()
    {
        using var game = Start();
        game.Scenes.AddToSceneStack(SceneNames.Boot);
        game.Assume(state => state with { online = true });
        game.Open(SceneNames.Home).Test.Play(0.5).Tap("Settings").Play(1);
        Assert.Equal(SceneNames.Settings, game.Scenes.currentSceneName);
        game.Test.Tap("Settings").Play(1);
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }
}
