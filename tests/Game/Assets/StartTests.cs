namespace GinRummy.Game.Tests;

/// <summary>What the game downloads from the media server as it starts.</summary>
public sealed class StartTests : IDisposable
{
    readonly FileServer server = new();
    readonly GameStage game;

    public StartTests()
    {
        game = new(bindings =>
        {
            AssetInstaller.Install(bindings);
            bindings.Single(game => new WebRequests(server, game.Resolve<Stage>().Time));
            bindings.Transient<UpdateLocaleProcess>();
            bindings.Transient<InitializeAssetManagerProcess>();
        });
        Texts.LoadAppLocale("en-US");
    }

    LocalizationService Texts => game.Game.Resolve<LocalizationService>();

    public void Dispose() => game.Dispose();

    bool Run(Task<bool> process)
    {
        FileServer.Await(process, game.Test);
        return process.Result;
    }

    bool Update(params string[]? files) => Run(game.Game.Resolve<UpdateLocaleProcess>().Execute(files, FileServer.Url + "/"));

    [Fact]
    public void Texts_from_the_server_replace_the_games_own()
    {
        server.Put("locale/a.xml", """<texts xmlns="locale"><text key="guest">Visitor</text></texts>""");
        server.Put("locale/broken.xml", """<texts xmlns="locale"><text key="guest">Broken""");
        Assert.True(Update("/locale/a.xml", "locale/broken.xml"));
        Assert.Equal(("Visitor", true), (Texts.LocalizeString("guest"), Texts.HasContent("home.play")));
        Assert.True(Update());
    }

    [Fact]
    public void If_some_files_are_missing_the_others_still_count()
    {
        server.Put("a.xml", """<texts xmlns="locale"><text key="guest">Visitor</text></texts>""");
        Assert.False(Update("missing.xml", "a.xml"));
        game.Test.PlayUntil(HasArrived, seconds: 100);
        Assert.False(Update(null));

        bool HasArrived()
        {
            Thread.Sleep(1);
            return Texts.LocalizeString("guest") == "Visitor";
        }
    }

    [Theory]
    [InlineData("""<config xmlns="gin"><repository><id>r</id><url>{media}/{platform}</url></repository><bundle><id>b</id><version>1</version></bundle></config>""", true)]
    [InlineData("""<config xmlns="gin"><bundle><id>b</id><version>1</version></bundle></config>""", false)]
    [InlineData("no xml", false), InlineData(null, false)]
    public void The_start_knows_whether_it_has_its_assets(string? config, bool works)
    {
        server.PutBundle("Android/b/1", ("a.txt", "Hello"u8.ToArray()));
        if (config != null) server.Put("assets.xml", config);
        Assert.Equal(works, Run(game.Game.Resolve<InitializeAssetManagerProcess>().Execute(FileServer.Url, "assets.xml", () => { })));
    }
}
