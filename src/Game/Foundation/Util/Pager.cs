using System.Collections;

namespace GinRummy.Game;

/// <summary>A sequence in pages of equal size, of which the last may be shorter. It counts the pages that have been loaded.</summary>
sealed class Pager<T>(int pageSize, IEnumerable<T> content) : IEnumerable<T[]>
{
    readonly T[][] pages = [.. content.Chunk(Math.Max(1, pageSize))];
    int pagesCompleted;

    public int PageSize => pageSize;
    public int NumberPages => pages.Length;

    public void SetPageComplete() => pagesCompleted++;
    public bool AreAllPagesLoaded() => pagesCompleted == NumberPages;

    public IEnumerator<T[]> GetEnumerator() => pages.AsEnumerable().GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
