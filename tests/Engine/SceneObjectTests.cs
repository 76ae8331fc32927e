using System.Numerics;

namespace GinRummy.Engine.Tests;

public class SceneObjectTests
{
    readonly TestStage test = new();

    [Fact]
    public void Components_live_with_their_object()
    {
        var parent = test.Canvas.Add("Parent").Hidden();
        var witness = parent.Add<Witness>("Child");
        Assert.Equal("created", witness.Take());
        parent.Active = true;
        Assert.Equal("enabled", witness.Take());
        test.Play(0.05);
        Assert.Equal("started", witness.Take());
        parent.Active = false;
        parent.Active = true;
        test.Frame();
        Assert.Equal("disabled enabled", witness.Take());
        parent.Destroy();
        Assert.True(witness.IsDestroyed);
        Assert.Equal("", witness.Take());
        test.Frame();
        Assert.Equal("disabled destroyed", witness.Take());
        Assert.Null(test.Canvas.Child("Parent"));
    }

    [Fact]
    public void Rectangles_follow_anchors_pivot_scale_and_rotation()
    {
        var panel = test.Canvas.Add("Panel").Fill(20, 60, 20, 100);
        Assert.Equal(new Rect(20, 100, 500, 800), panel.WorldBounds);
        var corner = panel.Add("Corner").Size(50, 40).At(Corner.TopRight, -10, -10);
        Assert.Equal(new Rect(460, 850, 50, 40), corner.WorldBounds);
        var turned = panel.Add("Turned").Size(100, 20).At(0, 0).Turned(90);
        turned.Scale = new(2, 1);
        Assert.Equal(new Vector2(20, 200), Round(turned.WorldBounds.Size));
        Assert.Equal(new Vector2(10, 0), Round(turned.FromWorld(turned.WorldPosition + new Vector2(0, 20))));
        var foot = panel.Add("Foot").Along(Edge.Bottom, 64, margin: 12);
        Assert.Equal(new Rect(32, 100, 476, 64), foot.WorldBounds);
        test.Stage.Resized(1440, 1920, 2);
        Assert.Equal(720 - 40, panel.Width);
        Assert.Equal(new Vector2(-10, -10), corner.Position);
    }

    [Fact]
    public void Moving_to_another_parent_keeps_the_place_on_the_stage_or_in_the_parent()
    {
        var from = test.Canvas.Add("From").At(100, 50).Turned(30);
        var to = test.Canvas.Add("To").At(-80, 0);
        to.Scale = new(0.5f);
        var card = from.Add("Card").At(10, 20);
        var place = card.WorldPosition;
        card.MoveTo(to);
        Assert.Equal(Round(place), Round(card.WorldPosition));
        Assert.Equal(30, card.WorldRotation);
        Assert.Equal(1, card.WorldScale.X);
        card.MoveTo(from, keepWorldPlace: false);
        card.MoveTo(to, keepWorldPlace: false);
        Assert.Equal("/Canvas/To/Card", card.Path);
        Assert.Throws<InvalidOperationException>(() => to.MoveTo(card));
        from.Destroy();
        test.Frame();
        card.MoveTo(from);
        test.Frame();
        Assert.Empty(to.Children);
    }

    [Fact]
    public void A_window_of_any_shape_shows_the_whole_canvas()
    {
        foreach (var (width, height) in new[] { (540, 960), (1920, 1080), (300, 1200), (200, 200) })
        {
            test.Stage.Resized(width, height, 1);
            var (canvas, view) = (test.Stage.Canvas, test.Stage.View);
            Assert.InRange(canvas.Width, 540, 720);
            Assert.True(view.Left <= 0 && view.Bottom <= 0 && view.Right >= canvas.Right - 0.01 && view.Top >= 959.9,
                $"{width}×{height}: {view}");
            var point = new Vector2(100, 200);
            Assert.Equal(point, Round(test.Stage.FromWindow(test.Stage.ToWindow(point))));
        }
    }

