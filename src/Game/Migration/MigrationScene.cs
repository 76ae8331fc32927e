using System.Runtime.CompilerServices;

namespace GinRummy.Game;

/// <summary>Welcomes a player of our other card game, and brings along what they own there.</summary>
sealed class MigrationScene : SceneScreen<MigrationView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, MigrationSceneReadyCommand>()
        .AddCommand<MigrationCopyDataTriggeredAction, MigrationCommand>()
        .AddCommand<MigrationSkipAction, MigrationCommand>()
        .AddCommand<MigrationCompleteAction, MigrationCompleteCommand>()
        .AddCommand<MigrationCloseAction, MigrationCloseCommand>()
        .AddCommand<MigrationErrorConfirmedAction, LeaveMigrationCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.Single<MigrationWait>();
        bindings.Single<MigrationExit>();
    }
}

/// <summary>The player wants to bring everything along.</summary>
sealed record MigrationCopyDataTriggeredAction : Action;

/// <summary>The player wants to start from scratch, and has confirmed it.</summary>
sealed record MigrationSkipAction : Action;

/// <summary>The move is over, and its outcome can be shown.</summary>
/// <param name="cardback">The card back that came along, if there was one.</param>
sealed record MigrationCompleteAction(bool isSkipped, string? cardback = null) : Action;

/// <summary>The player has seen how the move ended.</summary>
sealed record MigrationCloseAction(bool isSkipped) : Action;

/// <summary>The player has read why the move has failed. They may be elsewhere by then.</summary>
sealed record MigrationErrorConfirmedAction : Action, IMayGoUnheard;

partial record AppError
{
    /// <summary>
    /// The errors of the move: it isn't known who the player is in our other game, the server refuses the move, or it is too late. An account
    /// that the player links on the way may also have been used before.
    /// </summary>
    public static readonly AppError
        NoKelUser = OfMigration(), RegisterFailed = OfMigration(), MigrationDenied = OfMigration(),
        FacebookAccountMigrationDenied = OfMigration(), DataMigrationFailed = OfMigration();

    static AppError OfMigration([CallerMemberName] string name = "") =>
        new(name) { Confirmed = new MigrationErrorConfirmedAction() };
}

/// <summary>
/// Resumes the move where it stopped. Whoever has already chosen isn't asked again, nor is whoever comes back with a linked account. They
/// know how to play, so the first game counts as played.
/// </summary>
sealed class MigrationSceneReadyCommand(
    UserMigrationService migration, MigrationProcess process, MigrationWait wait, MigrationView view, OnboardingService onboarding,
    LocalizationService texts, ITrackingService tracking, LeanplumService marketing, IEventStreamDispatcher events)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.MoverIsNew, onboarding.IsFtueActive() && state.currentUserXpData?.currentXpLevel == 1);
        onboarding.SetFTUETutorialFinished();
        if (process.IsUnderWay || migration.IsInProgress) wait.For(process.Resume()).Forget();
        else if (migration.UnseenCardback is { } cardback) events.Enqueue(new MigrationCompleteAction(isSkipped: false, cardback));
        else if (!migration.IsPossible) Refuse(HasLinked(state) ? AppError.FacebookAccountMigrationDenied : AppError.MigrationDenied);
        else if (HasLinked(state)) wait.For(process.Begin(skips: false)).Forget();
        else
        {
            view.ShowOffer(canLink: AccountLinking.IsOpen(state));
            tracking.Track("Migration_Start", 1,
                new() { ["migration_trigger"] = migration.IsUserNamedByServer ? "facebook_connect" : "deeplink" });
            marketing.Track("Client_User_Migration");
        }
    }

    /// <summary>Whether the player has just linked an account, and comes back to go on.</summary>
    static bool HasLinked(AppState state) =>
        state is { previousScene: SceneNames.FacebookLogin, thirdPartyLoginEntryPoint: ThirdPartyConnectEntryPoint.Migration }
        && state.thirdPartyConnections.HasFlag(ThirdPartyConnectFlags.Facebook);

    /// <summary>This player has already moved. The code that came with the link mustn't wait on the device for the next one.</summary>
    void Refuse(AppError error)
    {
        if (migration.IsStatusKnown) migration.ForgetUser();
        events.Enqueue(new ShowGenericErrorAction(error));
    }
}

sealed class MigrationCommand(MigrationProcess process, MigrationWait wait, ITrackingService tracking)
    : ICommand<MigrationCopyDataTriggeredAction>, ICommand<MigrationSkipAction>
{
    public void Execute(AppState state, MigrationCopyDataTriggeredAction action)
    {
        tracking.Track("Migration_010_Initiate_Migration", 1, null);
        wait.For(process.Begin(skips: false)).Forget();
    }

    public void Execute(AppState state, MigrationSkipAction action)
    {
        tracking.Track("Migration_Confirm_No_Migration", 1, null);
        wait.For(process.Begin(skips: true)).Forget();
    }
}

