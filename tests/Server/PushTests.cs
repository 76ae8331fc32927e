using System.Text.Json.Nodes;

namespace GinRummy.Server.Tests;

public class PushTests
{
    [Fact]
    public async Task What_a_client_missed_comes_again_until_it_is_acknowledged()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        using (var socket = await marta.Listen())
        using (var other = await paul.Listen())
        {
            test.Backstage.Push("status", new JsonObject { ["7"] = "ONLINE" }, userId: await marta.UserId());
            test.Backstage.Push("seasonEnded", userId: await paul.UserId());
            Assert.Equal("""{"id":1,"type":"notification","key":"status","value":{"7":"ONLINE"}}""", await socket.Receive());
            Assert.Contains("seasonEnded", await other.Receive());
            test.Backstage.DropSockets();
        }

        test.Backstage.Push("seasonEnded", userId: await marta.UserId());
        using (var socket = await marta.Listen())
        {
            await socket.AskForReplay();
            Assert.StartsWith("""{"id":1,"type":"notification","key":"status""", await socket.Receive());
            Assert.StartsWith("""{"id":2,"type":"notification","key":"seasonEnded""", await socket.Receive());
            await socket.Acknowledge(1);
            await socket.Acknowledge(2);
            await socket.AskForReplay();
            test.Backstage.Push("inbox_message_added");
            Assert.StartsWith("""{"id":3,""", await socket.Receive());
        }
    }

    [Fact]
    public async Task A_balance_is_never_followed_by_an_older_one()
    {
        await using var test = await TestServer.Start();
        using var client = await test.SignIn("marta");
        test.Backstage.SetBalance("chips", 4500);
        test.Backstage.SetBalance("gems", 10);
        test.Backstage.SetBalance("chips", 5400);
        using var socket = await client.Listen();
        await socket.AskForReplay();
        Assert.Equal(
            """{"id":2,"type":"notification","key":"balance_update","value":{"consumable":"gems","old_value":50,"new_value":10,"item_type":"currency"}}""", await socket.Receive());
        Assert.Equal(
            """{"id":3,"type":"notification","key":"balance_update","value":{"consumable":"chips","old_value":4500,"new_value":5400,"item_type":"currency"}}""", await socket.Receive());
    }

    [Theory]
    [InlineData("nonsense"), InlineData("[]"), InlineData("""{"key":"dance"}"""), InlineData("""{"key":"ack","value":[1]}""")]
    [InlineData("""{"key":"ack","value":{"id":1,"id":2}}"""), InlineData("""{"key":"\ud800"}""")]
    public async Task Messages_that_make_no_sense_end_no_connection(string text)
    {
        await using var test = await TestServer.Start();
        using var client = await test.SignIn("marta");
        using var socket = await client.Listen();
        await socket.Send(text);
        test.Backstage.Push("seasonEnded");
        Assert.Contains("seasonEnded", await socket.Receive());
        await socket.AskForReplay();
        Assert.Contains("seasonEnded", await socket.Receive());
        test.Errors.Clear();
    }
}
