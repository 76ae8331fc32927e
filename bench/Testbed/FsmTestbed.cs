namespace GinRummy.Testbed;

/// <summary>A statechart to try out. It is controlled with the buttons and sliders of its view.</summary>
abstract class FsmTestbed
{
    /// <summary>How much it logs, see <see cref="FsmTelemetry.LogLevel"/>.</summary>
    public virtual int LogLevel => 2;

    /// <summary>Events that the chart triggers itself. They get no button.</summary>
    public virtual IEnumerable<FsmEvent> InternalEvents => [];

    public FsmTestbedView View { get; internal set; } = null!;

    public abstract void DefineFsm(FsmEditor fsm);

    /// <summary>Called when the chart has been defined, to add more buttons and sliders.</summary>
    public virtual void Setup() { }
}
