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
        Service.LoadUserWithAction("7").Forget();
        Service.LoadUserWithAction("8").Forget();
        Assert.EndsWith(""","variables":{"userIds":["7"]}}""", backend.Requests[0]);
        backend.Answer("\"7\"", """{"data": {"users": [{"userId": "1", "profile": {"name": "Eve"}}, {"userId": "7", "profile": {"name": "Ann", "avatarURL": ""}, "publicInventory": {"activeAvatar": {"clientConfig": {"url": "a.png"}}}}]}}""");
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
    [InlineData("no JSON", false)]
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
        Service.SaveProfile("Ann", null, false);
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
