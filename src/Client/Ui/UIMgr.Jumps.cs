using Main;

namespace Toybox.Client;

// Jumps to features, from an item's sources, a task or a suggestion.
public sealed partial class UIMgr
{
    /// <summary>The <see cref="SystemCfg.systemType"/> of features that must have no other screen than the hub below them.</summary>
    private const int ClosesScreens = 2;

    /// <summary>Opens a feature by its id. The class that opens it is marked with <see cref="FeatureAttribute"/>.</summary>
    public void jumpSystem(int system)
    {
        if (system == 0) return;
        // Before the checks: if the feature is locked, the message appears over the hub.
        if (UsefulStuff.toSystemCfg(system).systemType == ClosesScreens) ReturnToHub();
        // Some features are only parts of other screens, so there is nothing to open. For any other unmarked feature, OpenFeature throws.
        if (FeatureJumps.Find(system) == null && !FeatureWays.Exists(system)) return;
        int requiredFeature = FeatureJumps.GateOf(system);
        if (requiredFeature > 0 && !UsefulStuff.tryOpen(requiredFeature)) return;
        OpenFeature((E_SYSTEM_TYPE)system);
    }

    /// <summary>Opens a feature, whether it is unlocked or not.</summary>
    public void OpenFeature(E_SYSTEM_TYPE feature)
    {
        var open = FeatureJumps.Find((int)feature)
            ?? throw new InvalidOperationException($"No class or method is marked with the feature {feature}.");
        var screensBefore = OpenScreens().ToList();
        open(feature);
        // If the target screen was already open, the jump returns to it. Close the screens above it, or they would cover it.
        var target = OpenScreens().LastOrDefault();
        if (target == null) return;
        int place = screensBefore.FindIndex(screen => ClassOf(screen) == ClassOf(target));
        if (place < 0) return;
        foreach (var screen in screensBefore.Skip(place + 1).Where(static screen => screen.Parent != null))
        {
            if (screen is UiWindow window) window.Hide();
            else screen.close();
        }
    }

    /// <summary>The open views and windows, from bottom to top. Views that are always on top, like a guide, don't count.</summary>
    private IEnumerable<UiComponent> OpenScreens() =>
        UiRoot.Ins._children.OfType<UiComponent>()
            .Where(view => view is { visible: true, DrawOrder: 0 } && (view is UiWindow || UIPool.ContainsValue(view)));

    /// <summary>The class of a view. For a window, the class of its content.</summary>
    private static Type ClassOf(UiComponent screen) => screen is UiWindow { Content: { } content } ? content.GetType() : screen.GetType();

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
