namespace GinRummy.Testbed;

/// <summary>A statechart on trial. It is played with the buttons and sliders of its view.</summary>
abstract class FsmTestbed
{
    /// <summary>How much it tells, see <see cref="FsmTelemetry.LogLevel"/>.</summary>
    public virtual int LogLevel => 2;

    /// <summary>Events that the chart triggers by itself. They get no button.</summary>
    public virtual IEnumerable<FsmEvent> InternalEvents => [];

    public FsmTestbedView View { get; internal set; } = null!;

    public abstract void DefineFsm(FsmEditor fsm);

    /// <summary>Called when the chart is defined, for further buttons and sliders.</summary>
    public virtual void Setup() { }
}
