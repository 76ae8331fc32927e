namespace GinRummy.Game.Tests;

public sealed class GalleryTests
{
    [Fact]
    public void Every_page_of_the_gallery_opens()
    {
        using var test = new TestStage();
        _ = new Gallery.Gallery(test.Stage);
        foreach (var page in new[] { "Texts", "Widgets", "Motion", "Lists", "Pictures", "Kit", "Living", "Players", "Offers", "Popups" })
            test.Tap(page).Play(0.5);
    }
}
