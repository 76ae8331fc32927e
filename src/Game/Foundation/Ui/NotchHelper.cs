namespace GinRummy.Game;

/// <summary>Keeps a scene's bars and its content clear of what the device covers at the top and at the bottom of the screen.</summary>
sealed class NotchHelper : Component
{
    /// <summary>The room for a notch that the device keeps quiet about.</summary>
    const float Fallback = 52;

    readonly Dictionary<SceneObject, (float Height, float Place)> made = [];

    public SceneObject? topBar { get; set; }
    public SceneObject? content { get; set; }
    public SceneObject? bottomBar { get; set; }

    /// <summary>Leaves room for both bars, also where one is missing.</summary>
    public bool alwaysResizeContent { get; set; }

    /// <summary>Whether there may be a notch although the whole screen is said to be free.</summary>
    public bool isNotchDevice { get; set; }

    /// <summary>Raised one frame after each layout, when everything stands.</summary>
    public Signal onLayoutUpdated { get; } = new();

    [Inject]
    public void Use(Device device) => isNotchDevice = NotchDetect.IsNotchDevice(device.Model);

    protected override void Started() => UpdateLayout();

    /// <summary>Lays the scene out anew, from the places that its parts were made with.</summary>
    public void UpdateLayout()
    {
        var (canvas, safe) = (Stage.Canvas, Stage.SafeArea);
        var isHidden = safe == canvas && isNotchDevice;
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

    /// <summary>Moves an object's upper and lower edge inwards.</summary>
    void Inset(SceneObject? node, float top, float bottom)
    {
        if (node == null) return;
        if (!made.TryGetValue(node, out var before)) made[node] = before = (node.SizeDelta.Y, node.Position.Y);
        node.SizeDelta = node.SizeDelta with { Y = before.Height - top - bottom };
        node.Position = node.Position with { Y = before.Place + bottom - (top + bottom) * node.Pivot.Y };
    }
}

/// <summary>Knows the phones that have a notch and say that their whole screen is free.</summary>
static class NotchDetect
{
    static readonly Lazy<HashSet<string>> models =
        new(() => new(ConfigFiles.Read<string[]>("NotchDevices"), StringComparer.OrdinalIgnoreCase));

    /// <summary>The model may stand alone or behind its maker's name.</summary>
    public static bool IsNotchDevice(string model) => models.Value.Contains(model) || model.Split(' ').Any(models.Value.Contains);
}

/// <summary>Lays a scene out and tells it when that is done, so that it can fill itself.</summary>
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
