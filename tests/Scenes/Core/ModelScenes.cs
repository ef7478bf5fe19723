/*
 * Builds two gallery scenes from the game's config tables, after Prepare has set up an offline
 * game. The first makes a grid of figures from the role table and keeps their animators in a
 * shared list. Its buttons and later steps use that list, so the step that fills it must come
 * first. The second gathers icon names from several tables and shows them in one virtual list.
 */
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

    /// <summary>The distances between figures in a row, and between the rows, in units of the scene.</summary>
    private const float ColumnDistance = 2.1f, RowDistance = 3.4f;

    private readonly List<Animator> figures = [];

    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("all figures", () =>
        {
            var camera = new SceneObject("camera") { Position = new(0, 24, 31) };
            // The rows run away from the camera, and the aim lies near the fifth one, at z = 6 - 4
            // * 3.4 = -7.6.
            camera.LookAt(new(0, 0, -8));
            camera.Add(new Camera
            {
                FieldOfView = 42, Near = 4, Far = 120,
                Look = new SceneLook { Sky = [new(0, 0x9CD8F8), new(1, 0xDDF4FF)], Ink = .0012f }
            });
            // Heroes in front, the giants at the back.
            var rows = CfgMgr.inst.roleCfg.cfgData.OrderBy(static row => row.IsHero ? 0 : row.id);
            // The sort is stable, so heroes, who share the key 0, keep their table order, and the
            // others follow by id. Names without a template are dropped before Make needs one.
            string[] models = [.. rows.Select(static row => row.mod).Where(AssetCatalog.Current.HasTemplate).Distinct()];
            for (int i = 0; i < models.Length; i++)
            {
                var figure = AssetCatalog.Current.Make(models[i]);
                // Each row is centred. The first one stands 6 units in front of the middle.
                float column = i % Columns - (Columns - 1) / 2f;
                int row = i / Columns;
                // Model 10 has column 1 - 4 = -3 and row 1, so it stands at x = -6.3, z = 2.6.
                figure.Position = new(column * ColumnDistance, 0, 6 - row * RowDistance);
                // Every model needs an animator, because the buttons and the waits use each entry
                // without a null check.
                figures.Add(figure.GetInChildren<Animator>()!);
            }
            // Four buttons in a row, at the bottom of the screen, which is 1280 pixels high.
            string[] clips = [.. figures[0].Set.Clips.Keys];
            for (int i = 0; i < clips.Length; i++)
            {
                // The handler needs its own copy: i is shared by all handlers and equals
                // clips.Length once the loop ends.
                string clip = clips[i];
                var button = new UiButton { Style = "button.secondary", title = clip, TitleSize = 20, Name = clip };
                button.SetSize(168, 44);
                button.onClick.Add(() => figures.ForEach(figure => figure.PlayFrom(clip, 0)));
                // With 6 clips there are (6 + 3) / 4 = 2 rows, at y = 1170 and 1220; clip 5 lands
                // at x = 188 in the second.
                Place(button, 12 + i % 4 * 176, 1270 - 50 * ((clips.Length + 3) / 4) + i / 4 * 50);
            }
        });
        Step("an attack", () => Tap("Attack"));
        Until("all attack", () => figures.TrueForAll(static figure => figure.State == "Attack"));
        Step("victory", () => Tap("Victory"));
        Wait(400);
        Until("all cheer", () => figures.TrueForAll(static figure => figure.State == "Victory"));
    }
}

/// <summary>All pictures used in the tables: items, skills, states, portraits.</summary>
public sealed class IconsScene : GalleryScene
{
    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps() => Step("all icons", () =>
    {
        var tables = CfgMgr.inst;
        string?[] allNames =
        [
            .. tables.itemCfg.cfgData.Select(static row => row.icon),
            .. tables.equipCfg.cfgData.Select(static row => row.icon),
            .. tables.runeInfoCfg.cfgData.Select(static row => row.icon),
            .. tables.skillCfg.cfgData.Select(static row => row.icon),
            .. JsonManager.buffInfos.Select(static row => row.icon),
            .. tables.playerHeadCfg.cfgData.Select(static row => row.url),
        ];
        // Rows may share an icon or have none, so each name is kept once and empty ones are left
        // out.
        string?[] names = [.. allNames.Where(static name => !string.IsNullOrEmpty(name)).Distinct()];
        var list = new UiList { Flow = ListFlow.Grid, ColumnCount = 5, ColumnGap = 20, RowGap = 20, RowLayout = "kit://Main/itemCell" };
        Place(list, 14, 14);
        list.SetSize(692, 1252);
        list.FillRow = (index, cell) => ((Main.itemCell)cell).m_icon.Url = "kit://Main/" + names[index];
        list.MakeVirtual();
        // Set last, when FillRow is in place; the count must match names, which FillRow indexes.
        list.numItems = names.Length;
    });
}
