namespace Toybox.Client;

/// <summary>
/// The ring in front of the resonance hall in the town. It shows the models of the five leaders, which are the player's strongest heroes. When
/// the player has super resonance, it shows a light in place of them.
/// </summary>
public static class ResonanceRing
{
    /// <summary>Shows the current leaders. Replaces only the models that have changed, so it can be called often.</summary>
    public static void Fill()
    {
        if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Sync)) return;
        var town = StartMgr.inst;
        SceneObject?[] anchors = [town.syncTop1, town.syncTop2, town.syncTop3, town.syncTop4, town.syncTop5];
        for (int i = 0; i < anchors.Length; i++)
        {
            var leader = Leader(i);
            createModel(anchors[i], leader == null ? null : UsefulStuff.toRoleCfg(leader.heroId).mod);
        }
        createModel(town.syncTopMax, ResonanceState.IsSuper ? "Eff_SyncSuper" : null);
    }

    /// <summary>The leader on a place of the ring (0 to 4); null for an empty place.</summary>
    public static HttpRoleInfo? Leader(int place) => ResonanceState.IsSuper ? null : NetworkMgr.inst.getRoleInfo(ResonanceState.Leaders[place]);

    /// <param name="key">The asset key of the model or effect; null to show nothing.</param>
    private static void createModel(SceneObject? anchor, string? key)
    {
        if (anchor.IsNullOrDestroyed()) return;
        // The name of each model is its asset key.
        var shownModel = anchor.Children.LastOrDefault(static model => !model.IsNullOrDestroyed());
        if (shownModel?.Name == key) return;
        foreach (var oldModel in anchor.Children.ToArray()) oldModel.Destroy();
        if (key == null) return;
        var model = AssetCatalog.Current.Make(key, anchor);
        model.Name = key;
        model.Get<Animator>()?.Play("UIShow");
    }
}
