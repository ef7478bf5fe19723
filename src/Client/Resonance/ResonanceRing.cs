namespace Toybox.Client;

/// <summary>The ring in front of the resonance hall: shows the five leaders, or the light that replaces them later.</summary>
public static class ResonanceRing
{
    /// <summary>Changes only the places where the hero has changed, so it can be called often.</summary>
    public static void Fill()
    {
        if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Sync)) return;
        var town = StartMgr.inst;
        SceneObject?[] anchors = [town.syncTop1, town.syncTop2, town.syncTop3, town.syncTop4, town.syncTop5];
        for (int i = 0; i < anchors.Length; i++)
            createModel(anchors[i], Leader(i) is { } hero ? UsefulStuff.toRoleCfg(hero.heroId).mod : null);
        createModel(town.syncTopMax, ResonanceState.IsSuper ? "Eff_SyncSuper" : null);
    }

    public static HttpRoleInfo? Leader(int place) => ResonanceState.IsSuper ? null : NetworkMgr.inst.getRoleInfo(ResonanceState.Leaders[place]);

    private static void createModel(SceneObject? anchor, string? key)
    {
        if (anchor.IsNullOrDestroyed() || anchor.Children.LastOrDefault(static model => !model.IsNullOrDestroyed())?.Name == key) return;
        foreach (var before in anchor.Children.ToArray()) before.Destroy();
        if (key == null) return;
        var model = AssetCatalog.Current.Make(key, anchor);
        model.Name = key;
        model.Get<Animator>()?.Play("UIShow");
    }
}
