using Main;

namespace Toybox.Client;

// Jumps to features, from an item's sources, a task or a suggestion.
public sealed partial class UIMgr
{
    private const int OnHub = 2;

    /// <summary>Opens a feature by its id. The class that opens it is marked with <see cref="FeatureAttribute"/>.</summary>
    public void jumpSystem(int system)
    {
        if (system == 0) return;
        if (UsefulStuff.toSystemCfg(system).systemType == OnHub) ReturnToHub();
        if (FeatureJumps.Find(system) == null && !FeatureWays.Exists(system)) return;
        if (FeatureJumps.GateOf(system) is > 0 and var gate && !UsefulStuff.tryOpen(gate)) return;
        OpenFeature((E_SYSTEM_TYPE)system);
    }

    /// <summary>Opens a feature, whether it is unlocked or not.</summary>
    public void OpenFeature(E_SYSTEM_TYPE feature)
    {
        var open = FeatureJumps.Find((int)feature) ?? throw new InvalidOperationException($"The feature {feature} has no door.");
        var before = Screens().ToList();
        open(feature);
        // If the target screen is already open, the jump returns to it. Close the screens above it, or they would cover it.
        var arrived = Screens().LastOrDefault();
        int place = before.FindIndex(screen => arrived != null && KindOf(screen) == KindOf(arrived));
        if (place < 0) return;
        foreach (var left in before.Skip(place + 1).Where(static screen => screen.Parent != null))
            if (left is UiWindow window) window.Hide();
            else left.close();
    }

    /// <summary>The open views and windows, from bottom to top. Views that are always on top, like a guide, don't count.</summary>
    private IEnumerable<UiComponent> Screens() =>
        UiRoot.Ins._children.OfType<UiComponent>()
            .Where(view => view is { visible: true, DrawOrder: 0 } && (view is UiWindow || UIPool.ContainsValue(view)));

    private static Type KindOf(UiComponent screen) => (screen is UiWindow { Content: { } content } ? content : screen).GetType();

    /// <summary>Closes everything but the hub.</summary>
    public void CloseScreens()
    {
        ViewWindowExt.HideWindows();
        foreach (var view in UIPool.Values.ToArray())
            if (view is not StartUI && view.Parent != null) view.close();
    }

    private void ReturnToHub()
    {
        CloseScreens();
        // The closed hub is kept in memory.
        if (!isOpen<StartUI>()) OpenView<StartUI>();
    }
}
