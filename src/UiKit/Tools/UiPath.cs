namespace Toybox.UiKit;

/// <summary>
/// Finds elements for tests and scripts by a path of their names in code, such as <c>ShopUI.m_shopList[2].m_buyBtn</c>. It begins with an
/// open view. A number is the index of an item in a list, or of a child in any other component.
/// </summary>
public static class UiPath
{
    /// <exception cref="InvalidOperationException">There is no such element; the message says which part of the path is missing.</exception>
    public static UiObject Find(string path)
    {
        UiObject? element = null;
        foreach (string part in path.Split('.'))
        {
            int bracket = part.IndexOf('[');
            string name = bracket < 0 ? part : part[..bracket];
            element = element == null ? FindView(name) : FindMember(element, name) ?? throw Missing(path, name, element);
            if (bracket < 0) continue;
            int index = int.Parse(part[(bracket + 1)..^1]);
            element = FindItem(element, index) ?? throw Missing(path, $"[{index}]", element);
        }
        return element!;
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

    private static UiObject FindView(string name)
    {
        var views = new List<UiComponent>();
        foreach (var child in UiRoot.Ins._children.OfType<UiComponent>())
        {
            // A window is also found by the name of its content.
            if (child is UiWindow { Content: { } content }) views.Add(content);
            views.Add(child);
        }
        return views.FindLast(view => view.LayoutName == name || view.GetType().Name == name || view.Name == name)
            ?? throw new InvalidOperationException(
                $"{name} is not open. Open are: {string.Join(", ", views.Select(static view => view.LayoutName))}.");
    }

    private static UiObject? FindMember(UiObject parent, string name)
    {
        string elementName = name.StartsWith("m_", StringComparison.Ordinal) ? name["m_".Length..] : name;
        return (parent as UiComponent)?.FindElement(elementName);
    }

    private static UiObject? FindItem(UiObject parent, int index)
    {
        int childIndex = parent is UiList list ? list.ChildIndexOfItem(index) : index;
        return parent is UiComponent component && childIndex >= 0 && childIndex < component.ChildCount ? component.ChildAt(childIndex) : null;
    }

    private static InvalidOperationException Missing(string path, string part, UiObject parent)
    {
        string content = parent switch
        {
            UiList list => $" The list has {list.numItems} rows.",
            UiComponent component => $" It has {string.Join(", ", component.ElementNames)}.",
            _ => "",
        };
        return new($"{path}: {parent.Path} has no {part}.{content}");
    }
}
