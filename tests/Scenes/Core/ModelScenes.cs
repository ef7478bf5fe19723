using System.Numerics;
using Toybox.Battle;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>All figures in rows, with a button for each animation.</summary>
public sealed class FiguresScene : GalleryScene
{
    private const int Columns = 9;
    private const float Apart = 2.1f, Behind = 3.4f;
    private readonly List<Animator> figures = [];

    public override void Prepare() => OfflineGame.Prepare(1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("everybody", () =>
        {
            var eye = new SceneObject("eye") { Position = new(0, 24, 31) };
            eye.LookAt(new(0, 0, -8));
            eye.Add(new Camera
            {
                FieldOfView = 42, Near = 4, Far = 120,
                Look = new SceneLook { Sky = [new(0, 0x9CD8F8), new(1, 0xDDF4FF)], Ink = .0012f }
            });
            // Heroes in front, the giants at the back.
            string[] models = [.. CfgMgr.inst.roleCfg.cfgData.OrderBy(static row => row.IsHero ? 0 : row.id)
                .Select(static row => row.mod).Where(AssetCatalog.Current.HasTemplate).Distinct()];
            for (int i = 0; i < models.Length; i++)
            {
                var figure = AssetCatalog.Current.Make(models[i]);
                figure.Position = new((i % Columns - (Columns - 1) / 2f) * Apart, 0, 6 - i / Columns * Behind);
                figures.Add(figure.GetInChildren<Animator>()!);
            }
            string[] clips = [.. figures[0].Set.Clips.Keys];
            for (int i = 0; i < clips.Length; i++)
            {
                string clip = clips[i];
                var button = new UiButton { Style = "button.secondary", title = clip, TitleSize = 20, Name = clip };
                button.SetSize(168, 44);
                button.onClick.Add(() => figures.ForEach(figure => figure.PlayFrom(clip, 0)));
                Place(button, 12 + i % 4 * 176, 1270 - 50 * ((clips.Length + 3) / 4) + i / 4 * 50);
            }
        });
        Step("a blow", () => Tap("Attack"));
        Until("all strike", () => figures.TrueForAll(static figure => figure.State == "Attack"));
        Step("victory", () => Tap("Victory"));
        Wait(400);
        Until("all cheer", () => figures.TrueForAll(static figure => figure.State == "Victory"));
    }
}

/// <summary>All pictures used in the tables: items, skills, states, portraits.</summary>
public sealed class IconsScene : GalleryScene
{
    public override void Prepare() => OfflineGame.Prepare(1, ReferenceTeam.Starters);

    protected override void Steps() => Step("all icons", () =>
    {
        var tables = CfgMgr.inst;
        string[] names =
        [
            .. tables.itemCfg.cfgData.Select(static row => row.icon).Concat(tables.equipCfg.cfgData.Select(static row => row.icon))
                .Concat(tables.runeInfoCfg.cfgData.Select(static row => row.icon)).Concat(tables.skillCfg.cfgData.Select(static row => row.icon))
                .Concat(JsonManager.buffInfos.Select(static row => row.icon)).Concat(tables.playerHeadCfg.cfgData.Select(static row => row.url))
                .Where(static name => !string.IsNullOrEmpty(name)).Distinct(),
        ];
        var list = new UiList { Flow = ListFlow.Grid, ColumnCount = 5, ColumnGap = 20, RowGap = 20, RowLayout = "kit://Main/itemCell" };
        Place(list, 14, 14);
        list.SetSize(692, 1252);
        list.FillRow = (index, cell) => ((Main.itemCell)cell).m_icon.Url = "kit://Main/" + names[index];
        list.MakeVirtual();
        list.numItems = names.Length;
    });
}
