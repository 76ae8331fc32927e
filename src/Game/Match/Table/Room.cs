using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Where a match is played. The dearer the table, the finer the room.</summary>
/// <param name="Colours">Those of the felt under the lamp, in the middle and at the edge; null: the game's green.</param>
/// <param name="Ring">The picture of the ring around the piles.</param>
/// <param name="Ink">The colour of the table's name, which is printed on the felt.</param>
/// <param name="Rail">What runs along the edge of the window. The simplest tables have none.</param>
/// <param name="IsWoven">The felt has a pattern, which one sees only when looking for it.</param>
/// <param name="Sign">A picture at the top of the ring.</param>
sealed record Room(string[]? Colours, string Ring, string Ink, Rail? Rail = null, bool IsWoven = false, string? Sign = null)
{
    static readonly Room[] All =
    [
        new(null, "table-ring", "#D5EAE1"),
        new(["#1F748C", "#12475C", "#062130"], "TableRing2", "#F0DBB8", Rail.Walnut),
        new(["#74448F", "#47275F", "#1A0C28"], "TableRing3", "#F5D48A", Rail.Mahogany, IsWoven: true),
        new(["#41475E", "#1F2334", "#08090F"], "TableRing4", "#F5D48A", Rail.Lacquer, IsWoven: true, "Crown"),
        new(["#8A2A45", "#531830", "#210915"], "TableRing5", "#EEF2FA", Rail.Silver, IsWoven: true),
    ];

    /// <summary>The table itself. The rail is a part of it, since each further picture costs time in every frame.</summary>
    public Picture Table => field ??= Picture.Stretch(default, (canvas, size) =>
    {
        Look.FillTable(canvas, size, Colours == null ? null : Array.ConvertAll(Colours, SKColor.Parse));
        if (IsWoven) Weave(canvas, size);
        Rail?.Draw(canvas, SKRect.Create(size));
    });

    /// <param name="tier">From 1, as the server counts them.</param>
    public static Room Of(int tier) => All.ElementAtOrDefault(tier - 1) ?? All[0];

    static void Weave(SKCanvas canvas, SKSize size)
    {
        const float Step = 28, Half = 11;
        using var pattern = new SKPathBuilder();
        for (var x = size.Width / 2 % Step; x < size.Width + Half; x += Step)
            for (var y = 0f; y < size.Height + Half; y += Step)
                pattern.AddPoly([new(x, y - Half), new(x + Half, y), new(x, y + Half), new(x - Half, y)], close: true);
        using var threads = pattern.Detach();
        using var paint = new SKPaint { IsAntialias = true, Color = new(255, 255, 255, 7) };
        canvas.DrawPath(threads, paint);
    }
}

/// <summary>A moulding of wood or metal at the edge of a table.</summary>
/// <param name="Stud">The colour of what holds its corners.</param>
/// <param name="Lines">Its parts from the outside to the inside, with their widths.</param>
sealed record Rail(string Stud, params (string Colour, float Width)[] Lines)
{
    public static readonly Rail
        Walnut = new("#C98F5A", ("#4A2C18", 2), ("#7F5232", 3), ("#A9764A", 1), ("#4A2C18", 1)),
        Mahogany = new("#E9B85A", ("#4A160F", 2), ("#84392A", 3), ("#4A160F", 1), ("#E9B85A", 1.5f)),
        Lacquer = new("#FFD978", ("#07080E", 3.5f), ("#343A50", 1), ("#07080E", 1), ("#F0B63A", 2.5f)),
        Silver = new("#E8EDF7", ("#59657F", 2), ("#98A5BF", 3), ("#E8EDF7", 1.5f), ("#59657F", 1));

    /// <summary>How much of the edge its pictures take: along the sides, and at the top and bottom with the corners.</summary>
    public const float Side = 16, End = 30;

    const float Roundness = 26;

    /// <summary>One edge alone, to be laid over another background.</summary>
    public Picture Along(Edge edge) => Picture.Stretch(default, (canvas, size) =>
    {
        // Each edge is cut out of a whole table, which is much larger.
        const float Far = 400;
        Draw(canvas, edge switch
        {
            Edge.Top => SKRect.Create(0, 0, size.Width, Far),
            Edge.Bottom => SKRect.Create(0, size.Height - Far, size.Width, Far),
            Edge.Left => SKRect.Create(0, -End, Far, size.Height + 2 * End),
            _ => SKRect.Create(size.Width - Far, -End, Far, size.Height + 2 * End),
        });
    });

    public void Draw(SKCanvas canvas, SKRect table)
    {
        var outside = new SKRoundRect(SKRect.Inflate(table, 40, 40));
        var inset = Lines.Sum(line => line.Width);
        // It stands above the felt.
        using (var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 4))
        using (var shadow = new SKPaint { IsAntialias = true, Color = SKColors.Black.WithAlpha(150), MaskFilter = blur })
            canvas.DrawRoundRectDifference(outside, Opening(), shadow);

        using var paint = new SKPaint { IsAntialias = true };
        foreach (var (colour, width) in Lines.AsEnumerable().Reverse())
        {
            paint.Color = SKColor.Parse(colour);
            canvas.DrawRoundRectDifference(outside, Opening(), paint);
            inset -= width;
        }
        paint.Color = SKColor.Parse(Stud);
        foreach (var x in new[] { table.Left + 7, table.Right - 7 })
            foreach (var y in new[] { table.Top + 7, table.Bottom - 7 }) canvas.DrawCircle(x, y, 2.5f, paint);

        SKRoundRect Opening() => new(SKRect.Inflate(table, -inset, -inset), Roundness - inset);
    }
}
