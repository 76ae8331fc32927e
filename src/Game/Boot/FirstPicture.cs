namespace GinRummy.Game;

/// <summary>What stands in the window while the game is still being made: the night sky and the name.</summary>
public static class FirstPicture
{
    public static Stage Open(this Stage stage)
    {
        stage.Pictures.Numbered = TextSprites.Pictures;
        var canvas = stage.Ground.Canvas;
        var night = canvas.Add<Image>("Night").Show(Look.Night);
        night.KeepsShape = false;
        night.Object.Attach<WholeWindow>();
        canvas.AddText("Gin Rummy", Look.Title).Size(400, 60);
        return stage;
    }
}
