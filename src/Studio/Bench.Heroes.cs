using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Studio;

// The screens about heroes, for a player who has collected much.
internal static partial class Bench
{
    private const int OwnedHeroes = 200, OwnedPieces = 500;

    private static IEnumerable<Figure> HeroFigures =>
    [
        new("heroes: stepping to the next one, drawn", "ms", 30,
            () => Widgets(static _ => OpenGrowth().rightBtnOnClick(), static () => { }, Collect)),
        new($"heroes: the picker with {OwnedHeroes} heroes, opened again and drawn", "ms", 50, () =>
            Widgets(static _ => UIMgr.Ins.OpenView<SelectHeroUI>().init(0, 0, 1, null, [], [], -1), static () => UIMgr.Ins.CloseAllView(), Collect)),
        new($"heroes: the picker with {OwnedPieces} pieces, opened again and drawn", "ms", 50, () =>
            Widgets(static _ => UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(1, new(NetworkMgr.inst.m_httpRoleInfo![0]))),
                static () => UIMgr.Ins.CloseAllView(), Collect)),
    ];

    private static HeroGrowthUI OpenGrowth() =>
        UIMgr.Ins.getView<HeroGrowthUI>() ?? UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened(NetworkMgr.inst.m_httpRoleInfo!, 0));

    private static void Collect()
    {
        var player = NetworkMgr.inst;
        var rows = CfgMgr.inst.roleCfg.cfgData.FindAll(static row => row.IsHero);
        var weapons = CfgMgr.inst.equipCfg.cfgData.FindAll(static row => row.type == 1);
        player.m_httpRoleInfo = [.. Enumerable.Range(0, OwnedHeroes)
            .Select(i => new HttpRoleInfo { id = $"hero{i}", heroId = rows[i % rows.Count].id, level = 1 + i % 9, star = 5 })];
        player.m_httpRoleInfoDic = player.m_httpRoleInfo.ToDictionary(static hero => hero.id);
        player.m_httpEquipInfo = [.. Enumerable.Range(0, OwnedPieces)
            .Select(i => new HttpEquipInfo { id = $"piece{i}", equipmentId = weapons[i % weapons.Count].id, position = 1, count = 1 })];
        player.m_httpEquipInfoDic = player.m_httpEquipInfo.ToDictionary(static piece => piece.id);
    }
}
