using Toybox.Engine;
using Toybox.UiKit.Drawing;
using static Toybox.UiKit.Drawing.FrameState;
using static Toybox.UiKit.Drawing.TextAlign;

namespace Toybox.UiKit.Tests.Drawing;

/// <summary>Draws every part once and saves the sheets in artifacts/sheets, to be compared by eye with the look that was agreed on.</summary>
public sealed class SheetTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Entered entered;

    public SheetTests() => entered = host.Context.Enter();

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    [Fact]
    public void Cells_cards_buttons_and_marks()
    {
        using var s = new Sheet();
        s.Page("格子与按钮", "cell / card / button");
        s.Heading(16, 82, "物品格 cell.q1–q7");
        string[] icons = ["potion", "boots", "armor", "book", "exp", "peach", "rune"], counts = ["10", "1", "1", "3", "600", "1", "2"];
        for (int q = 0; q < 7; q++)
        {
            s.Cell(20 + q * 98, 108, 88, $"q{q + 1}", icons[q], counts[q]);
            s.Label(64 + q * 98, 212, $"q{q + 1} {"凡良精珍绝仙神"[q]}");
        }
        s.Heading(16, 246, "角标与状态");
        s.Cell(22, 276, 102, "q3", "ticket", "1");
        s.Red(119, 281, 12);
        s.Cell(137, 276, 102, "q5", "peach");
        s.Frame("mark.camp", 141, 280, 27, 27, param: "camp1");
        s.Frame("mark.stars", 137, 353, 102, 18, param: "5");
        s.Cell(252, 276, 102, "q5", "armor");
        s.Frame("badge.rank", 317, 276, 36, 29, param: "T3");
        s.Frame("badge.suit", 255, 349, 24, 24);
        s.Cell(367, 276, 102, "q4", "book", "1");
        s.Frame("badge.new", 362, 269, 44, 24);
        s.Cell(482, 276, 102, "q6", "ring", "1", "cell.selected");
        s.Cell(597, 276, 102, "q2", "rune", "", "cell.locked");
        string[] names = ["红点", "星级·阵营", "专属·阶", "新", "选中", "未解锁"];
        for (int i = 0; i < 6; i++) s.Label(73 + i * 115, 396, names[i]);
        s.Cell(22, 420, 102, "q3", "gold", "1万", "cell.claimed");
        s.Label(73, 540, "已领取");
        s.Cell(137, 420, 102, "q4", "gem", "60", "cell.sold");
        s.Label(188, 540, "售罄");
        s.Frame("cell.empty", 252, 420, 102, 102);
        s.Label(303, 540, "空格");
        Card(s, 370, 416, "q5", "camp1", "Lv80", 12, selected: true);
        Card(s, 482, 416, "q4", "camp4", "Lv70", 4, tag: "出战");
        s.Red(578, 420);
        Card(s, 594, 416, "q3", "camp2", "Lv60", 3);

        s.Heading(16, 576, "按钮：正常 / 按下 / 灰");
        string[] styles = ["primary", "secondary", "free", "danger", "special", "quiet"], captions = ["主要", "次要", "免费", "危险", "召唤", "取消"];
        for (int i = 0; i < 6; i++)
        {
            s.Button(20 + i * 115, 606, 104, 66, "button." + styles[i], captions[i], 28);
            s.Button(20 + i * 115, 688, 104, 66, "button." + styles[i], captions[i], 28, Pressed);
        }
        s.Button(20, 772, 220, 80, "button.primary", "未开启", 30, Off, "lock");
        s.Button(254, 772, 214, 80, "button.primary", "3.2万", 32, icon: "gold");
        s.Button(482, 772, 218, 80, "button.secondary", "280", 32, icon: "gem", red: true);
        s.Button(20, 872, 330, 96, "button.primary", "召唤十次", 34, icon: "ticket", sub: "10 / 10", red: true);
        s.Button(366, 872, 334, 96, "button.primary", "升级", 38);
        s.Frame("pill.count", 600, 892, 76, 44);
        s.Text("×5", 638, 914, Theme.Current.Frame("pill.count").Caption(Normal)!);

        s.Heading(16, 1004, "圆钮与标记");
        s.Frame("button.round", 21, 1029, 66, 66, param: "back");
        s.Frame("button.round.night", 101, 1029, 66, 66, param: "fwd");
        s.Frame("button.close", 182, 1032, 60, 60);
        s.Frame("button.round.secondary", 256, 1032, 60, 60, param: "q");
        s.Frame("button.round.free", 330, 1032, 60, 60, param: "refresh");
        s.Frame("button.plus", 403, 1041, 42, 42);
        s.Red(474, 1062);
        s.Icon("lock", 494, 1036, 54);
        for (int i = 1; i < 5; i++) s.Frame("mark.camp", 556.5f + (i - 1) * 39, 1046.5f, 31, 31, param: "camp" + i);
        for (int q = 1; q < 8; q++) s.Frame("mark.quality", 24 + (q - 1) * 58, 1122, 46, 46, param: "q" + q);
        foreach (var (y, count, text) in new[] { (1130, "3", "1–5 星"), (1172, "7", "6–10 星"), (1214, "12", "11–15 星") })
        {
            s.Frame("mark.stars", 440, y - 15, 156, 30, param: count);
            s.Text(text, 602, y, "text.note", Left, 23);
        }
        Chip(s, 20, 1196, 200, "gold", "128.6万");
        Chip(s, 236, 1196, 186, "gem", "8,450");
        s.Text("q1–q7 品质章 · 货币条", 24, 1260, "text.note", Left, 22);
        s.Save("sheet-1");
    }

    private static void Chip(Sheet s, float x, float y, float width, string icon, string text)
    {
        s.Frame("chip", x + 14, y, width - 14, 46);
        s.Icon(icon, x - 4, y - 7, 60);
        s.Text(text, x + 57 + (width - 103) / 2, y + 23, "text.plate");
        s.Frame("button.plus", x + width - 42, y + 4, 38, 38);
    }

    private static void Card(Sheet s, float x, float y, string quality, string camp, string level, int stars, bool selected = false, string tag = "")
    {
        const float w = 100, h = 127;
        if (selected) s.Frame("card.selected", x, y, w, h);
        s.Frame("card.hero", x, y, w, h, param: quality);
        s.Frame("card.field", x, y, w, h, param: camp);
        s.Icon("hero", x + 12, y + 24, 76);
        s.Frame("card.shade", x, y, w, h);
        s.Frame("mark.camp", x + 2.3f, y + 2.3f, 24, 24, param: camp);
        s.Text(level, x + w - 7, y + 16, "text.min", Right, 17);
        s.Frame("mark.stars", x, y + h - 25, w, 16, param: stars.ToString());
        if (tag.Length > 0)
        {
            s.Frame("tag", x + 26, y + 84, 48, 20);
            s.Text(tag, x + 50, y + 94, Theme.Current.Frame("tag").Caption(Normal)! with { Size = 15 });
        }
        if (selected) s.Frame("card.outline", x, y, w, h);
    }
}
