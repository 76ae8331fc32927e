using System.Collections.Immutable;
using System.Text.RegularExpressions;

namespace GinRummy.Framework;

/// <summary>What is logged, and where to.</summary>
public sealed class LoggerConfiguration
{
    ImmutableList<(Regex File, LogLevel Least, LogTarget Target)> rules = [];
    ImmutableList<string> wordFilter = [];

    public void Add(string filePattern, LogLevel minimumLevel, LogTarget target)
    {
        var rule = (new Regex(filePattern), minimumLevel, target);
        ImmutableInterlocked.Update(ref rules, list => list.Add(rule));
    }

    public void AddToWordFilter(string word) => ImmutableInterlocked.Update(ref wordFilter, list => list.Add(word));

    public bool ShouldBeLogged(string message)
    {
        foreach (var word in wordFilter)
            if (message.Contains(word, StringComparison.Ordinal)) return false;
        return true;
    }

    public LogTarget GetLogAction(LogLevel level, string file)
    {
        var all = rules;
        if (all.IsEmpty) return LogTarget.Console;
        for (var i = all.Count - 1; i >= 0; i--)
            if (level >= all[i].Least && all[i].File.Match(file).Length > 0) return all[i].Target;
        return LogTarget.None;
    }
}
