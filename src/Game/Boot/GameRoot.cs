namespace GinRummy.Game;

public static class GameStart
{
    /// <summary>Shows the first picture and makes the game behind it.</summary>
    /// <param name="server">The address of the server that the program brings along.</param>
    public static Stage Begin(this Stage stage, Task<string> server)
    {
        // From the first frame on all of it happens on the main thread.
        stage.Post(() => stage.Ground.Canvas.Attach<GameRoot>().Begin(server, new Device()).Forget());
        return stage;
    }
}

/// <summary>Holds the game's services. It lies below all scenes, so they end after the last one.</summary>
sealed class GameRoot : Component
{
    public Container? Game { get; private set; }

    /// <param name="change">Takes the place of what the game binds itself.</param>
    public async Task Begin(Task<string> server, Device device, Action<Bindings>? change = null)
    {
        var picture = Object.Add("First picture").Fill();
        FirstPicture.Build(picture);
        // This takes longer than a few frames.
        var game = await Task.Run(() => Container.Build(Stage, bindings =>
        {
            GameInstaller.Install(bindings, server, device);
            change?.Invoke(bindings);
        }, CoreInstaller.IsHandler));
        if (Object.IsDestroyed)
        {
            game.Dispose();
            return;
        }
        Game = game.Start();
        while (Stage.Scenes.Last == Stage.Ground) await Stage.NextFrame();
        picture.Destroy();
    }

    protected override void Destroyed() => Game?.Dispose();
}
