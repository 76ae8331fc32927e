using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;

namespace GinRummy.Game.Tests;

public sealed class AllScreensTests : IDisposable
{
    /// <summary>These want an answer, or show what the player has got. The back key leads out of all others.</summary>
    static readonly string[] WithoutBackKey =
    [
        SceneNames.Boot, SceneNames.DailyBonus, SceneNames.FacebookLogin, SceneNames.FacebookReauthenticate, SceneNames.PlayerMigration,
        PopupNames.AccountDeleted, PopupNames.BackendSelection, PopupNames.CollectionsOnboarding, PopupNames.CollectReferralReward,
        PopupNames.ErrorMessage, PopupNames.PersonalisedAds, PopupNames.QuestRewards, PopupNames.RewardedVideoDisplay,
    ];

    readonly TestStage test = new();
    readonly string folder = Directory.CreateTempSubdirectory("gin-test").FullName;

    public void Dispose()
    {
        test.Dispose();
        Directory.Delete(folder, true);
    }

    [Fact]
    public void Every_screen_opens_and_has_all_that_its_reducers_and_commands_need()
    {
        using var game = Container.Build(test.Stage, bindings =>
        {
            GameInstaller.Install(bindings, new(Task.FromResult("")), new Device(folder));
            // The screens for testers have to open too.
            DebuggingInstaller.Install(bindings);
        });
        game.Resolve<Screens>().Initialize();
        game.Resolve<AppMapping>().Initialize();
        AssertComplete("The game", game);
        var (texts, unknown, withoutBackKey) = (game.Resolve<LocalizationService>(), new List<string>(), new List<string>());
        texts.LoadAppLocale("en-US");
        game.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live, "http://127.0.0.1");
        foreach (var (name, _, _) in game.Resolve<IEnumerable<ScreenEntry>>())
        {
            test.Stage.Scenes.Load(name);
            test.PlayUntil(() => test.Stage.Scenes[name] != null);
            var context = test.Stage.Scenes[name]!.Find<Context>()!;
            context.Run();
            AssertComplete(name, context.Container!);
            unknown.AddRange(UnknownKeys(test.Stage.Scenes[name]!));
            if (!context.Container!.Resolve<DispatcherConfig>().Knows(new BackButtonAction())) withoutBackKey.Add(name);
        }
        Assert.Empty(unknown);
        // The server's settings name some of them.
        var adverts = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "assets/server/adverts.json"));
        Assert.All(Regex.Matches(adverts, @"""(?:from|to)"": ""(\w+)"""), scene => Assert.True(test.Stage.Scenes.Knows(scene.Groups[1].Value)));
        Assert.Equal(WithoutBackKey.Order(), withoutBackKey.Order());

        // Other words are names, or English for testers. A key that ends with a dot lacks what the screen is about.
        IEnumerable<string> UnknownKeys(Scene scene) =>
            from text in scene.Roots.SelectMany(root => root.All<LocaleText>())
            where Regex.IsMatch(text.xmlKey, @"^\w+(\.\w+)+$") && !texts.HasContent(text.xmlKey)
            select $"{scene.Name}, {text.Object.Path}: \"{text.xmlKey}\" is no key of a text in assets/locale";
    }

    /// <summary>Every screen builds on Foundation, so Foundation must know none of them.</summary>
    [Fact]
    public void The_foundation_names_no_feature()
    {
        var source = Path.GetFullPath(Path.Combine(ThisFile(), "../../../../src/Game")).Replace('\\', '/');
        var files = Directory.EnumerateFiles(source, "*.cs", SearchOption.AllDirectories).Select(file => file.Replace('\\', '/'))
            .Where(file => !file.Contains("/obj/")).ToLookup(file => file.StartsWith(source + "/Foundation/"), File.ReadAllText);
        // A member may have the same name as a type elsewhere.
        var members = files[true].SelectMany(text => Regex.Matches(text, @"(?<=[\w?>\]] )(?<!(?:new|is) )[A-Z]\w+(?= [{=])"))
            .Select(member => member.Value);
        var own = files[true].SelectMany(Declared).Concat(members).ToHashSet();
        var others = files[false].SelectMany(Declared).Where(name => !own.Contains(name)).ToHashSet();
        var named = files[true].SelectMany(text => Regex.Matches(Regex.Replace(text, @"//.*|""[^""\n]*""", ""), @"(?<![.\w])[A-Z]\w+"));
        Assert.Empty(named.Select(word => word.Value).Where(others.Contains).Distinct());

        static IEnumerable<string> Declared(string text) =>
            Regex.Matches(text, @"^(?:[a-z]+ )*(?:class|record|struct|interface|enum) (\w+)", RegexOptions.Multiline)
                .Select(type => type.Groups[1].Value);

        static string ThisFile([CallerFilePath] string path = "") => path;
    }

    static void AssertComplete(string name, Container services)
    {
        var kinds = services.Resolve<DispatcherConfig>().Kinds.ToList();
        Assert.NotEmpty(kinds);
        foreach (var kind in kinds)
            if (Record.Exception(() => services.Resolve(kind)) is { } error)
                Assert.Fail($"{name} can't make {kind.Name}: {error.GetBaseException().Message}");
    }
}
