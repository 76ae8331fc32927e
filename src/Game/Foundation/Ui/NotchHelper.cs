namespace GinRummy.Game;

/// <summary>Keeps a scene's bars and content clear of the areas that the device covers at the top and bottom of the screen.</summary>
sealed class NotchHelper : Component
{
    /// <summary>The room for a notch that the device doesn't report.</summary>
    const float Fallback = 52;

    readonly Dictionary<SceneObject, (float Height, float Place)> made = [];

    public SceneObject? topBar { get; set; }
    public SceneObject? content { get; set; }
    public SceneObject? bottomBar { get; set; }

    /// <summary>Lays out the scene as soon as it starts.</summary>
    public bool AutoRun { get; set; } = true;

    /// <summary>Leaves room for both bars, even if one is missing.</summary>
    public bool alwaysResizeContent { get; set; }

    /// <summary>Whether there may be a notch although the device reports that the whole screen is free.</summary>
    public bool IsNotchDevice { get; set; }

    /// <summary>Lets <see cref="EditorStart"/> lay out the scene as for a notch that the device doesn't report.</summary>
    public bool forceActive { get; set; }

    /// <summary>Raised one frame after each layout, when everything is in place.</summary>
    public Signal onLayoutUpdated { get; } = new();

    protected override void Created()
    {
        // Some laptops are named like phones, and have no notch.
        if (Object.Above<Context>()?.Container?.Resolve<Device>() is { Kind: DeviceKind.Handheld } device)
            IsNotchDevice = NotchDetect.IsNotchDevice(device.Model);
    }

    protected override void Started()
    {
        if (AutoRun) UpdateLayout();
    }

    /// <summary>For tools in which scenes are made.</summary>
    public void EditorStart()
    {
        if (!forceActive) return;
        IsNotchDevice = true;
        UpdateLayout();
    }

    /// <summary>Lays out the scene again, starting from the original positions of its parts.</summary>
    public void UpdateLayout()
    {
        var (canvas, safe) = (Stage.Canvas, Stage.SafeArea);
        var isHidden = safe == canvas && IsNotchDevice;
        var (top, bottom) = isHidden ? (Fallback, Fallback) : (canvas.Top - safe.Top, safe.Bottom - canvas.Bottom);
        Inset(topBar, 0, -top);
        Inset(bottomBar, -bottom, 0);
        var isWhole = !isHidden || alwaysResizeContent;
        Inset(content, isWhole || topBar != null ? top : 0, isWhole || bottomBar != null ? bottom : 0);
        Tell().Forget();
    }

    async Task Tell()
    {
        await Stage.NextFrame();
        onLayoutUpdated.Invoke();
    }

    /// <summary>Moves an object's upper and lower edges inwards.</summary>
    void Inset(SceneObject? node, float top, float bottom)
    {
        if (node == null) return;
        if (!made.TryGetValue(node, out var before)) made[node] = before = (node.SizeDelta.Y, node.Position.Y);
        node.SizeDelta = node.SizeDelta with { Y = before.Height - top - bottom };
        node.Position = node.Position with { Y = before.Place + bottom - (top + bottom) * node.Pivot.Y };
    }
}

/// <summary>Knows the phones that have a notch but report that their whole screen is free.</summary>
static class NotchDetect
{
    static readonly Lazy<HashSet<string>> Models =
        new(() => new(ConfigFiles.Read<string[]>("NotchDevices"), StringComparer.OrdinalIgnoreCase));

    /// <summary>The model may be given with or without its maker's name.</summary>
    public static bool IsNotchDevice(string model) => Models.Value.Contains(model) || model.Split(' ').Any(Models.Value.Contains);
}

static class NotchBindings
{
    /// <summary>
    /// For scenes with both bars that fill in their content when everything has its place: run <see cref="NotchLayoutUpdateProcess"/>, and
    /// wait for <see cref="SceneLayoutReadyAction"/>.
    /// </summary>
    /// <param name="content">Finds what lies between the bars.</param>
    public static void AddNotchHelper<TView>(this Bindings bindings, Func<TView, SceneObject> content) where TView : class
    {
        bindings.Single(screen =>
        {
            var canvas = screen.Resolve<SceneObject>();
            return canvas.Attach(new NotchHelper
            {
                topBar = canvas.Child("Top bar/Items"),
                content = content(screen.Resolve<TView>()),
                bottomBar = canvas.Child("Bottom bar/Items"),
            });
        });
        bindings.Transient<NotchLayoutUpdateProcess>();
    }
}

/// <summary>Lays out a scene and tells it when that is done, so that it can fill in its content.</summary>
sealed class NotchLayoutUpdateProcess(NotchHelper notchHelper, IEventStreamDispatcher events)
{
    public void Execute()
    {
        notchHelper.onLayoutUpdated.AddListener(Finish);
        notchHelper.UpdateLayout();
    }

    void Finish()
    {
        notchHelper.onLayoutUpdated.RemoveListener(Finish);
        events.Enqueue(new SceneLayoutReadyAction());
    }
}
