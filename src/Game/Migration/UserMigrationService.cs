namespace GinRummy.Game;

/// <summary>Knows whether the player comes from our other card game, and how far the move has come. The server does the moving.</summary>
sealed class UserMigrationService(Mutations mutations, ILocalStorage storage, ITrackingService tracking)
{
    static readonly Mutation<CopiedData> CopyData = $$"""mutation {migrateData {status goodsUpdates { {{GoodsUpdate.Fields}} } } }""";

    /// <summary>The code that came with a link, until the server has been told.</summary>
    static readonly Setting<string?> Code = new("migrationCode") { IsSecret = true };

    MigrationUserStatus status = new();
    string? user;
    Task<bool>? registration;

    /// <summary>Who the player is in the other game: their id there, or the code that came with a link, whichever came last.</summary>
    public string? userId => user ?? storage.Get(Code);

    /// <summary>The server itself has told us who that is, so no link is needed.</summary>
    public bool IsUserNamedByServer { get; private set; }

    public void SetStatus(MigrationUserStatus news) => status = news;

    public void SetUser(string? id, bool isNamedByServer = false)
    {
        if (string.IsNullOrWhiteSpace(id)) return;
        (user, IsUserNamedByServer, registration) = (id, isNamedByServer, id == userId ? registration : null);
        storage.Set(Code, isNamedByServer ? null : id);
    }

    public void ForgetUser()
    {
        user = null;
        storage.Set(Code, null);
    }

    public bool IsStatusKnown => status.status != null;
    public bool IsPossible => status.status is "NOT_NEEDED" or "IN_PROGRESS";
    public bool IsInProgress => status.status == "IN_PROGRESS" || status.progress == MigrationProgress.Registered;

    /// <summary>The name of the card back that came along, if everything has been copied but the player hasn't seen it yet.</summary>
    public string? UnseenCardback => status.progress?.StartsWith(MigrationProgress.Reward, StringComparison.Ordinal) == true
        ? status.progress[MigrationProgress.Reward.Length..] : null;

    /// <summary>Whether the game should start with the move.</summary>
    public bool IsDue => IsInProgress || UnseenCardback != null || userId != null && IsPossible;

    /// <summary>Tells the server once who the player is in our other game. A call that failed or was refused can be repeated.</summary>
    /// <returns>Whether the server agrees. If it refuses, the player's id or code is forgotten.</returns>
    public Task<bool> Register() =>
        registration is null or { IsCompletedSuccessfully: true, Result: false } ? registration = TellServer() : registration;

    async Task<bool> TellServer()
    {
        var (id, source) = (userId, IsUserNamedByServer ? "facebook" : "deeplink");
        tracking.Track("Migration_Register", 1, new() { ["kelUserId"] = IsUserNamedByServer ? id : null });
        const string Mutation =
            "mutation($userId:String, $userIdSource:String){registerMigration(kelUserId:$userId, kelUserIdSource:$userIdSource){status }}";
        var answer =
            await Ask("RegisterMigration", new(Mutation, new { userId = id, userIdSource = source }), data => data.registerMigration);
        var agrees = answer is { status: "NOT_NEEDED" or "IN_PROGRESS" };
        if (agrees) storage.Set(Code, null);
        else if (answer != null)
        {
            Log.Warn($"Migration not possible! Status: {answer.status}");
            ForgetUser();
        }
        return agrees;
    }

    /// <param name="progress">One of <see cref="MigrationProgress"/>.</param>
    public async Task SetProgress(string progress)
    {
        const string Mutation = "mutation($progress:String) {updateMigrationProgress(value:$progress) {status progress }}";
        if (await Ask("UpdateMigrationStatus", new(Mutation, new { progress }), data => data.updateMigrationProgress) is { } answer)
            SetStatus(answer);
    }

    public async Task Skip()
    {
        if (await Ask("SkipMigration", new("mutation {skipMigration {status }}"), data => data.skipMigration) is { } answer)
            SetStatus(answer);
    }

    /// <returns>What came along; null: nothing did.</returns>
    public async Task<List<GoodsUpdate>?> Copy()
    {
        CopiedData answer;
        try { answer = await mutations.Ask(CopyData, copied => copied.status == null ? null : copied, name: "MigrateData"); }
        catch (ResponseException) { return null; }
        SetStatus(new(answer.status));
        switch (answer.status)
        {
            // What went wrong now may go well at the next start.
            case "ERROR": return null;
            // There is nothing to bring along, so the next start mustn't try again.
            case "DISABLED" or "USER_NOT_FOUND" or "NO_MIGRATION_DATA_FOUND" or "ALREADY_MIGRATED":
                ForgetUser();
                await SetProgress(MigrationProgress.None);
                return null;
            default: return answer.goodsUpdates;
        }
    }

    async Task<MigrationUserStatus?> Ask(string name, GraphQlRequest question, Func<Answer, MigrationUserStatus?> part)
    {
        try { return await mutations.Ask(question, (Answer data) => part(data) is { status: not null } answer ? answer : null, name); }
        catch (ResponseException) { return null; }
    }

    sealed record Answer(
        MigrationUserStatus? registerMigration = null, MigrationUserStatus? updateMigrationProgress = null,
        MigrationUserStatus? skipMigration = null);

    sealed record CopiedData(string? status = null) { public List<GoodsUpdate> goodsUpdates = []; }
}

/// <summary>How far the player has come, as the server remembers it for us.</summary>
static class MigrationProgress
{
    public const string
        None = "none",
        // What the player owns there hasn't been copied yet.
        Registered = "registered",
        // Everything has been copied, but the player hasn't seen it yet. The name of the card back that came along follows.
        Reward = "reward:",
        Skipped = "skipped", Done = "done";

    /// <summary>
    /// The progress after the copy. It names only the card back, to show it at the next start if the player hasn't seen it yet.
    /// </summary>
    public static string Of(List<GoodsUpdate> goods) =>
        goods.Find(good => good.item.type == InventoryItemType.CardBack) is { } cards ? Reward + cards.item.name : "Error";
}
