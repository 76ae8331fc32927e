namespace GinRummy.Game.Tests;

public sealed class StartTroubleTests
{
    const int OfWindows = unchecked((int)0x80070000);

    [Theory]
    [InlineData("read-only", 30, OfWindows | 19)]
    [InlineData("The disk is full", 28, 69, 122, OfWindows | 39, OfWindows | 112, OfWindows | 1295)]
    [InlineData("in the way", 5, 19, 112, OfWindows | 28, OfWindows | 30)]
    public void Each_system_has_its_own_numbers_for_what_is_wrong_with_a_disk(string reason, params int[] errors)
    {
        using var test = new TestStage();
        foreach (var error in errors)
        {
            var canvas = test.Canvas.Add("Canvas").Fill();
            StartTrouble.Show(canvas, new IOException("", error)).Forget();
            Assert.Contains(canvas.All<Label>(), label => label.Text.Contains(reason));
        }
    }
}
