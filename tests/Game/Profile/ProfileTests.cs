namespace GinRummy.Game.Tests;

public sealed class ProfileTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public ProfileTests()
    {
        game = new(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            ProfileInstaller.Install(bindings);
        });
        game.App.AddReducer<UserProfileLoadedAction, OpponentProfileLoadedReducer>();
    }

    public void Dispose() => game.Dispose();

    ProfileService Service => game.Game.Resolve<ProfileService>();

    [Fact]
    public void The_opponent_gets_a_face_when_the_answer_comes()
    {
        game.Assume(state => state with { gameState = new() { opponentId = "7" } });
        Service.LoadUserWithAction("7").Forget();
        Service.LoadUserWithAction("8").Forget();
        Assert.EndsWith(""","variables":{"userIds":["7"]}}""", backend.Requests[0]);
        backend.Answer("\"7\"",
            """{"data": {"users": [{"userId": "1", "profile": {"name": "Eve"}}, {"userId": "7", "profile": {"name": "Ann", "avatarURL": ""}, "publicInventory": {"activeAvatar": {"clientConfig": {"url": "a.png"}}}}]}}""");
        backend.Fail("\"8\"");
        game.Test.Frame();
        var opponent = game.Dispatcher.AppState.gameState.opponentProfile!;
        Assert.Equal(("7", "Ann", null), (opponent.serverUserId, opponent.name, opponent.avatarUrl));
        Assert.Equal("a.png", opponent.publicInventory!.activeAvatar!.clientConfig["url"]);
    }

    [Theory]
    [InlineData("""{"data": {"deleteUser": "SUCCESS"}}""", true)]
    [InlineData("""{"data": {"deleteUser": "success"}}""", false)]
    [InlineData("""{"data": null}""", false)]
    [InlineData("""{"data": {"deleteUser": {}}}""", false)]
    public void A_player_is_only_deleted_if_the_server_says_so(string answer, bool deleted)
    {
        var deletion = Service.DeletePlayerAccount();
        backend.Answer("deleteUser", answer);
        game.Test.Frame();
        Assert.Equal((true, deleted), (deletion.IsCompleted, deletion.IsCompletedSuccessfully));
    }

    [Fact]
    public void A_profile_without_a_picture_is_saved_with_an_empty_address()
    {
        Service.SaveProfile("Ann", null, false).Forget();
        Assert.EndsWith(""","variables":{"name":"Ann","url":"","isFacebookConnectData":false}}""", Assert.Single(backend.Requests));
    }
}

public class AvatarTests
{
    [Theory]
    [InlineData(null, "AvatarGold", "default")]
    [InlineData("   ", "AvatarGold", "default")]
    [InlineData("bellhop", "AvatarBellhop", "unknown")]
    [InlineData("DEFAULT:0", "Avatar_male_01", "male1")]
    [InlineData("DEFAULT:6", "Avatar_female_01", "female1")]
    [InlineData("DEFAULT:13", "Avatar_male_07", "male7")]
    [InlineData("DEFAULT:18", "Avatar_female_09", "female9")]
    [InlineData("DEFAULT:19", "AvatarGold", "unknown")]
    [InlineData("DEFAULT:2147483647", "AvatarGold", "unknown")]
    [InlineData("DEFAULT:x", "AvatarGold", "unknown")]
    [InlineData("DEFAULT:-1", "AvatarGold", "unknown")]
    [InlineData("https://example.org/DEFAULT:3", "Avatar_male_04", "facebook")]
    public void Twenty_pictures_come_with_the_game(string? identifier, string image, string technicalName)
    {
        Assert.Equal(image, AvatarHelper.GetBundleImageName(AvatarHelper.GetAvatarIndex(identifier)));
        Assert.Equal(technicalName, AvatarHelper.GetTechnicalName(identifier));
    }

