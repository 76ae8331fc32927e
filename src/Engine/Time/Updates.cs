namespace GinRummy.Engine;

/// <summary>Everything that is called once a frame, in the order in which it was added.</summary>
public sealed class Updates(Stage stage)
{
    readonly List<IUpdate?> list = [];

    public int Count { get; private set; }

    public void Add(IUpdate update)
    {
        list.Add(update);
        Count++;
    }

    public void Remove(IUpdate update)
    {
        var index = list.IndexOf(update);
        if (index < 0) return;
        list[index] = null;
        Count--;
    }

    internal void Advance(float seconds)
    {
        var count = list.Count;
        for (var i = 0; i < count; i++)
        {
            if (list[i] is not { } update) continue;
            try { update.Update(seconds); }
            catch (Exception error) { stage.Report(error); }
        }
        if (list.Count > Count) list.RemoveAll(static update => update == null);
    }
}
