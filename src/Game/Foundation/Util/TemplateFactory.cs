namespace GinRummy.Game;

/// <summary>Provides views of one kind, and reuses released ones before it builds another.</summary>
/// <param name="template">Builds a new view below an object.</param>
/// <param name="poolParent">Where released views are kept; by default, an object of its own.</param>
sealed class TemplateFactory<T>(Func<SceneObject, T> template, SceneObject? poolParent = null) where T : Component
{
    readonly Queue<T> pool = new();

    public T Get(SceneObject parent)
    {
        if (!pool.TryDequeue(out var item)) return template(parent);
        item.Object.MoveTo(parent, keepWorldPlace: false);
        item.Object.Active = true;
        return item;
    }

    public void Release(T item)
    {
        poolParent ??= item.Object.Scene.Add("Pool");
        item.Object.Active = false;
        item.Object.MoveTo(poolParent, keepWorldPlace: false);
        pool.Enqueue(item);
    }
}
