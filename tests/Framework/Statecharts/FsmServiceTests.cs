/*
 * Checks how a supervised state chart recovers from faults and how services run inside a state of
 * another chart. Service throws or reports its health from the effects of its events, so after
 * Initialize a test drives it by triggers alone. Its counters and the lines kept by Logger then
 * show what the supervision did. Part is a plain service that ends on its own event, for the test
 * that runs two at once.
 */
namespace GinRummy.Framework.Tests;

public sealed class FsmServiceTests
{
    readonly Logger logger = new();

    [Fact]
    public void An_unhealthy_service_is_restarted_ten_times_and_then_stays_stopped()
    {
        var service = new Service(logger);
        service.Initialize();
        // Three faults come before Mend and are restarted. Mend clears the count, so of the next
        // eleven ten are restarted and the last is fatal: 3 + 10 = 13 restarts and one fatal
        // error.
        for (var i = 0; i < 3; i++) Break(service);
        service.Mend.Trigger();
        for (var i = 0; i < 11; i++) Break(service);

        Assert.Equal((13, 1), (service.Restarts, service.FatalErrors));
        Assert.False(service.Fsm.Started);
        Assert.Equal("FsmServiceTests is attached", logger.Lines[0]);
        Assert.Equal(13, logger.Lines.Count(line => line == "Error FSM is restarted due to the exception: broken"));
        Assert.Equal("Error FSM is terminated due to the exception: broken", logger.Lines[^1]);
    }

    [Fact]
    public void Logs_more_after_a_fault_until_it_has_been_healthy_for_a_while()
    {
        var service = new Service(logger);
        service.Initialize();
        service.Hurt.Trigger();
        // Four healthy reports leave the level at 2 and the fifth returns it to -1. 'hurt' has no
        // trigger line, because the level rises during its effect, after the trigger was taken.
        for (var i = 0; i < 5; i++)
        {
            Assert.Equal(2, service.Fsm.Telemetry.LogLevel);
            service.Mend.Trigger();
        }
        Assert.Equal(-1, service.Fsm.Telemetry.LogLevel);
        Assert.Matches(@"^Warn FSM service is flagged as faulty by: 'FsmServiceTests.cs:\d+'$", logger.Lines[1]);
        Assert.Matches(@"^Info \[ #\d+ \] \[ TRIGGER \]  'mend'$", logger.Lines[2]);
        Assert.Single(logger.Lines, line => line.StartsWith("Info FSM service is flagged as healthy by: "));
    }

    [Fact]
    public void Several_services_run_side_by_side_within_a_state()
    {
        var (first, second) = (new Part("first"), new Part("second"));
        var log = new List<string>();
        var fsm = new Fsm(top =>
        {
            var both = top.State("Both");
            both.Run(first, second);
            both.Transition().Target(top.State("End").Entry(() => log.Add("end")));
            top.Initial().Transition().Target(both);
        });
        fsm.Start();
        // Both completes when the two services have reached their final vertices, so the end of
        // one leaves the log empty.
        first.End.Trigger();
        Assert.Empty(log);
        second.End.Trigger();
        Assert.Equal(["end"], log);
        Assert.Throws<InvalidOperationException>(() => new Fsm(top => top.State("Both").Run(first, first)));
    }

    /// <summary>
    /// The error reaches the caller of Trigger even when the service restarts itself, so each fault
    /// has to be caught here.
    /// </summary>
    static void Break(Service service) => Assert.Throws<ArithmeticException>(service.Break.Trigger);

    sealed class Service(IFsmLogger logger) : SupervisedFsmService(logger)
    {
        public FsmEvent Break { get; } = new("break");
        public FsmEvent Hurt { get; } = new("hurt");
        public FsmEvent Mend { get; } = new("mend");
        public int Restarts { get; private set; }
        public int FatalErrors { get; private set; }

        public override void DefineFsm(FsmEditor fsm)
        {
            var state = fsm.State("State");
            fsm.Initial().Transition().Target(state);
            state.Event(Break).Effect(() => throw new ArithmeticException("broken"));
            state.Event(Hurt).Effect(() => OnFaulty());
            state.Event(Mend).Effect(() => OnHealthy());
        }

        protected override void OnBeforeRestart() => Restarts++;
        protected override void OnFatalError(Exception? error) => FatalErrors++;
    }

    sealed class Part(string name) : IFsmService
    {
        public FsmEvent End { get; } = new(name);

        public void DefineFsm(FsmEditor fsm)
        {
            var state = fsm.State("State");
            fsm.Initial().Transition().Target(state);
            state.Event(End).Target(fsm.Final());
        }
    }

    sealed class Logger : IFsmLogger
    {
        public List<string> Lines { get; } = [];

        /// <summary>
        /// Drops the folder and extension, so the expected line doesn't depend on where the sources
        /// were built.
        /// </summary>
        public void Attach(string sourceFilePath, int sourceLineNumber) =>
            Lines.Add($"{Path.GetFileNameWithoutExtension(sourceFilePath)} is attached");
        public void Log(LogLevel level, string message, Exception? error) => Lines.Add($"{level} {message}");
    }
}
