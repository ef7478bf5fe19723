namespace Toybox.UiKit;

/// <summary>
/// Finds elements by their names in code: <c>ShopUI.m_shopList[2].m_buyBtn</c>. A number is the index of an item in a list, or of a child
/// in any other component.
/// </summary>
public static class UiPath
{
    /// <exception cref="InvalidOperationException">It isn't there; the message says where the path ends.</exception>
    public static UiObject Find(string path)
    {
        UiObject? at = null;
        foreach (string part in path.Split('.'))
        {
            int bracket = part.IndexOf('[');
            string name = bracket < 0 ? part : part[..bracket];
            at = at == null ? View(name) : Member(at, name) ?? throw Missing(path, name, at);
            if (bracket < 0) continue;
            int index = int.Parse(part[(bracket + 1)..^1]);
            at = Item(at, index) ?? throw Missing(path, $"[{index}]", at);
        }
        return at!;
    }

    public static UiObject? FindOrNull(string path)
    {
        try
        {
            return Find(path);
        }
        catch (InvalidOperationException)
        {
            return null;
        }
    }

    private static UiObject View(string name)
    {
        var views = UiRoot.Ins._children.OfType<UiComponent>()
            .SelectMany(static child => child is UiWindow { Content: { } content } ? [content, child] : new[] { child }).ToList();
        return views.FindLast(view => view.LayoutName == name || view.GetType().Name == name || view.Name == name)
            ?? throw new InvalidOperationException(
                $"{name} is not open. Open are: {string.Join(", ", views.Select(static view => view.LayoutName))}.");
    }

    private static UiObject? Member(UiObject at, string name) =>
        at is not UiComponent component ? null : component.FindElement(name.StartsWith("m_", StringComparison.Ordinal) ? name[2..] : name);

    private static UiObject? Item(UiObject at, int index)
    {
        if (at is UiList list) index = list.ChildIndexOfItem(index);
        return at is UiComponent component && index >= 0 && index < component.ChildCount ? component.ChildAt(index) : null;
    }

    private static InvalidOperationException Missing(string path, string part, UiObject at) =>
        new($"{path}: {at.Path} has no {part}."
            + (at is UiList list
                ? $" The list has {list.numItems} rows."
                : at is UiComponent component ? $" It has {string.Join(", ", component.ElementNames)}."
                : ""));
}
