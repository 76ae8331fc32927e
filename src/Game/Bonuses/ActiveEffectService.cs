namespace GinRummy.Game;

/// <summary>Effects have started, ended or been renewed.</summary>
sealed record ActiveEffectsChangedAction : Action, IMayGoUnheard;

/// <summary>A temporary effect that the player has, with its entry in the server's configuration.</summary>
/// <param name="nextClaimingTs">When it brings its next present; null: it brings no more. In Unix seconds, as is expireTs.</param>
sealed record ActiveEffect(string type, string id, long expireTs, long? nextClaimingTs, ActiveEffectConfigDTO config)
{
    /// <summary>The end of the countdown that the player sees.</summary>
    public long? DisplayTs => config.properties.GetValueOrDefault("displayedTime") == "nextClaimingTs" ? nextClaimingTs : expireTs;

    public bool HasValue(string parameter, string value) =>
        config.properties.GetValueOrDefault(parameter) == value
            || config.arrayProperties.GetValueOrDefault(parameter)?.Contains(value) == true;

    /// <summary>The effect brings presents that the player has to collect.</summary>
    public bool IsCollectable => HasValue("actions", "collect");
}

/// <summary>Knows the player's current effects. There are none until the player's document has been loaded.</summary>
sealed class ActiveEffectService(Queries queries, IServerTimeService serverTime, TimerService timers, IEventStreamDispatcher events)
{
    static readonly Query<EffectsData> Query = Document.Query<EffectsData>("activeEffects");

    /// <summary>A time above this is in milliseconds: some answers use those where others use seconds.</summary>
    const long MostSeconds = 100_000_000_000;

    readonly Reload reload = new();
    ActiveEffectConfigDTO[] config = [];
    TimerTask? timer;

    public IReadOnlyList<ActiveEffect> All { get; private set; } = [];

    public long Now => (long)serverTime.Now;

    public void SetData(ActiveEffectsDTO[]? effects, ActiveEffectsConfigDTO? configuration)
    {
        config = configuration?.effects ?? [];
        SetData(effects);
    }

    void SetData(ActiveEffectsDTO[]? effects) => Replace([.. (effects ?? []).Select(effect =>
    {
        var id = effect.effectData?.bonusId ?? effect.effectType;
        var look = Array.Find(config, entry => entry.properties.GetValueOrDefault("id") == id) ?? new([], []);
        return new ActiveEffect(effect.effectType, id, effect.expireTs, ToSeconds(effect.effectData?.nextClaimingTs), look);
    })]);

    static long? ToSeconds(long? time) => time > MostSeconds ? time / 1000 : time;

    /// <summary>The first effect with this value, even if it has expired.</summary>
    public ActiveEffect? GetEffectWithValue(string parameter, string value) =>
        All.FirstOrDefault(effect => effect.HasValue(parameter, value));

    public bool EffectWithValueActive(string parameter, string value) => IsEffectActive(GetEffectWithValue(parameter, value));

    /// <summary>The first effect of this type, even if it has expired.</summary>
    public ActiveEffect? GetActiveEffect(string type) => All.FirstOrDefault(effect => effect.type == type);

    public ActiveEffect? GetEffectWithId(string id) => All.FirstOrDefault(effect => effect.id == id);

    /// <summary>The effects whose configuration says anything about this.</summary>
    public IEnumerable<ActiveEffect> GetEffectsWithParameter(string parameter) =>
        All.Where(effect => effect.config.properties.ContainsKey(parameter) || effect.config.arrayProperties.ContainsKey(parameter));

    /// <summary>The time to which an effect of this type counts down. Null: there is none.</summary>
    public long? GetNextActiveTime(string type) => GetActiveEffect(type)?.DisplayTs;

    public bool IsEffectActive(ActiveEffect? effect) => effect is { DisplayTs: not null } && effect.expireTs > Now;

    /// <summary>Notes when an effect brings its next present.</summary>
    public void SetNextClaimingTs(string id, long? time) =>
        Replace([.. All.Select(effect => effect.id == id ? effect with { nextClaimingTs = ToSeconds(time) } : effect)]);

    /// <summary>Asks the server for the effects until it answers.</summary>
    public Task Update() => reload.Run(async () =>
    {
        try { SetData(await queries.Insist(new(Query), (EffectsData data) => data.me?.activeEffects, "UpdateEffectsData")); }
        catch (ResponseException) { }
    });

    void Replace(ActiveEffect[] effects)
    {
        All = effects;
        Watch();
        events.Enqueue(new ActiveEffectsChangedAction());
    }

    /// <summary>Sets the timer that removes the next effect when it expires.</summary>
    void Watch()
    {
        timers.Stop(timer);
        timer = null;
        if (All.Count == 0) return;
        var left = All.Min(effect => effect.expireTs) - serverTime.Now;
        timer = timers.StartTimer(Math.Max(0, (float)left), () => Replace([.. All.Where(effect => effect.expireTs > Now)]));
    }

    sealed record EffectsData(EffectsOwner? me);

    sealed record EffectsOwner(ActiveEffectsDTO[]? activeEffects);
}
