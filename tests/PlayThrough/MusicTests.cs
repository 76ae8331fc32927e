using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>A match ends while the player's clock is ticking, and the music has stepped back for it.</summary>
public sealed class MusicTests : SeatedTests
{
    /// <summary>What goes on and on, with its volume.</summary>
    IEnumerable<(string, float)> Heard => evening.Test.Stage.Scenes.Loaded.SelectMany(scene => scene.Roots)
        .SelectMany(root => root.All<SoundSource>()).Where(source => source is { IsPlaying: true, Loops: true })
        .Select(source => (source.Clip!.Name, (source.Mixer ?? evening.Test.Stage.Sounds.Effects).Volume));

    [Theory]
    [InlineData("the opponent leaves", "music-table-short")]
    [InlineData("the result is left")]
    [InlineData("the player leaves")]
    [InlineData("the connection is lost")]
    [InlineData("another player signs in")]
    public void One_piece_of_music_is_heard_afterwards_and_as_loud_as_ever(string end, string music = "music-menu")
    {
        evening.Until(() => Heard.Count() == 2, 60).Pass(1);
        switch (end)
        {
            case "the player leaves":
                evening.Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave");
                break;
            case "the connection is lost":
                evening.Happen(new ServerErrorAction(ServerErrorAction.NoGameOpen)).UntilShown("Connection lost").Pass(1).Press("OK");
                break;
            case "another player signs in":
                evening.Change((world, player) => world.Players.Delete(player)).Happen(new OutOfStepAction());
                break;
            default:
                evening.OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").UntilShown("Home").Pass(1);
                if (end == "the result is left") evening.Press("Home");
                break;
        }
        evening.Until(() => !evening.IsAtTable).Pass(6);
        Assert.Equal([(music, AudioManager.MusicVolume)], Heard);
    }
}
