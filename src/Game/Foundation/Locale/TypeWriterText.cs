using System.Text.RegularExpressions;

namespace GinRummy.Game;

/// <summary>Writes its label's text letter by letter when it appears, and starts again if the text changes in the meantime.</summary>
sealed partial class TypeWriterText : Component
{
    /// <summary>The pause between two letters.</summary>
    public float delayInSeconds = 0.03f;

    public float startDelay;

    /// <summary>The pause before a punctuation mark is longer by this factor.</summary>
    public float punctuationMultiplier = 1;
    public bool punctuationEnabled;

    Label? label;
    LocaleText? localeText;
    Routine? writingRoutine;

    public Signal onWritingStarted { get; } = new();
    public Signal onWritingFinished { get; } = new();

    protected override void OnEnabled()
    {
        StartWriting();
        localeText = Object.Get<LocaleText>();
        localeText?.onTextChange.AddListener(BeginAnew);
    }

    protected override void OnDisabled()
    {
        writingRoutine?.Stop();
        writingRoutine = null;
        if (label != null) label.MostVisible = int.MaxValue;
        localeText?.onTextChange.RemoveListener(BeginAnew);
    }

    public void StartWriting()
    {
        label = Object.Get<Label>();
        if (label == null) Log.Warn("No text component found.");
        else writingRoutine = Stage.Routines.Start(Write(label), Object);
    }

    public void SkipTyping()
    {
        OnDisabled();
        onWritingFinished.Invoke();
    }

    void BeginAnew()
    {
        if (writingRoutine == null) return;
        writingRoutine.Stop();
        StartWriting();
    }

    IEnumerator<object?> Write(Label label)
    {
        onWritingStarted.Invoke();
        label.MostVisible = 0;
        yield return Wait.Seconds(startDelay);
        var letters = Tag().Replace(label.Text, tag => tag.Value.Contains("sprite=", StringComparison.OrdinalIgnoreCase) ? "*" : "");
        for (var i = 0; i < letters.Length; i++)
        {
            label.MostVisible = i;
            var rests = punctuationEnabled && i > 0 && letters[i] is '.' or '!' or '?' or ',';
            yield return i == letters.Length - 1 ? null : Wait.Seconds(rests ? delayInSeconds * punctuationMultiplier : delayInSeconds);
        }
        label.MostVisible = letters.Length;
        writingRoutine = null;
        onWritingFinished.Invoke();
    }

    [GeneratedRegex("<[^>]*>")]
    private static partial Regex Tag();
}
