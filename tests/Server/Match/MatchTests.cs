namespace GinRummy.Server.Tests;

public sealed class MatchTests
{
    static readonly Settings settings =
        new Blocks(Path.Combine(AppContext.BaseDirectory, "assets", "server"), null).Read<Settings>("settings");

    /// <summary>bench/Matches plays ten thousand more.</summary>
    [Theory]
    [InlineData("target"), InlineData("quick"), InlineData("oklahoma")]
    public void Matches_between_computer_players_keep_to_the_rules(string variant)
    {
        for (var seed = 0; seed < 15; seed++)
        {
            var table = new JumpingTable(variant, settings.Rules[variant], settings.Waits, seed);
            table.Seat(0, (match, random) => new CardSharp(match, 0, random, table, settings.Waits.Thinking, skill: 0.9));
            table.Seat(1, (match, random) => new CardSharp(match, 1, random, table, settings.Waits.Thinking, skill: 0.1));
            var referee = new Referee(table, settings.Rules[variant]);
            referee.CheckEnd(table.Play(referee.CheckCards));
            Assert.Equal(0, referee.Regrets);
        }
    }
}
