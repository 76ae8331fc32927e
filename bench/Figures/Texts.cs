using System.Diagnostics;
using System.Text;
using GinRummy.Game;

namespace GinRummy.Figures;

/// <summary>Reading 2,000 texts, with a target of 30 ms, and filling two values into one, with a target of 2 µs.</summary>
static class Texts
{
    public static void Measure()
    {
        var file = new StringBuilder("<texts xmlns=\"locale\">");
        for (var i = 0; i < 500; i++)
            file.Append($$$"""
                <text key="plain{{{i}}}">Something to read, number {{{i}}}</text>
                <text key="filled{{{i}}}">{player} has won {chips} chips</text>
                <text key="plural{{{i}}}"><plural var="chips" category="cardinal"><One>{chips} chip</One><Other>{chips} chips</Other></plural></text>
                <text key="choice{{{i}}}"><condition var="player"><equals value="Ann">Hello Ann</equals><default>{{plain0}}</default></condition></text>
                """);
        var xml = file.Append("</texts>").ToString();

        var start = Stopwatch.GetTimestamp();
        var texts = new LocalizationService();
        texts.ParseAndUpdate(xml, "locale");
        Console.WriteLine(
            $"2,000 texts are there after {Stopwatch.GetElapsedTime(start).TotalMilliseconds:0.0} ms, the program's first use of them");
        Figure.Print("2,000 texts are read again", () => texts.ParseAndUpdate(xml, "locale"), 50);
        texts.SetLocaleData("player", "Marta");
        texts.SetLocaleData("chips", 12_500);
        Figure.Print("A text with two values", () => texts.LocalizeString("filled7"));
    }
}