    [Fact]
    public void All_children_appear_even_if_one_moves_to_the_front_while_they_do()
    {
        var panel = test.Canvas.Add("Panel").Hidden();
        panel.Add<Pushy>("First");
        panel.Add("Second");
        panel.Add("Third");
        panel.Active = true;
        Assert.All(panel.Children, child => Assert.True(child.IsActive));
    }

    sealed class Pushy : Component
    {
        protected override void OnEnabled() => Object.ToFront();
    }

    [Fact]
    public void An_object_ends_only_once_even_if_its_scene_leaves_too()
    {
        Witness? witness = null;
        test.Stage.Scenes.Register("Home", scene => witness = scene.Canvas.Add<Witness>("Child"));
        var load = test.Stage.Scenes.Load("Home");
        test.Play(0.1);
        witness!.Take();
        witness.Object.Destroy();
        test.Stage.Scenes.Unload(load.Scene);
        Assert.Throws<InvalidOperationException>(() => witness.Object.Add("Late"));
        test.Frame();
        Assert.Equal("disabled destroyed", witness.Take());
        Assert.Empty(witness.Object.Children);
    }

    [Fact]
    public void Components_start_before_anybody_sees_them()
    {
        Witness? witness = null;
        test.Stage.Tweens.Call(0.05f, () => witness = test.Canvas.Add<Witness>("Child"));
        test.PlayUntil(() => witness != null);
        Assert.Equal("created enabled started", witness!.Take());
    }

    /// <summary>Components that do something random to some object whenever they are called.</summary>
    sealed class Restless(Random random, SceneObject all) : Component, IUpdate
    {
        /// <summary>How much may still happen in this frame.</summary>
        public static int Patience { get; set; }

        void Act()
        {
            if (Patience-- <= 0) return;
            var node = all;
            do node = node.Children[random.Next(node.Children.Count)];
            while (node.Children.Count > 0 && random.Next(3) > 0);
            switch (random.Next(7))
            {
                case 0 when !node.IsDestroyed: node.Add("Child").Attach(new Restless(random, all)); break;
                case 1 when all.Children.Count > 5: node.Destroy(); break;
                case 2: node.Active = !node.Active; break;
                case 3 when !Object.IsBelow(node): node.MoveTo(Object); break;
                case 4: node.SiblingIndex = random.Next(5); break;
                case 5: node.Components[0].Enabled ^= true; break;
                case 6: node.MoveXTo(5, 0.05f).Then(Act); break;
            }
        }

        protected override void Created() => Act();
        protected override void OnEnabled() => Act();
        protected override void Started() => Act();
        protected override void OnDisabled() => Act();
        protected override void Destroyed() => Act();
        public void Update(float seconds) => Act();
    }

    [Fact]
    public void Whatever_callbacks_do_only_active_components_run()
    {
        var (random, all) = (new Random(7), test.Canvas.Add("All"));
        for (var frame = 0; frame < 3000; frame++)
        {
            while (all.Children.Count < 10) all.Add("Child").Attach(new Restless(random, all));
            Restless.Patience = 40;
            test.Frame();
            Restless.Patience = 0;
            foreach (var component in all.All<Restless>())
            {
                var node = component.Object;
                Assert.Equal(node.Active && node.Parent!.IsActive, node.IsActive);
                if (!node.IsDestroyed) Assert.Equal(component.Enabled && node.IsActive, component.IsRunning);
            }
        }
    }

    static Vector2 Round(Vector2 value) => new(MathF.Round(value.X, 2), MathF.Round(value.Y, 2));

    sealed class Witness : Component
    {
        readonly List<string> calls = [];

        public string Take()
        {
            var taken = string.Join(' ', calls);
            calls.Clear();
            return taken;
        }

        protected override void Created() => calls.Add("created");
        protected override void OnEnabled() => calls.Add("enabled");
        protected override void Started() => calls.Add("started");
        protected override void OnDisabled() => calls.Add("disabled");
        protected override void Destroyed() => calls.Add("destroyed");
    }
}
