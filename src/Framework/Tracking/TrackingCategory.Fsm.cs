using System.Text.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Framework;

/// <summary>
/// While nothing may be sent, events are only stored. Otherwise two parts run side by side: one collects events until there are enough for
/// a batch or some time has passed, the other sends batches, with a pause after each.
/// </summary>
partial class TrackingCategory
{
    static readonly TimeSpan NetworkMonitorTime = TimeSpan.FromSeconds(30), SendDelay = TimeSpan.FromSeconds(5);

    readonly FsmEvent
        evRequest = new(nameof(evRequest)), evConditionsChanged = new(nameof(evConditionsChanged)),
        evNetQualityChanged = new(nameof(evNetQualityChanged)), evBufferFull = new(nameof(evBufferFull)),
        evSendStored = new(nameof(evSendStored));

    bool isSent;

    bool CanStoreMore => storage.Count + 1 < config.storageLimit;

    bool IsFulfilled => services.Network.Status.Value.IsOnline
        && services.LifeCycle.AppInFocus.Value
        && !(config.suspendInGamePlay && services.LifeCycle.AppInGamePlay.Value)
        && (config.minPingTime == 0 || services.Quality.Value.AveragePingTime.TotalMilliseconds < config.minPingTime);

    public override void DefineFsm(FsmEditor fsm)
    {
        var monitoring = fsm.State("Monitoring Network").Do(MonitorNetwork);
        fsm.Initial().Transition().Target(monitoring);

        var region = monitoring.Nest();
        var isFulfilled = region.Choice("Is fulfilled?");
        var (suspended, active) = (region.State("Suspended"), region.State("Active"));
        region.Initial().Transition().Target(isFulfilled);
        isFulfilled.Transition().Condition(() => IsFulfilled).Target(active);
        isFulfilled.Transition().Target(suspended);
        suspended.Events([evConditionsChanged, evNetQualityChanged]).Condition(() => IsFulfilled).Target(active);
        suspended.Event(evRequest).Condition(() => CanStoreMore).Effect(StoreRequest).Effect(storage.Save);
        suspended.Event(evRequest).Effect(DiscardRequest);
        active.Events([evConditionsChanged, evNetQualityChanged]).Condition(() => !IsFulfilled).Target(suspended);

        region = active.Nest();
        var (start, fork) = (region.State("Start"), region.Fork("Fork"));
        var (waitingRequest, hasStored) = (region.State("Waiting Request"), region.Choice("Has stored?"));
        region.Initial().Transition().Target(start);
        start.Transition().Target(fork);
        fork.Transition().Target(waitingRequest);
        fork.Transition().Target(hasStored);
        DefineCollecting(region, waitingRequest);
        DefineSending(region, hasStored);
    }

    void DefineCollecting(FsmEditor region, FsmState waitingRequest)
    {
        var buffering = region.State("Buffering").Do(cancellation => Wait(TimeSpan.FromMilliseconds(config.bufferTime), cancellation))
            .Exit(storage.Save);
        waitingRequest.Event(evRequest).Condition(() => CanStoreMore).Effect(StoreRequest).Target(buffering);
        waitingRequest.Event(evRequest).Effect(DiscardRequest);
        buffering.Event(evRequest).Condition(() => CanStoreMore).Effect(StoreRequest);
        buffering.Event(evRequest).Effect(DiscardRequest);
        buffering.Event(evBufferFull).Effect(evSendStored.Trigger).Target(waitingRequest);
        buffering.Transition().Effect(evSendStored.Trigger).Target(waitingRequest);
    }

    void DefineSending(FsmEditor region, FsmVertex hasStored)
    {
        var waitingSend = region.State("Waiting Send");
        var sending = region.State("Sending").Do(SendBatch);
        var wasSent = region.Choice("Was sent?");
        var delayingSend = region.State("Delaying Send").Do(cancellation => Wait(SendDelay, cancellation));
        var delayingRetry = region.State("Delaying Retry").Do(cancellation => Wait(TimeSpan.FromSeconds(retryDelay.Delay()), cancellation));
        hasStored.Transition().Condition(() => storage.Count > 0).Target(sending);
        hasStored.Transition().Target(waitingSend);
        waitingSend.Event(evSendStored).Target(hasStored);
        // A slow network doesn't interrupt a batch that is already being sent.
        sending.Event(evNetQualityChanged).DeferLastOnly();
        sending.Transition().Target(wasSent);
        wasSent.Transition().Condition(() => isSent).Effect(retryDelay.Reset).Target(delayingSend);
        wasSent.Transition().Target(delayingRetry);
        delayingSend.Transition().Target(hasStored);
        delayingRetry.Transition().Target(sending);
    }

    void StoreRequest(FsmArgs args)
    {
        storage.Add(args.Data<JsonObject>()!);
        if (storage.Count >= config.batchSize || !CanStoreMore) evBufferFull.Trigger();
    }

    async Task SendBatch(CancellationToken cancellation)
    {
        var (batch, time) = (storage.First(config.batchSize), Timestamp);
        foreach (var record in batch) record["event_delivery_timestamp"] = time;
        var body = batch is [var only] ? only.ToJsonString() : JsonSerializer.Serialize(batch);
        try
        {
            await services.Backend.MakeRequest(new(config.url!) { body = body, retries = 0, authenticate = authenticate }, cancellation);
            isSent = true;
        }
        catch (ResponseException error)
        {
            // The server can't read the events, or doesn't know who sends them. Sending them again wouldn't help, so they are dropped.
            isSent = error.StatusCode is 400 or 413 || !authenticate && error.StatusCode == 401;
            if (isSent) Log.Info($"The server refused {batch.Length} tracking events ({error.StatusCode})");
        }
        if (!isSent) return;
        storage.Remove(batch);
        storage.Save();
        OnHealthy();
    }

    async Task MonitorNetwork(CancellationToken cancellation)
    {
        while (true)
        {
            await Wait(NetworkMonitorTime, cancellation);
            evNetQualityChanged.Trigger();
        }
    }

    Task Wait(TimeSpan time, CancellationToken cancellation) => Task.Delay(time, services.Stage.Time, cancellation);
}