    [Theory]
    [InlineData("DEFAULT:3", "DEFAULT:3", "Special.png", "Special.png")]
    [InlineData("DEFAULT:5", "DEFAULT:3", "Special.png", "DEFAULT:5")]
    [InlineData("https://a/me.png", "https://a/me.png", "https://a/old.png", "https://a/me.png")]
    [InlineData(null, "DEFAULT:3", "Special.png", null)]
    public void Another_players_picture_is_the_one_on_the_profile(string? onProfile, string legacyUrl, string itemUrl, string? expected)
    {
        var things = new PublicInventory { activeAvatar = new() { clientConfig = { ["url"] = itemUrl, ["legacyAvatarUrl"] = legacyUrl } } };
        Assert.Equal(new(expected, "AvatarFrame_Default.png"), AvatarHelper.GetPublicProfile(things, onProfile));
        Assert.Equal(onProfile, AvatarHelper.GetPublicProfile(null, onProfile).avatarUrl);
    }
}

public sealed class AvatarViewTests : IDisposable, IAssetManager
{
    readonly GinRummy.Tests.TestStage test = new();
    readonly Dictionary<string, TaskCompletionSource<Picture>> pictures = [];

    public void Dispose() => test.Dispose();

    async Task<T> IAssetManager.Get<T>(string identifier, float? timeout) => (T)(object)await (pictures[identifier] = new()).Task;

    [Fact]
    public void The_face_that_was_asked_for_last_is_shown_whenever_the_others_arrive()
    {
        SynchronizationContext.SetSynchronizationContext(test.Stage.Context);
        var view = new AvatarViewInterface(test.Canvas, 56);
        var late = AvatarHelper.SetAvatar("DEFAULT:0", view, this);
        var lost = AvatarHelper.SetAvatar("DEFAULT:1", view, this);
        var last = AvatarHelper.SetAvatar("https://example.org/me.jpg", view, this);
        pictures["https://example.org/me.jpg"].SetResult(Picture.Paint(30, 20, _ => { }));
        test.Frame();
        pictures["Avatar_male_01.png"].SetResult(Picture.Paint(1, 1, _ => { }));
        pictures["Avatar_male_02.png"].SetException(new FileNotFoundException());
        test.Frame();
        Assert.Equal(new(20, 20), view.avatarImage.Picture!.Size);
        Assert.All([late, lost, last], task => Assert.True(task.IsCompletedSuccessfully));

        var missing = AvatarHelper.SetAvatar(AvatarHelper.FacebookAvatarPlaceholder, view, this);
        test.Frame();
        Assert.True(missing.IsFaulted);
        Assert.NotNull(view.avatarImage.Picture);
        SynchronizationContext.SetSynchronizationContext(null);
    }

    [Fact]
    public void A_reused_row_never_shows_the_previous_player()
    {
        SynchronizationContext.SetSynchronizationContext(test.Stage.Context);
        test.Canvas.Attach<Context>().Use(Container.Build(test.Stage, bindings => bindings.Instance<IAssetManager>(this)));
        var player = test.Canvas.AddPlayer().Show("<size=90>guest", new("DEFAULT:0", null));
        Assert.Equal(14, player.Name.LetterCount);
        var marta = Picture.Paint(9, 9, _ => { });
        pictures["Avatar_male_01.png"].SetResult(marta);
        pictures["AvatarFrame_Default.png"].SetResult(marta);
        test.Frame();
        Assert.Equal(marta, player.Face.avatarImage.Picture);

        player.Show("Marta", new("DEFAULT:1", null));
        Assert.NotEqual(marta, player.Face.avatarImage.Picture);
        pictures["Avatar_male_02.png"].SetException(new FileNotFoundException());
        pictures["AvatarFrame_Default.png"].SetResult(marta);
        test.Frame();
        Assert.NotEqual(marta, player.Face.avatarImage.Picture);

        player.Show("Marta", new("DEFAULT:1", null));
        pictures["Avatar_male_02.png"].SetResult(marta);
        pictures["AvatarFrame_Default.png"].SetResult(marta);
        test.Frame();
        Assert.Equal(marta, player.Face.avatarImage.Picture);
        SynchronizationContext.SetSynchronizationContext(null);
    }
}
