using R3;

namespace GinRummy.Game;

/// <summary>The player is signed in. If it is another player than before, a new game begins.</summary>
sealed record NewUserIdAction(string? userId) : Action;

/// <summary>Stores the player's id for texts, such as an email to support.</summary>
sealed class NewUserIdCommand(LocalizationService texts) : ICommand<NewUserIdAction>
{
    public void Execute(AppState state, NewUserIdAction action)
    {
        if (action.userId != null) texts.SetLocaleData(LocaleDataKeys.UserId, action.userId);
    }
}

/// <summary>Tells the game who is signed in.</summary>
sealed class AuthenticationServiceAdapter(Lazy<IAccountService> accounts, IEventStreamDispatcher events)
{
    IDisposable? subscription;

    public void Start()
    {
        if (subscription != null) return;
        if (accounts.Value.UserId.Value is { } known) Announce(known);
        subscription = accounts.Value.UserId.Observe().Subscribe(Announce);
    }

    /// <summary>Until the next start, the game doesn't hear who is signed in.</summary>
    public void Stop()
    {
        subscription?.Dispose();
        subscription = null;
    }

    void Announce(string? userId) => events.Enqueue(new NewUserIdAction(userId));
}
