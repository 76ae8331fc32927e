namespace GinRummy.Engine;

/// <summary>A group of sounds that are faded together. Groups form a tree: muting one also mutes all those below it.</summary>
public sealed class Mixer
{
    readonly Stage stage;
    readonly Mixer? parent;
    float own = 1;

    internal Mixer(Stage stage, Mixer? parent) => (this.stage, this.parent) = (stage, parent);

    /// <summary>The volumes that the group can be set to by name.</summary>
    public Dictionary<string, float> Snapshots { get; } = new() { ["Mute"] = 0, ["UnMute"] = 1, ["VolumeDown"] = 0.35f, ["VolumeUp"] = 1 };

    /// <summary>How loud the group is, taking all groups above it into account.</summary>
    public float Volume => own * (parent?.Volume ?? 1);

    public Mixer Add() => new(stage, this);

    public void Fade(string snapshot, float seconds)
    {
        var target = Snapshots[snapshot];
        stage.Tweens.Cancel(this);
        if (seconds <= 0) Set(target);
        else stage.Tweens.Value(own, target, seconds, Set, this).Ease(Easing.Linear);
    }

    void Set(float volume)
    {
        own = volume;
        stage.Sounds.Refresh();
    }
}
