namespace GinRummy.Game.Tests;

public class ConfigTests
{
    [Fact]
    public void Every_world_has_its_settings_and_its_server_can_be_replaced()
    {
        var events = new EventStream();
        var service = new RunTimeConfigService(events);
        foreach (var type in Enum.GetValues<RuntimeConfigType>())
        {
            service.Load(type, " ");
            Assert.Equal(type, service.ConfigType);
            Assert.NotEmpty(service.CurrentConfig.environmentName);
            Assert.Equal("http://localhost", service.CurrentConfig.baseUrl);
            Assert.Same(service.CurrentConfig, Assert.IsType<NewRunTimeConfigAction>(events.Dequeue()).runTimeConfig);
        }
        service.Load(RuntimeConfigType.Live, "http://localhost:1234");
        Assert.Equal(("http://localhost:1234", false), (service.CurrentConfig.baseUrl, service.CurrentConfig.allowDebug));
    }

    [Theory]
    [InlineData("play.example", "https://play.example")]
    [InlineData("http://play.example/", "https://play.example")]
    [InlineData("http://localhost:1234/", "http://localhost:1234")]
    public void Only_this_machine_is_reached_without_encryption(string entered, string server) =>
        Assert.Equal(server, new RunTimeConfig { baseUrl = entered }.Server);

    [Theory]
    [InlineData("http://localhost/", true), InlineData("http://localhost:1234", false)]
    public void The_server_that_comes_with_the_program_is_the_one_without_a_port(string entered, bool isOwn) =>
        Assert.Equal(isOwn, new RunTimeConfig { baseUrl = entered }.IsPlayedHere);

    [Fact]
    public async Task A_large_record_can_be_prepared() => await Json.Prepare<GraphQlReply<AllUserData>>();
}
