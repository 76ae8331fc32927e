using System.Text.Json;
using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Game.Tests;

public sealed class NotificationTests : IDisposable
{
    readonly Notifications service = new();
    readonly EventStream events = new();
    readonly GameStage game = new(bindings =>
    {
        InventoryInstaller.Install(bindings);
        RewardsInstaller.Install(bindings);
        MatchInstaller.Install(bindings);
        MissionsInstaller.Install(bindings);
        LeaguesInstaller.Install(bindings);
        SocialInstaller.Install(bindings);
        InboxInstaller.Install(bindings);
        bindings.Instance<IBackendService>(new FakeBackend());
    });

    public NotificationTests()
    {
        var adapter = new NotificationServiceAdapter(
            new(service), game.Game.Resolve<IEnumerable<Push>>(), game.Game.Resolve<Mutations>(), events);
        adapter.Start();
        adapter.Start();
    }

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("""{"key":"challenge","value":{"stake":500,"challengeId":"7","endpoint":"e","gameVariant":"classic","invitingId":"42"}}""",
        """ChallengeInvitationReceivedAction {"challenge":{"challengeId":"7","challengerId":"42","stake":"500","winnings":null,"gameVariant":{},"endpoint":"e"}}""")]
    [InlineData("""{"key":"challengeAborted","value":{"challengeId":"7"}}""",
        """ChallengeInvitationAbortedReceivedAction {"challengeId":"7"}""")]
    [InlineData("""{"key":"challengeAborted","type":"challenge","value":{"challengeId":"7"}}""",
        """ChallengeInvitationAbortedReceivedAction {"challengeId":"7"}""")]
    [InlineData("""{"key":"availableResults","value":{}}""", """GameResultAvailableAction {"competitionId":null}""")]
    [InlineData("""{"key":"buddy_invitation_request","value":{"userId":"42"}}""",
        """BuddyInvitationReceivedAction {"userId":"42"}""")]
    [InlineData("""{"key":"buddy_invitation_accepted","value":{"userId":"42"}}""", """BuddyInvitationAcceptedAction {"userId":"42"}""")]
    [InlineData("""{"key":"buddy_invitation_revoked","value":{"userId":"42"}}""",
        """BuddyInvitationRevokedNotificationAction {"BuddyStatus":"NO_RELATION","userId":"42"}""")]
    [InlineData("""{"key":"seasonEnded"}""", "LeagueSeasonEndedAction {}")]
    [InlineData("""{"key":"inbox_message_added","value":null}""", "RequestInboxAction {}")]
    [InlineData("""{"key":"status","value":{"42":"ONLINE","43":5}}""",
        """OnlineStatusUpdateReceivedAction {"updatedUsers":{"42":"ONLINE","43":null}}""")]
    [InlineData("""{"key":"balance_update","value":{"consumable":"chips","old_value":"5","new_value":9000000000,"item_type":"currency"}}""",
        """InventoryBalanceUpdateAction {"inventoryItemName":"chips","oldValue":5,"newValue":9000000000,"inventoryItemType":"currency"}""")]
    [InlineData("""{"key":"any","type":"missions","value":{"status":{"missionId":"m","progress":"3"}}}""",
        """MissionProgressUpdatedAction {"missionId":"m","progress":3}""")]
    [InlineData("""{"key":"Challenge","value":{}}""", null)]
    [InlineData("""{"key":"challenge","value":"text"}""", null)]
    [InlineData("""{"key":"balance_update","value":{"old_value":"5","new_value":1.5}}""", null)]
    [InlineData("""{"type":"missions","value":{"status":{"progress":99999999999}}}""", null)]
    public void Each_notification_becomes_an_action(string notification, string? action)
    {
        service.Received.OnNext(new(1, JsonNode.Parse(notification)!.AsObject(), default));
        service.Received.OnNext(new(2, new() { ["key"] = "seasonEnded" }, default));
        if (action != null) Assert.Equal(action, Describe(events.Dequeue()!));
        Assert.IsType<LeagueSeasonEndedAction>(events.Dequeue());
        Assert.Null(events.Dequeue());
    }

    [Fact]
    public void A_long_outage_is_reported_once()
    {
        service.Outages.OnNext(Unit.Default);
        Assert.IsType<NotificationServiceLongOutageAction>(events.Dequeue());
        Assert.Null(events.Dequeue());
    }

    /// <summary>The action's name and its own values.</summary>
    static string Describe(Action action)
    {
        var json = new JsonSerializerOptions { IncludeFields = true };
        return $"{action} {JsonSerializer.Serialize(action.GetType().GetProperties().ToDictionary(value => value.Name, value => value.GetValue(action)), json)}";
    }

    sealed class Notifications : INotificationService
    {
        public Subject<ReceivedNotification> Received { get; } = new();
        public Subject<Unit> Outages { get; } = new();

        public Observable<ReceivedNotification> WhenNotificationReceived => Received;
        public Observable<Unit> WhenLongServiceOutage => Outages;
        public IObservableProperty<bool> IsConnected { get; } = new ObservableProperty<bool>(true);
        public void Send(object notification) => throw new NotSupportedException();
        public void DisableSuspend(TimeSpan duration) => throw new NotSupportedException();
        public void EnableSuspend() => throw new NotSupportedException();
    }
}
