using R3;

namespace GinRummy.Framework;

/// <summary>
/// Keeps the player signed in: gets a token as soon as there is a network, lends it to every call that needs one, renews it before it
/// expires, and replaces it when the server refuses it. On the next start the game continues with the same token.
/// </summary>
sealed partial class AuthenticationService(
    IFsmLogger logger, TokenRequests requests, IAuthenticationStorage storage, IServerTimeService serverTime, INetworkStatusService network,
    ITrackingService tracking, ClientVersionService version, Device device, Stage stage)
    : SupervisedFsmService(logger), IAuthenticationService, ITokenService, IAccountService
{
    readonly ObservableProperty<string?> userId = new(null, stage.Context);
    readonly List<Loan> loans = [];
    readonly List<ForcedRefresh> forcedRefreshes = [];
    IToken? currentToken;
    IDisposable? subscription;

    public IObservableProperty<string?> UserId => userId;

    public Observable<IAuthentication> Authenticate() => Observable.Create<IAuthentication>(borrower =>
    {
        var loan = new Loan(this, borrower);
        evAssignToken.Trigger(loan);
        return Disposable.Create(loan.End);
    });

    public Task RefreshToken(bool forceAccountLinking)
    {
        var request = new ForcedRefresh(forceAccountLinking);
        evForceRefresh.Trigger(request);
        return request.Task;
    }

    public Task<bool> HasAccount() => requests.HasAccount();

    public override void Initialize()
    {
        base.Initialize();
        subscription = network.Status.Observe().Subscribe(status => (status.IsOnline ? evOnline : evOffline).Trigger());
    }

    public override void Dispose()
    {
        subscription?.Dispose();
        base.Dispose();
    }

    /// <summary>Hands over the token in the next frame, so that the borrower's own code doesn't run within the statechart.</summary>
    void Deliver(Loan loan, Observer<IAuthentication> borrower) => stage.Post(() => borrower.OnNext(loan));

    void SetUserId(string? id)
    {
        if (userId.Value != id) userId.OnNext(id);
    }

    void Reject(Loan refused)
    {
        tracking.TrackAnonymously("Error_Tracking", new()
        {
            ["type"] = "Warning",
            ["message"] = "Token rejected",
            ["device_model"] = device.Model,
            ["app_version"] = device.AppVersion,
            ["platform"] = TrackingUtility.GetPlatform(),
            ["src"] = Log.Place(),
        });
        evTokenRejected.Trigger(refused);
        // Other calls that hold this token, or an older one, need a new one too.
        foreach (var loan in loans.FindAll(loan => loan.Token == refused.Token || loan.Token != currentToken)) loan.Expire();
    }

    /// <summary>The current token, on loan to one call.</summary>
    sealed class Loan(AuthenticationService lender, Observer<IAuthentication> borrower) : IAuthentication, IRejectedAuthentication
    {
        TaskCompletionSource<IRejectedAuthentication> refusal = new();
        bool isOver;

        public IToken Token { get; private set; } = null!;
        public Task<IRejectedAuthentication> WhenRejected => refusal.Task;

        public void Assign(IToken token)
        {
            if (isOver) return;
            (Token, refusal) = (token, new(TaskCreationOptions.RunContinuationsAsynchronously));
            lender.loans.Add(this);
            lender.Deliver(this, borrower);
        }

        public void SetCompleted()
        {
            if (isOver) return;
            End();
            borrower.OnCompleted();
        }

        public void SetRejected()
        {
            if (!isOver) lender.Reject(this);
        }

        public void Expire()
        {
            lender.loans.Remove(this);
            refusal.TrySetResult(this);
        }

        public void Retry()
        {
            if (!refusal.Task.IsCompleted) return;
            refusal = new();
            lender.evAssignToken.Trigger(this);
        }

        public void End()
        {
            isOver = true;
            lender.loans.Remove(this);
        }
    }

    sealed class ForcedRefresh(bool forceAccountLinking) : TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously)
    {
        public bool ForceAccountLinking => forceAccountLinking;
    }
}
