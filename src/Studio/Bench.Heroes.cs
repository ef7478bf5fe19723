/*
 * Times three actions on the hero screens: stepping to the next hero, and opening the pickers for
 * heroes and for equipment. Each measurement passes TimeUntilDrawn an action, its undo and
 * CollectMuch, which replaces the player's heroes and equipment in NetworkMgr with generated ones.
 * OpenGrowth and OpenEquipmentPicker read the hero list from there, so it must be filled before
 * they run.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Studio;

// ./dev bench: the screens about heroes, for a player who owns many heroes and pieces of equipment.
internal static partial class Bench
{
    /// <summary>
    /// WeaponSlot serves as the config type, the position of each piece and the slot that the
    /// picker opens for, so these must agree.
    /// </summary>
    private const int OwnedHeroes = 200, OwnedPieces = 500, WeaponSlot = 1;

    private static IEnumerable<Measurement> HeroMeasurements =>
    [
        new("heroes: stepping to the next one, drawn", "ms", Goal: 30,
            () => TimeUntilDrawn(static () => OpenGrowth().rightBtnOnClick(), undo: static () => { }, prepare: CollectMuch)),
        new($"heroes: the picker with {OwnedHeroes} heroes, opened again and drawn", "ms", Goal: 50, () =>
            TimeUntilDrawn(OpenHeroPicker, undo: static () => UIMgr.Ins.CloseAllView(), prepare: CollectMuch)),
        new($"heroes: the picker with {OwnedPieces} pieces, opened again and drawn", "ms", Goal: 50, () =>
            TimeUntilDrawn(OpenEquipmentPicker, undo: static () => UIMgr.Ins.CloseAllView(), prepare: CollectMuch)),
    ];

    /// <summary>Offers every hero who isn't in resonance, the strongest first.</summary>
    private static void OpenHeroPicker() =>
        UIMgr.Ins.OpenView<SelectHeroUI>().init(type: 0, id: 0, count: 1, info: null, selectUIDs: [], others: [], sort: -1);

    private static void OpenEquipmentPicker() =>
        UIMgr.Ins.OpenView<SelectEquipUI>(static picker => picker.onOpened(WeaponSlot, new(NetworkMgr.inst.m_httpRoleInfo![0])));

    /// <summary>
    /// Reuses a view that is already open, so a further step doesn't include opening it.
    /// </summary>
    private static HeroGrowthUI OpenGrowth() =>
        UIMgr.Ins.getView<HeroGrowthUI>() ?? UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened(NetworkMgr.inst.m_httpRoleInfo!, index: 0));

    private static void CollectMuch()
    {
        var player = NetworkMgr.inst;
        var rows = CfgMgr.inst.roleCfg.cfgData.FindAll(static row => row.IsHero);
        var weapons = CfgMgr.inst.equipCfg.cfgData.FindAll(static row => row.type == WeaponSlot);
        // The remainder repeats the config rows when there are fewer than needed. Levels cycle
        // from 1 to 9: hero8 has level 9, hero9 level 1 again.
        player.m_httpRoleInfo = [.. Enumerable.Range(0, OwnedHeroes)
            .Select(i => new HttpRoleInfo { id = $"hero{i}", heroId = rows[i % rows.Count].id, level = 1 + i % 9, star = 5 })];
        // Rebuilt from the new list, so that lookups by id find the same heroes; the ids must be
        // unique, or ToDictionary throws.
        player.m_httpRoleInfoDic = player.m_httpRoleInfo.ToDictionary(static hero => hero.id);
        player.m_httpEquipInfo = [.. Enumerable.Range(0, OwnedPieces)
            .Select(i => new HttpEquipInfo { id = $"piece{i}", equipmentId = weapons[i % weapons.Count].id, position = WeaponSlot, count = 1 })];
        player.m_httpEquipInfoDic = player.m_httpEquipInfo.ToDictionary(static piece => piece.id);
    }
}
