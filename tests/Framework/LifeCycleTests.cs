using R3;

namespace GinRummy.Framework.Tests;

public class LifeCycleTests
{
    readonly TestStage test = new();
    readonly List<string> events = [];

    [Fact]
    public void The_services_are_told_what_happens_to_the_program()
    {
        var host = new LifeCycleHost(test.Stage);
        host.AppInFocus.Observe().Subscribe(focus => events.Add($"focus {focus}, was {host.InFocus}"));
        host.AppInGamePlay.Observe().Subscribe(playing => events.Add($"playing {playing}"));
        host.OnEnterBackgroundEvent.AddListener(() => events.Add("background"));
        host.OnEnterForegroundEvent.AddListener(() => events.Add("foreground"));
        host.OnBackButtonEvent.AddListener(() => events.Add("back"));
        host.OnGamePlayStart.AddListener(() => events.Add("start"));
        host.OnQuitApplicationEvent.AddListener(() => events.Add("quit"));
        test.Frame();
        Assert.Empty(events);

        IWindowContent window = test.Stage;
        window.Minimised();
        test.Frame();
        window.Restored();
        test.Frame().PressKey(Key.Escape).PressKey(Key.Enter);
        test.Stage.Post(() => host.InGamePlay = host.InGamePlay = true);
        test.Frame();
        window.Closing();
        Assert.Equal(["focus False, was True", "background", "focus True, was False", "foreground", "back", "playing True", "start",
            "quit"], events);
    }

    [Fact]
    public void The_container_provides_all_shared_services()
    {
        var folder = Directory.CreateTempSubdirectory();
        using var services = Container.Build(test.Stage, bindings =>
        {
            FrameworkInstaller.Install(bindings);
            bindings.Instance(new Device(folder.FullName));
        }).Start();
        Assert.Same(services.Resolve<ILifeCycleEventSource>(), services.Resolve<IRoutineRunner>());
        Assert.NotSame(services.Resolve<IFsmLogger>(), services.Resolve<IFsmLogger>());
        Assert.NotSame(services.Resolve<IFrequencyFuse>(), services.Resolve<IFrequencyFuse>());
        Assert.Equal(test.Time.GetUtcNow().UtcDateTime, services.Resolve<DateTimeProvider>().UtcNow);
        Assert.NotNull(services.Resolve<WebRequests>());
        Assert.True(services.Resolve<ClientVersionService>().GetClientVersion() > 0);
        folder.Delete(recursive: true);
    }

    [Theory]
    [InlineData(DeviceKind.Handheld, 420, "phone"), InlineData(DeviceKind.Handheld, 300, "tablet")]
    [InlineData(DeviceKind.Desktop, 96, "browser"), InlineData(DeviceKind.Console, 96, "unknown")]
    public void A_device_is_named_by_its_kind_and_size(DeviceKind kind, float dotsPerInch, string name) =>
        Assert.Equal(name, TrackingUtility.GetDeviceType(kind, 1080, 1920, dotsPerInch));
}
