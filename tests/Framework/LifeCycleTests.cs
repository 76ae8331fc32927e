using GinRummy.Engine;
using R3;

namespace GinRummy.Framework.Tests;

public class LifeCycleTests
{
    readonly TestStage test = new();
    readonly List<string> events = [];

    [Fact]
    public void The_services_hear_what_happens_to_the_program()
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
        Assert.Equal(["focus False, was True", "background", "focus True, was False", "foreground", "back", "playing True", "start", "quit"], events);
    }

    [Theory]
    [InlineData(DeviceKind.Handheld, 420, "phone"), InlineData(DeviceKind.Handheld, 300, "tablet")]
    [InlineData(DeviceKind.Desktop, 96, "browser"), InlineData(DeviceKind.Console, 96, "unknown")]
    public void A_device_is_named_by_its_kind_and_size(DeviceKind kind, float dotsPerInch, string name) =>
        Assert.Equal(name, TrackingUtility.GetDeviceType(kind, 1080, 1920, dotsPerInch));
}
