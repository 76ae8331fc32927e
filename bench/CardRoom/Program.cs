using GinRummy.CardRoom;

// Whole matches over the network. First 500 tables at once, played at a human pace: what does that cost the server? Then it is killed in
// the middle of 50 matches, and the chips are counted after its restart.
const int Tables = 500, WarmUp = 20, Seconds = 30, Rush = 50;

var (data, other) = (Directory.CreateTempSubdirectory("gin-room").FullName, Directory.CreateTempSubdirectory("gin-rush").FullName);
using (var server = await ServerProcess.Start(data))
{
    using var end = new CancellationTokenSource();
    var players = await Task.WhenAll(Enumerable.Range(0, Tables).Select(i => Player.SignIn(server.Port, $"player-{i}")));
    var playing = players.Select(player => player.PlayOn(thinking: 3, end.Token)).ToArray();
    await Task.Delay(TimeSpan.FromSeconds(WarmUp));
    var (busy, moves) = (server.Busy, players.Sum(player => player.Moves));
    await Task.Delay(TimeSpan.FromSeconds(Seconds));
    Console.WriteLine(
        $"{Tables} tables        {(server.Busy - busy).TotalSeconds / Seconds:0.0 %} of one core, {(players.Sum(player => player.Moves) - moves) / Seconds} moves a second, {server.Megabytes} MB");
    end.Cancel();
    await Task.WhenAll(playing);
}

using (var server =
    await ServerProcess.Start(other, "--settings", Path.Combine(AppContext.BaseDirectory, "assets", "server", "extra", "hurry.json")))
{
    var players = await Task.WhenAll(Enumerable.Range(0, Rush).Select(i => Player.SignIn(server.Port, $"player-{i}")));
    var playing = players.Select(player => player.PlayOn(thinking: 0.003, default)).ToArray();
    await Task.Delay(TimeSpan.FromSeconds(10));
    server.Kill();
    await Task.WhenAll(playing);
    Console.WriteLine(
        $"killed            in the middle of {players.Count(player => player.IsPlaying)} matches, after {players.Sum(player => player.Finished)} that were finished");
    for (var start = 1; start <= 2; start++)
    {
        using var next = await ServerProcess.Start(other);
        var wrong = 0;
        foreach (var player in players)
        {
            await player.SignIn(next.Port);
            await player.AskForOutcomes();
            if (await player.CountChips() != player.ExpectedChips) wrong++;
        }
        Console.WriteLine(
            $"start {start}           {wrong} players have other chips than their matches brought them, {players.Sum(player => player.Forgotten)} matches are forgotten");
        next.Kill();
    }
}
Directory.Delete(data, true);
Directory.Delete(other, true);