/// <summary>
/// Has the server copy what the player owns, or leave it where it is. If this is interrupted, the next start
/// resumes it, until the player has seen the outcome.
/// </summary>
sealed class MigrationProcess(
    UserMigrationService migration, LoadUserDataProcess userData, Mutations mutations, Toasts toasts, Stage stage,
    IEventStreamDispatcher events)
{
    const string Wish = "move to this game";

    public bool IsUnderWay => mutations.IsUnderWay(Wish);

    /// <summary>The player starts from scratch, and nothing is carried over.</summary>
    public bool StartsFresh { get; private set; }

    public Task Begin(bool skips) => Run(() => Move(skips));
    public Task Resume() => Run(Copy);

    /// <summary>If a move is under way, it goes on, whatever the player wants now.</summary>
    Task Run(Func<Task<Action>> move) => mutations.Once(Wish, async () =>
    {
        var outcome = await move();
        // Whoever has stopped waiting may be playing by now, and isn't held up by a popup.
        if (outcome is ShowGenericErrorAction && stage.Scenes[SceneNames.PlayerMigration] is not { IsLeft: false })
            toasts.Tell("patience.refused", Toast.LongSeconds);
        else events.Enqueue(outcome);
    });

    /// <returns>The action that shows the outcome.</returns>
    async Task<Action> Move(bool skips)
    {
        StartsFresh = skips;
        if (migration.userId == null)
        {
            Log.Warn("Trying to migrate null kel User");
            return new ShowGenericErrorAction(AppError.NoKelUser);
        }
        if (!await migration.Register())
            return new ShowGenericErrorAction(migration.userId == null ? AppError.MigrationDenied : AppError.RegisterFailed);
        await migration.SetProgress(skips ? MigrationProgress.Skipped : MigrationProgress.Registered);
        if (!skips) return await Copy();
        await migration.Skip();
        return new MigrationCompleteAction(isSkipped: true);
    }

    async Task<Action> Copy()
    {
        if (await migration.Copy() is not { } goods) return new ShowGenericErrorAction(AppError.DataMigrationFailed);
        await migration.SetProgress(MigrationProgress.Of(goods));
        // The new name, the chips and the card back come with the player's document.
        await userData.Reload();
        return new MigrationCompleteAction(isSkipped: false, migration.UnseenCardback);
    }
}

/// <summary>
/// Shows a spinner until the server has moved everything. If that takes too long, the player can go on, and gets their things later.
/// </summary>
sealed class MigrationWait(
    MigrationView view, MigrationProcess process, MigrationExit exit, AnswerTimeout timeout, AudioManager audio, Dispatcher dispatcher)
{
    public async Task For(Task work)
    {
        view.ShowWork(process.StartsFresh);
        if (!process.StartsFresh) audio.MuteMusic();
        try { await timeout.For(work); }
        catch (OperationCanceledException) { exit.Leave(); }
        finally
        {
            if (!dispatcher.AppState.musicMuted) audio.UnMuteMusic();
        }
    }
}

sealed class MigrationCompleteCommand(
    MigrationView view, InventoryService inventory, OnboardingService onboarding, LocalizationService texts)
    : ICommand<MigrationCompleteAction>
{
    public void Execute(AppState state, MigrationCompleteAction action)
    {
        texts.SetLocaleData((LocaleDataKeys.MoverName, state.userProfile?.name), (LocaleDataKeys.MoverChips, state.softCurrencyBalance),
            (LocaleDataKeys.MoverGetsPresent, onboarding.IsFtueActive()));
        view.ShowPlayer(state.userProfile?.name ?? "", AvatarHelper.GetProfileUrls(inventory));
        if (action.isSkipped) view.ShowNewStart();
        else
        {
            var cards = ItemProperties.PictureOf(inventory.GetItem(action.cardback), isLarge: true);
            view.ShowGoods(state.softCurrencyBalance, cards).Forget();
        }
    }
}

sealed class MigrationCloseCommand(
    UserMigrationService migration, OnboardingService onboarding, ITrackingService tracking, MigrationExit exit)
    : ICommand<MigrationCloseAction>
{
    public void Execute(AppState state, MigrationCloseAction action)
    {
        tracking.Track("Migration_Finish", 1, new() { ["migration_variant"] = action.isSkipped ? "new_profile" : "migrate_user_data" });
        migration.SetProgress(MigrationProgress.Done).Forget();
        migration.ForgetUser();
        if (onboarding.IsFtueActive()) tracking.Track("FTUE_Start", 1, new() { ["FTUE_version"] = 3 });
        exit.Leave();
    }
}

/// <summary>Leaves the move after an error. The next start of the game offers it again.</summary>
sealed class LeaveMigrationCommand(MigrationExit exit) : ICommand<MigrationErrorConfirmedAction>
{
    public void Execute(AppState state, MigrationErrorConfirmedAction action) => exit.Leave();
}

/// <summary>Leads from the move to home, or new players to their introduction.</summary>
sealed class MigrationExit(OnboardingService onboarding, SceneService scenes)
{
    public void Leave() => scenes.Open(onboarding.IsFtueActive() ? SceneNames.HomeOnboarding : SceneNames.Home, addToHistory: false);
}

partial class LocaleDataKeys
{
    public const string
        // Despite its name, this is true for newcomers.
        MoverIsNew = "migration.user.hasProgress",
        MoverName = "migration.playerName",
        MoverChips = "migration.chipBalance",
        MoverGetsPresent = "welcomeBonusAvailable",
        MoverStep = "migration.onboarding.speechBubble.step";
}
