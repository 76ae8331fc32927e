using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace GinRummy.Game;

/// <summary>Notices when somebody edits the files with the texts.</summary>
interface ILocaleChangeObserver
{
    /// <param name="file">The pattern of the files' names.</param>
    void SetFile(string file);

    void SetAbsolutePath(string path);
    void SetChangeCallback(System.Action callback);
    void Start();
    void Stop();
}

/// <summary>For tools with which texts are written while they can be seen in the game.</summary>
partial class LocalizationService
{
    ILocaleChangeObserver? appLocaleObserver;
    volatile bool appLocaleWasChangedExternally;

    public void SetApplocaleObserver(ILocaleChangeObserver? observer)
    {
        if (observer == null) return;
        appLocaleObserver = observer;
        observer.SetAbsolutePath(Path.GetFullPath(Folder));
        observer.SetFile(Files);
        observer.SetChangeCallback(SetAppLocaleDirty);
        observer.Start();
    }

    public void SetObserverActive(bool isActive)
    {
        if (isActive) appLocaleObserver?.Start();
        else appLocaleObserver?.Stop();
    }

    /// <summary>The files have changed. May be called from any thread.</summary>
    public void SetAppLocaleDirty() => appLocaleWasChangedExternally = true;

    /// <summary>Shows what has been changed in the files since.</summary>
    public void ReloadOnChange()
    {
        if (!appLocaleWasChangedExternally) return;
        appLocaleWasChangedExternally = false;
        ReLoad();
    }

    /// <summary>
    /// Adds what a component shows to the file whose keys begin with the same word, or else to the first file, unless there is a text with
    /// its key.
    /// </summary>
    public void AddNewEntryToFile(LocaleText component)
    {
        var (key, text) = (component.xmlKey, component.GetText());
        if (HasContent(key) || text == "") return;
        var feature = key.Split('.')[0] + ".";
        if (!Edit(item => KeyOf(item).StartsWith(feature, StringComparison.Ordinal), Add) && !Edit(_ => true, Add))
        {
            Log.Warn($"AddXmlElementContentByKey: could not add new element {key} value: {text}");
            return;
        }
        content[key] = LocaleFile.Plain(text);
        Register(component);

        void Add(List<XElement> found) =>
            found[0].Parent!.Add("  ", new XElement(found[0].Name, new XAttribute("key", key), text), "\n");
    }

    /// <summary>For a text that is finished already, and isn't looked up.</summary>
    public string LocalizeInternal(string text) => text;

    /// <summary>Gives a component's key another text. An empty one appears when the texts are read again.</summary>
    public void WriteChangesToFile(LocaleText component, string text)
    {
        var key = component.xmlKey;
        if (!Edit(item => KeyOf(item) == key, found => found.ForEach(item => item.Value = text)) || text == "") return;
        content[key] = LocaleFile.Plain(text);
        dependencies.Clear();
        Unregister(component);
        component.SetText(text);
        Register(component);
    }

    static string KeyOf(XElement text) => text.Attribute("key")?.Value ?? "";

    /// <summary>Changes the first file with texts that are looked for. Returns false if there is none.</summary>
    bool Edit(Func<XElement, bool> isMeant, Action<List<XElement>> change)
    {
        SetObserverActive(false);
        try
        {
            foreach (var file in Directory.EnumerateFiles(Folder, Files).Order(StringComparer.Ordinal))
            {
                var document = XDocument.Load(file, LoadOptions.PreserveWhitespace);
                var found = document.Root!.Elements().Where(isMeant).ToList();
                if (found.Count == 0) continue;
                change(found);
                using var writer = XmlWriter.Create(file, new() { Encoding = new UTF8Encoding(false), NewLineChars = "\n" });
                document.Save(writer);
                return true;
            }
            return false;
        }
        finally { SetObserverActive(true); }
    }
}
