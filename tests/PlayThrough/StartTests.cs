using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>From the first picture to home.</summary>
public sealed class StartTests
{
    const string Document = "configuration";

    static bool IsHome(Evening evening) => evening.State.currentScene == SceneNames.Home && evening.Shows("5,000");

    [Fact]
    public async Task The_first_start_leads_home_and_the_next_one_finds_the_same_player()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => IsHome(evening));
        var player = evening.State.userProfile!.serverUserId;
        Assert.Contains("50", evening.Texts);
        evening.Start().Until(() => IsHome(evening));
        Assert.Equal(player, evening.State.userProfile!.serverUserId);
        Assert.Single(evening.Requests, line => line.Contains("/auth/v1"));
    }

    [Fact]
    public async Task There_is_music_from_the_start_unless_the_player_wants_it_quiet()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => IsHome(evening)).Until(() => Music() == AudioManager.MusicVolume).Pass(1).Test.Tap("Settings");
        evening.UntilAt(SceneNames.Settings);
        foreach (var name in new[] { "Music", "Sound", "Motion" }) evening.Pass(1).Test.Tap(name + " switch");
        evening.Pass(1).Start().Until(() => IsHome(evening)).Pass(5);
        Assert.Equal((0, 0, 30), (Music(), evening.Test.Stage.Sounds.Effects.Volume, evening.Test.Stage.FrameRate));

        float Music() => evening.Test.Find("music-menu").Get<SoundSource>() is { IsPlaying: true } music ? music.Mixer!.Volume : 0;
    }

    [Fact]
    public async Task A_game_that_is_too_old_asks_for_an_update_and_for_nothing_else()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Backstage.Fail(new("/version") { Status = 404 });
        evening.Start().UntilShown("Time for an update").Pass(1);
        Assert.DoesNotContain(evening.Requests, line => line.Contains("/graphql "));
        evening.Backstage.Fail(new("/version") { Status = 503 });
        evening.Start().Until(() => IsHome(evening));
    }

    [Fact]
    public async Task Testers_skip_the_introductions_where_they_choose_a_world_and_find_their_link_at_the_next_start()
    {
        await using var evening = await new Evening { GreetsPlayers = true, IsForTesters = true }.OpenServer();
        evening.Start().UntilShown("Which server?").Pass(0.5).Test.Tap("backend.skip").Play(0.5).Tap("backend.Live");
        evening.Until(() => IsHome(evening)).Pass(1);
        evening.Game!.Resolve<TestLinks>().Queue("com.velloran.cardgame://?goto=shop", -1);
        evening.Start().UntilAt(SceneNames.Shop);
    }

    [Fact]
    public async Task Testers_can_begin_anew_from_a_start_that_fails()
    {
        await using var evening = await new Evening { GreetsPlayers = true, IsForTesters = true }.OpenServer();
        evening.Start().ChooseWorld().UntilShown("Hello!");
        evening.Backstage.Fail(new(Document) { Status = 503, Times = 3 });
        evening.Start().UntilShown("The game can’t start").Test.Press(new(500, 940)).Release(new(500, 940));
        evening.Press("Try again").Until(() => IsHome(evening));
        var player = evening.State.userProfile!.serverUserId;

        evening.Backstage.Fail(new(Document) { Status = 503, Times = 3 });
        evening.Start().UntilShown("The game can’t start").Test.Press(new(40, 940)).Release(new(40, 940));
        evening.Until(() => evening.Test.Window.IsClosed);
        evening.Start().ChooseWorld().UntilShown("Hello!");
        Assert.NotEqual(player, evening.State.userProfile!.serverUserId);
    }

    [Fact]
    public async Task A_start_that_failed_can_be_tried_again()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Backstage.Fail(new(Document) { Status = 503, Times = 3 });
        evening.Start().UntilShown("The game can’t start").Press("Try again").Until(() => IsHome(evening));
        Assert.False(evening.Shows("The game can’t start"));
    }

    [Fact]
    public async Task Players_are_told_what_keeps_the_game_from_starting_and_can_put_it_right()
    {
        await using var evening = new Evening();
        var (server, player) = (Path.Combine(evening.Folder, "server"), Path.Combine(evening.Folder, "client-id.copy"));
        File.WriteAllText(server, "Where the folder should be");
        evening.Start().UntilShown("The game can’t start").Press("Try again").Pass(1).UntilShown("The game can’t start");
        Assert.Empty(evening.Wire.CallsOf(""));
        File.Delete(server);
        evening.Press("Try again").Until(() => IsHome(evening));

        File.Move(player, player + ".kept");
        File.WriteAllText(Path.Combine(evening.Folder, "client-id"), "");
        evening.Start().UntilShown("The game can’t start");
        File.Move(player + ".kept", player);
        evening.Press("Try again").Until(() => IsHome(evening));
        Assert.Equal("1", evening.State.userProfile!.serverUserId);
    }

    [Fact]
    public async Task Whoever_makes_a_mistake_in_a_setting_is_told_to_correct_it()
    {
        await using var evening = new Evening { Settings = """ "rematchSeconds": "soon" """ };
        evening.Start().UntilShown("There’s a mistake in the game’s settings. Correct it or replace the file, and start the game again.");
    }

    [Fact]
    public async Task A_file_that_is_cut_in_half_costs_the_player_nothing()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => IsHome(evening));
        evening.Backstage.SetBalance("gems", 4321);
        evening.Quit();
        await evening.CloseServer();
        var files = Directory.GetFiles(evening.Folder, "*", SearchOption.AllDirectories);
        foreach (var name in new[] { "client-id", "players.db", "preferences.json", "secret-key" })
            Assert.Contains(files, file => Path.GetFileName(file) == name);
        foreach (var file in files)
        {
            var whole = File.ReadAllBytes(file);
            File.WriteAllBytes(file, whole[..(whole.Length / 2)]);
            await evening.OpenServer();
            evening.Start().Until(() => IsHome(evening)).UntilShown("4,321");
            Assert.Equal("1", evening.State.userProfile!.serverUserId);
            evening.Quit();
            await evening.CloseServer();
        }
    }

    [Fact]
    public async Task A_player_who_is_lost_is_told_so_before_another_one_begins()
    {
        await using var evening = new Evening();
        evening.Start().Until(() => evening.IsHome);
        evening.Backstage.SetBalance("gems", 4321);
        evening.Quit();
        await evening.ForgetServer();
        foreach (var file in Directory.GetFiles(Path.Combine(evening.Folder, "server"), "players*")) File.WriteAllText(file, "What a mess!");
        evening.Start().UntilShown("Begin anew");
        Assert.Contains("Your saved game is damaged, and so is its copy. If you go on, you begin as a new player.", evening.Texts);
        evening.Press("Begin anew").Until(() => evening.IsHome);
        Assert.Equal(50, evening.State.hardCurrencyBalance);
    }

    [Fact]
    public async Task A_home_that_fails_is_tried_again_when_the_player_says_so()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start();
        var game = evening.Test.Stage.Ground.Find<GameRoot>()!.Game!;
        var home = game.Resolve<IEnumerable<ScreenEntry>>().Last(entry => entry.Name == SceneNames.Home).Screen;
        var tries = 0;
        evening.Test.Stage.Scenes.Register(SceneNames.Home, scene =>
        {
            if (++tries < 3) throw new InvalidOperationException("Broken");
            home.Build(scene, game);
        });
        evening.UntilShown("The game can’t start").Pass(5);
        Assert.Equal((1, SceneNames.Boot), (tries, evening.State.currentScene));
        evening.Press("Try again").Until(() => tries == 2).UntilShown("The game can’t start").Pass(0.5)
            .Press("Try again").Until(() => IsHome(evening));
        Assert.False(evening.Shows("The game can’t start"));
    }

    [Fact]
    public async Task A_slow_start_keeps_the_player_company()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Wire.Silent = "/graphql";
        evening.UntilShown("Opening the card room");
        foreach (var (seconds, text) in new[] { (4.2, "Lighting the lamps"), (3, "Counting your chips"), (4, "Shuffling the cards"),
            (4, "Taking your seat") })
            Assert.Contains(text, evening.Pass(seconds).Texts);
        Assert.DoesNotContain(evening.Pass(9).Texts, text => text.StartsWith("This is taking longer"));
        Assert.Contains(evening.Pass(2).Texts, text => text.StartsWith("This is taking longer"));
        evening.Wire.Silent = null;
        evening.Until(() => IsHome(evening));
    }

    [Fact]
    public async Task The_server_can_change_the_words_of_the_game()
    {
        await using var evening =
            await new Evening("""<texts xmlns="locale"><text key="home.title">Rummy night</text></texts>""").OpenServer();
        evening.Start().UntilShown("Rummy night");
    }
}
