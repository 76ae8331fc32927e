using System.Net.Http.Json;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;

namespace GinRummy.PlayThrough.Tests;

public class DocumentTests
{
    /// <summary>The game's query and the server's answer are written separately; here they meet.</summary>
    [Fact]
    public async Task A_new_guest_gets_everything_that_the_first_evening_needs()
    {
        var errors = new List<string>();
        await using var server = await LocalServer.Start(new() { Errors = errors.Add });
        using var backend = new Backend(server.Address);
        await backend.SignIn();

        using var stage = new TestStage();
        var folder = Directory.CreateTempSubdirectory("gin-test");
        using var game = Container.Build(stage.Stage, bindings =>
        {
            GameInstaller.Install(bindings, new(Task.FromResult(server.Address)), new Engine.Device(folder.FullName));
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<ITrackingService>(new Silence());
        });
        game.Resolve<AppMapping>().Initialize();
        game.Resolve<Dispatcher>().Start();
        game.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live, server.Address);
        Assert.True(await game.Resolve<LoadUserDataProcess>().Execute());
        var (state, tables) = (game.Resolve<Dispatcher>().AppState, game.Resolve<TablesService>());

        Assert.Empty(errors);
        Assert.NotEmpty(state.userProfile!.serverUserId!);
        Assert.True(state.softCurrencyBalance > 0 && state.currentUserXpData!.levelXp > 0);
        Assert.Contains(tables.tableList!,
            table => table.id == tables.selectedTableId && !table.IsLocked() && table.entryFee <= state.softCurrencyBalance
            && table.clientConfigsPerVariant.Any(config => new GameVariant(config.variant) == state.selectedGameMode));
        Assert.Equal(Enum.GetValues<SuitcaseTier>().Reverse(),
            state.rewardsInfo!.Select(info => SuitcaseUtil.GetSuitcaseTier(info.baseName)));
        Assert.NotEmpty(state.locales!);
        Assert.NotNull(state.assetManagerConfigUrl);
        Assert.StartsWith(server.Address, state.urls!.media);
        Assert.Contains("home", state.bottomBarConfig!);

        // Every face and frame that the server names is drawn, but for the picture that a linked account would bring.
        string[] shown = [InventoryItemType.Avatar, InventoryItemType.AvatarFrame];
        Assert.All(shown.SelectMany(state.inventory!.GetItemsOf).Where(item => !AvatarHelper.IsFacebookAvatarItem(item)),
            item => Assert.True(stage.Stage.Pictures.Has(item.clientConfig[ItemProperties.Url]), item.name));
        Assert.All(shown, type => Assert.Single(state.inventory!.GetItemsOf(type), item => item.IsActive));
        game.Dispose();
        folder.Delete(true);
    }

    static readonly string Others = Path.Combine(AppContext.BaseDirectory, "assets", "server", "extra");

    public static TheoryData<string> Worlds => ["", .. Directory.EnumerateFiles(Others).Select(file => Path.GetFileName(file))];

    /// <summary>The server passes these settings on as they are written, and the game skips what it doesn't know.</summary>
    [Theory, MemberData(nameof(Worlds))]
    public void The_game_knows_all_that_the_settings_tell_it(string file)
    {
        using var world = new World(new() { SettingsFile = file == "" ? null : Path.Combine(Others, file) });
        var configuration = world.Configuration;
        // Clients ask for these two, but this one doesn't read them.
        Assert.True(configuration.Remove("win_streak") && configuration["clubs_client_config"]!.AsObject().Remove("mission"));
        configuration.Deserialize<VelloranConfiguration>(new JsonSerializerOptions
        {
            IncludeFields = true,
            Converters = { new JsonStringEnumConverter() },
            UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        });
        var known = typeof(ItemProperties).GetFields().Select(field => field.GetValue(null)).OfType<string>();
        Assert.Empty(world.Catalogue.Types.SelectMany(world.Catalogue.Of).SelectMany(item => item.ClientConfig.Keys).Except(known));
    }

    sealed class Backend(string address) : IGraphQlService, IDisposable
    {
        const string Social = "/social/rest/gin";

        readonly HttpClient http = new() { BaseAddress = new(address) };

        public async Task SignIn()
        {
            var answer = await http.PostAsJsonAsync(Social + "/auth/v1?guest_id=7",
                new { env = "ANDROID", deviceId = "marta", thirdPartyProvider = "NONE" });
            var token = JsonNode.Parse(await answer.Content.ReadAsStringAsync())!["token"]!["accessToken"]!;
            http.DefaultRequestHeaders.Authorization = new("Bearer", (string)token!);
        }

        public async Task<IResponse> MakePrivateRequest(object data, CancellationToken cancellation)
        {
            var answer = await http.PostAsync(Social + "/graphql", JsonContent.Create(data, data.GetType()), cancellation);
            return new Response(await answer.EnsureSuccessStatusCode().Content.ReadAsStringAsync(cancellation));
        }

        public Task<IResponse> MakePublicRequest(object data, CancellationToken cancellation) => throw new NotSupportedException();
        public Task<IResponse> MakePrivateRequest(string query, CancellationToken cancellation) => throw new NotSupportedException();
        public Task<IResponse> MakeRequest(object data, string url, CancellationToken cancellation) =>
            MakePrivateRequest(data, cancellation);
        public void MakePrivateRequest(object data, IRetryStrategy retryStrategy, Func<IResponse, bool> check) =>
            throw new NotSupportedException();
        public void Dispose() => http.Dispose();

        sealed record Response(string Data) : IResponse;
    }

    sealed class Silence : ITrackingService
    {
        public void Track(string eventName, int messageVersion, Dictionary<string, object?>? parameters) { }
        public void TrackDev(string eventName, Dictionary<string, object?>? parameters) { }
        public void TrackAnonymously(string eventName, Dictionary<string, object?>? parameters) { }
        public void Configure(TrackingConfig config) { }
        public void Activate() { }
        public void ActivateAnonymous() { }
    }
}
