using GinRummy.Game;
using GinRummy.Game.Tests;

namespace GinRummy.Figures;

/// <summary>A popup with 60 bindings, opened and closed again. Target: less than a frame, 16.7 ms.</summary>
static class Popup
{
    public static void Measure()
    {
        Log.SetFilter(".", LogLevel.Warn, LogTarget.Console);
        using var game = new GameStage(bindings => bindings.Screen<LargePopup>("Large"));
        Figure.Print("A popup of 60 bindings opens and closes", OpenAndClose, 1000);
        var before = GC.GetTotalMemory(forceFullCollection: true);
        for (var i = 0; i < 2000; i++) OpenAndClose();
        Console.WriteLine($"After 2,000 more the game holds {(GC.GetTotalMemory(forceFullCollection: true) - before) / 1024} KB more");

        void OpenAndClose()
        {
            game.Popups.Show("Large");
            while (game.Scenes.IsInProgress()) game.Test.Frame();
            game.Popups.Close("Large");
            game.Test.Frame();
            game.Tracking.Events.Clear();
        }
    }

    sealed class LargePopup : PopupScreen<View>
    {
        static readonly Type[] Some = [typeof(int), typeof(long), typeof(byte), typeof(char), typeof(bool), typeof(float), typeof(double),
            typeof(string)];

        protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, PopupBackCommand>();

        /// <summary>54 services in addition to the six that every popup has.</summary>
        protected override void Install(Bindings bindings)
        {
            var kinds = from a in Some from b in Some select typeof(Service<,>).MakeGenericType(a, b);
            foreach (var kind in kinds.Take(54)) bindings.Single(kind);
        }
    }

    sealed class Service<TA, TB>(IEventStreamDispatcher events, View view) : IInitializable
    {
        public void Initialize() => view.Services += events == null ? 0 : 1;
    }

    sealed class View
    {
        public int Services;

        public View(SceneObject canvas)
        {
            var panel = canvas.AddDialog();
            panel.AddTitle("Large");
            panel.AddBody("A popup like any other");
            panel.AddButton("Fine");
            panel.AddCloseButton();
        }
    }
}
