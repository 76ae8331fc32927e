namespace GinRummy.Game.Tests;

public class InboxUtilTests
{
    readonly List<Message> inbox =
    [
        new() { type = "club", messageId = "club:invite:received:club:42" },
        new() { type = "club", messageId = "club:invite:received:club:43" },
        new() { type = "buddy:friendship:added", messageId = "a", attributes = [new("name", "Ann"), new("userId", "7")] },
        new() { type = "buddy:friendship:added", messageId = "b" },
    ];

    [Fact]
    public void Messages_are_found_by_id_or_pattern()
    {
        Assert.False(InboxUtil.IsInInbox(inbox, "club:invite", useRegex: false));
        Assert.True(InboxUtil.IsInInbox(inbox, "club:invite", useRegex: true, out var count));
        Assert.Equal(2, count);
        Assert.False(InboxUtil.IsInInbox(null, "a", useRegex: false));
        Assert.Equal("7", Assert.Single(InboxUtil.GetNewBuddyIds(inbox)));
        Assert.Equal("a", InboxUtil.GetEntriesByTypeAndAttributes(inbox, "buddy:friendship:added", "name", "Ann")?.messageId);
        InboxUtil.RemoveEntries(inbox, ["club:.*:4[23]", "^b$"], useRegex: true);
        Assert.Equal("a", Assert.Single(inbox).messageId);
    }
}
