using Main;

namespace Toybox.Client;

// Jumps: from a source of an item, a task or an advice straight to a feature.
public sealed partial class UIMgr
{
    private const int OnHub = 2;
    private const string HubKey = "Main.StartUI";

    /// <summary>Leads the player to a feature by its id. Who opens it says so with <see cref="FeatureAttribute"/>.</summary>
    public void jumpSystem(int system)
    {
        if (system == 0) return;
        if (UsefulStuff.toSystemCfg(system).systemType == OnHub) ReturnToHub();
        var open = FeatureJumps.Find(system);
        if (open == null && !FeatureWays.Exists(system)) return;
        if (FeatureJumps.GateOf(system) is > 0 and var gate && !UsefulStuff.tryOpen(gate)) return;
        if (open != null) open((E_SYSTEM_TYPE)system);
        else OpenView<FeatureUI>(UsefulStuff.toSystemCfg(system).name);
    }

    /// <summary>Whether there is a screen of this class.</summary>
    public static bool HasView(string name) => UiFactory.Current.Has(UiFactory.AddressOf(name, "Main"));

    /// <summary>
    /// Opens a screen by the name of its class, for rooms that don't know one another. One that isn't built yet is an empty
    /// page with this title.
    /// </summary>
    public UiComponent OpenNamed(string name, object? customData = null, string title = "", bool asDialog = false)
    {
        if (!HasView(name)) return OpenView<FeatureUI>(title);
        string url = UiFactory.AddressOf(name, "Main");
        string key = "Main." + name;
        UiComponent Build() => UiFactory.Current.Create(url);
        return asDialog ? Shaded(closeEvent => Open(key, Build, customData, 0, closeEvent, true, false), ShadeAlpha, Shade, null)
            : Open(key, Build, customData, 0, null, true, false);
    }

    private void ReturnToHub()
    {
        foreach (var (key, view) in UIPool.ToArray())
            if (key != HubKey && view.parent != null) view.close();
        // It is kept while it is closed.
        if (!isOpen<StartUI>()) OpenView<StartUI>();
    }
}
