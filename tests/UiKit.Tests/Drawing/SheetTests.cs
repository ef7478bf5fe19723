/*
 * Draws samples of the theme's frames, texts, icons and buttons at fixed places, one image for
 * each test. The constructor enters the context of a fresh host, the test then draws on a Sheet of
 * its own, and Dispose leaves the context. What is drawn later lies over what was drawn before, so
 * the order of calls is part of the picture. Save comes last, under a name that differs from test
 * to test. Toast, Chip and Card build elements of several layers from one position; elsewhere, a
 * frame and the texts on it have separate coordinates and must be moved together.
 */
using Toybox.Engine;
using Toybox.UiKit.Drawing;
using static Toybox.UiKit.Drawing.FrameState;
using static Toybox.UiKit.Drawing.TextAlign;

namespace Toybox.UiKit.Tests.Drawing;

/// <summary>
/// Draws all styles of the theme on sheets, which are saved in artifacts/sheets. The tests only fail if something isn't visible; how it looks
/// is for people to judge. The numbers are positions and sizes: x, y, width and height, in this order.
/// </summary>
public sealed class SheetTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so no test shares its host with
    /// another. The initializer runs before the constructor's body, which needs the host's context.
    /// </summary>
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope contextScope;

    public SheetTests() => contextScope = host.Context.Enter();

    public void Dispose()
    {
        // The reverse of the order in which they were made: the scope belongs to the host's
        // context, so it ends while the host still exists.
        contextScope.Dispose();
        host.Dispose();
    }

    [Fact]
    public void Cells_cards_buttons_and_marks()
    {
        using var s = new Sheet();
        s.Page("格子与按钮", "cell / card / button");
        s.Heading(16, 82, "物品格 cell.q1–q7");
        // Both arrays are read with the same index as the qualities, so they need seven entries
        // each.
        string[] icons = ["potion", "boots", "armor", "book", "exp", "peach", "rune"], counts = ["10", "1", "1", "3", "600", "1", "2"];
        // The cells are 88 wide and 98 apart, which leaves gaps of 10. The last one begins at 20 +
        // 6 * 98 = 608 and ends at 696, within the 720 of the sheet's full-width backdrops.
        for (int q = 0; q < 7; q++)
        {
            s.Cell(20 + q * 98, 108, 88, $"q{q + 1}", icons[q], counts[q]);
            // 64 is the middle of the first cell, 20 + 88 / 2. The index picks one character of
            // the string, so q = 2 gives "q3 精".
            s.Label(64 + q * 98, 212, $"q{q + 1} {"凡良精珍绝仙神"[q]}");
        }
        s.Heading(16, 246, "角标与状态");
        // Six cells of 102 stand 115 apart, from 22 to 597. Dots, marks and badges follow their
        // cell, because the cell would cover them otherwise.
        s.Cell(22, 276, 102, "q3", "ticket", "1");
        s.RedDot(119, 281, 12);
        s.Cell(137, 276, 102, "q5", "peach");
        s.Frame("mark.camp", 141, 280, 27, 27, param: "1");
        s.Frame("mark.stars", 137, 353, 102, 18, param: "5");
        s.Cell(252, 276, 102, "q5", "armor");
        s.Frame("badge.rank", 317, 276, 36, 29, param: "T3");
        s.Frame("badge.suit", 255, 349, 24, 24);
        s.Cell(367, 276, 102, "q4", "book", "1");
        s.Frame("badge.new", 362, 269, 44, 24);
        s.Cell(482, 276, 102, "q6", "ring", "1", "cell.selected");
        s.Cell(597, 276, 102, "q2", "rune", "", "cell.locked");
        string[] names = ["红点", "星级·阵营", "专属·阶", "新", "选中", "未解锁"];
        // 73 is the middle of the first cell, 22 + 102 / 2. The names are in the order of the
        // cells from left to right, so a cell that moves must take its name along.
        for (int i = 0; i < 6; i++) s.Label(73 + i * 115, 396, names[i]);
        s.Cell(22, 420, 102, "q3", "gold", "1万", "cell.claimed");
        s.Label(73, 540, "已领取");
        s.Cell(137, 420, 102, "q4", "gem", "60", "cell.sold");
        s.Label(188, 540, "售罄");
        s.Frame("cell.empty", 252, 420, 102, 102);
        s.Label(303, 540, "空格");
        Card(s, 370, 416, "q5", "1", "Lv80", 12, selected: true);
        Card(s, 482, 416, "q4", "4", "Lv70", 4, tag: "出战");
        // Sits near the upper right corner of the second card, which spans 482 to 582, and so has
        // to be drawn after it.
        s.RedDot(578, 420);
        Card(s, 594, 416, "q3", "2", "Lv60", 3);

        s.Heading(16, 576, "按钮：正常 / 按下 / 灰");
        string[] styles = ["primary", "secondary", "free", "danger", "special", "quiet"], captions = ["主要", "次要", "免费", "危险", "召唤", "取消"];
        // One column for each style: the normal button above and the pressed one 82 below it,
        // which leaves a gap of 16 between them. The style's name is put together from "button."
        // and the entry, so an entry must be the last part of a name in the theme.
        for (int i = 0; i < 6; i++)
        {
            s.Button(20 + i * 115, 606, 104, 66, "button." + styles[i], captions[i], 28);
            s.Button(20 + i * 115, 688, 104, 66, "button." + styles[i], captions[i], 28, Pressed);
        }
        s.Button(20, 772, 220, 80, "button.primary", "未开启", 30, Off, "lock");
        s.Button(254, 772, 214, 80, "button.primary", "3.2万", 32, icon: "gold");
        s.Button(482, 772, 218, 80, "button.secondary", "280", 32, icon: "gem", redDot: true);
        s.Button(20, 872, 330, 96, "button.primary", "召唤十次", 34, icon: "ticket", sub: "10 / 10", redDot: true);
        s.Button(366, 872, 334, 96, "button.primary", "升级", 38);
        // Lies on the right end of the button drawn just before, which spans 366 to 700. The text
        // goes to the middle of the pill: 600 + 76 / 2 = 638 and 892 + 44 / 2 = 914.
        s.Frame("pill.count", 600, 892, 76, 44);
        s.Text("×5", 638, 914, Theme.Current.Frame("pill.count").Caption(Normal)!);

        s.Heading(16, 1004, "圆钮与标记");
        s.Frame("button.round", 21, 1029, 66, 66, param: "back");
        s.Frame("button.round.night", 101, 1029, 66, 66, param: "fwd");
        s.Frame("button.close", 182, 1032, 60, 60);
        s.Frame("button.round.secondary", 256, 1032, 60, 60, param: "q");
        s.Frame("button.round.free", 330, 1032, 60, 60, param: "refresh");
        s.Frame("button.plus", 403, 1041, 42, 42);
        s.RedDot(474, 1062);
        s.Icon("lock", 494, 1036, 54);
        for (int i = 1; i < 5; i++) s.Frame("mark.camp", 556.5f + (i - 1) * 39, 1046.5f, 31, 31, param: i.ToString());
        for (int q = 1; q < 8; q++) s.Frame("mark.quality", 24 + (q - 1) * 58, 1122, 46, 46, param: "q" + q);
        // Shows one count out of each range that the text names: 3, 7 and 12 stars. Here y is the
        // middle of the row, so the frame, which is 30 high, starts 15 above it.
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

    [Fact]
    public void Controls_bars_and_hints()
    {
        using var s = new Sheet();
        s.Page("控件与提示", "control / hint");
        s.Heading(16, 82, "页签 tab");
        // The tabs are 160 wide and 170 apart. The dots go to the even ones, so that they are seen
        // on a selected tab and on a normal one.
        foreach (var (i, name, state) in new[] { (0, "每日", Selected), (1, "每周", Normal), (2, "主线", Normal), (3, "功勋", Off) })
        {
            s.Frame("tab", 24 + i * 170, 106, 160, 66, state);
            var style = Theme.Current.Frame("tab").Caption(state)!;
            if (state == Off) s.Icon("lock", 24 + i * 170 + 35, 125, 36);
            // 80 is the middle of the tab. A locked tab moves its name 15 to the right to make
            // room for the lock, and the selected one has its name 4 higher, just as its dot is 8
            // higher.
            s.Text(name, 24 + i * 170 + 80 + (state == Off ? 15 : 0), state == Selected ? 140 : 144, style);
            if (i % 2 == 0) s.RedDot(24 + i * 170 + 148, state == Selected ? 110 : 118);
        }
        // Here, the golden end of a boss's bar is the line below the tabs.
        s.Frame("bar.boss.cap", 15, 171, 690, 6);

        s.Heading(16, 214, "输入与开关");
        s.Frame("input", 24, 240, 300, 64, Selected);
        // Text returns the width of what it has drawn. The caret is placed with it, 4 behind the
        // end of the name, and so follows if the font or the name changes.
        float typed = s.Text("云小满", 46, 273, "text.input", Left);
        s.Frame("input.caret", 50 + typed, 256, 3, 34);
        s.Frame("input", 348, 240, 348, 64);
        s.Text("请输入礼包码", 370, 273, "text.placeholder", Left);
        s.Frame("button.round.secondary", 24, 330, 52, 52, param: "minus");
        // The knob is a frame of its own and doesn't follow the value. Its middle has to be worked
        // out: 96 + 0.6 * 260 = 252, so its left edge is at 252 - 45 / 2 = 229.5. If the value
        // changes, the knob must be moved too.
        s.Frame("slider", 96, 346, 260, 20, param: "0.6");
        s.Frame("slider.knob", 229.5f, 333.5f, 45, 45);
        s.Frame("button.round.secondary", 376, 330, 52, 52, param: "plus");
        s.Frame("panel.inner", 446, 328, 92, 56);
        s.Text("12", 492, 356, "text.row", Center, 32);
        s.Frame("toggle", 562, 332, 100, 48, Selected);
        s.Frame("toggle", 562, 406, 100, 48);
        s.Frame("check", 24, 408, 44, 44, Selected);
        s.Text("自动分解凡品", 84, 430, "text.body", Left, 27);
        s.Frame("check", 300, 408, 44, 44);
        s.Text("跳过动画", 360, 430, "text.body", Left, 27);

        s.Heading(16, 488, "进度条 bar");
        // Value and text are independent samples: the bar is filled by the value alone, and
        // nothing computes one from the other.
        foreach (var (x, y, style, value, text) in new[]
                 {
                     (28, 518, "bar.progress", "0.72", "720/1000"), (376, 518, "bar.done", "1", "5/5"),
                     (28, 564, "bar.exp", "0.45", "经验 45%"), (376, 564, "bar.boss", "0.4 0.55", "386万/620万"),
                 })
        {
            s.Frame(style, x, y, 316, 26, param: value);
            s.Text(text, x + 158, y + 13, "text.min", Center, 23);
        }
        foreach (var (x, camp, style, value, level) in new[] { (45, "1", "bar.health.own", "0.8", "86"),
            (185, "2", "bar.health.enemy", "0.35 0.6", "88") })
        {
            s.Frame(style, x, 648, 110, 16, param: value);
            // The mark reaches 7 into the bar, from x - 23 to x + 7, so it is drawn after the bar.
            // The level is aligned to the right and ends 4 before the bar does.
            s.Frame("mark.camp", x - 23, 641, 30, 30, param: camp);
            s.Text(level, x + 106, 640, "text.min", Right);
        }
        s.Text("3,204", 366, 650, "text.damage");
        s.Text("+86", 478, 650, "text.heal");
        // The canvas is changed for the critical hit alone. Save returns the count that
        // RestoreToCount needs to go back to; without that, everything below would also be tilted
        // and smaller.
        int saved = s.Canvas.Save();
        // Skia applies the last of these calls to the points first: they are turned around 0, 0,
        // then scaled, then moved. So the origin lands exactly at 622, 656, and the glow from -90
        // to 90 lies evenly around it.
        s.Canvas.Translate(622, 656);
        s.Canvas.Scale(.86f);
        s.Canvas.RotateDegrees(-6);
        s.Frame("glow.critical", -90, -30, 180, 60);
        s.Text("暴击", -62, -44, "text.critical.word");
        s.Text("9,860", 0, 0, "text.critical");
        s.Canvas.RestoreToCount(saved);

        s.Heading(16, 718, "浮动提示 toast");
        s.Frame("panel.inner", 0, 740, 720, 148);
        Toast(s, 360, 748, "", ("通关第5章后开启", "white"));
        Toast(s, 190, 818, "atk", ("攻击 ", "white"), ("+214", "goodOnPlate"));
        Toast(s, 530, 818, "gold", ("金币 ", "white"), ("2.4万", "yellowOnPlate"));

        s.Heading(16, 916, "气泡 bubble / 说明 tip");
        s.Frame("bubble", 32, 942, 304, 100);
        // Draw takes the upper left corner of the block, unlike the calls of s.Text here, whose y
        // is the middle of the line. The bubble ends at 336 and the text at 54 + 264 = 318 at
        // most, so a margin of 18 remains.
        TextBlock.Make("我的剑已经等不及了，出发吧！", Theme.Current.Text("text.body") with { Size = 27 }, new() { Wrap = true, MaxWidth = 264 })
            .Draw(s.Canvas, 54, 955);
        s.Frame("tip", 372, 942, 326, 122);
        // Starts 3 above the lower edge of the tip, 942 + 122 = 1064, so that no gap is seen
        // between them. Its middle, 535, is also that of the tip.
        s.Frame("tip.tail", 520, 1061, 30, 20);
        s.Text("暴击率", 394, 972, "text.tip.title", Left);
        TextBlock.Make("攻击时有机会打出1.5倍的伤害", Theme.Current.Text("text.tip"), new() { Wrap = true, MaxWidth = 290 }).Draw(s.Canvas, 394, 991);
        s.Heading(16, 1116, "标题 heading");
        s.Frame("panel.sign", 42, 1144, 256, 68);
        s.Text("阵营加成", 170, 1178, "text.sign", Center, 36);
        s.Frame("heading.ribbon", 340, 1150, 330, 56);
        s.Text("已上阵 5/5", 362, 1178, "text.plate", Left, 29);
        s.Heading(24, 1246, "小节标题 heading.section", 670);
        s.Save("sheet-2");
    }

    [Fact]
    public void Texts_colours_and_windows()
    {
        using var s = new Sheet();
        s.Page("字号、颜色、窗口", "type / colour / window");
        s.Heading(16, 82, "字号");
        // The backdrop is 360 wide and lies behind the first three samples. The others begin at
        // 384, beside it.
        s.Frame("backdrop.stage.1", 0, 102, 360, 196);
        s.Text("恭喜获得58", 24, 142, "text.display", Left, 54);
        s.Text("界面标题 42", 24, 204, "text.screen", Left);
        s.Text("浮在画面上 28", 24, 262, "text.world", Left, 28);
        s.Text("按钮文字 32", 384, 124, "text.button", Left, 32);
        s.Text("行标题 28–30", 384, 164, "text.row", Left, 29);
        s.Text("正文与数值 26–27", 384, 202, "text.body", Left, 27);
        s.Text("辅助说明 24", 384, 238, "text.note", Left);
        s.Text("最小 22，仅用于角标", 384, 272, "text.note", Left, 22);
        s.Heading(16, 326, "颜色");
        string[] colors = ["ink", "night1", "night2", "night3", "paper", "well", "wellLine", "brown", "brownSoft", "yellow", "blue", "green",
            "coral", "purple", "sign", "good", "bad", "gold"];
        // Nine colours fit in a row. For i = 13, the column is 13 % 9 = 4 and the row 13 / 9 = 1,
        // so the field is at 328, 432. The 18 colours fill two rows; a nineteenth would begin a
        // third one at 514, which would run into the heading at 538.
        for (int i = 0; i < colors.Length; i++)
        {
            // A paint holds native memory, so it is freed in each round and not left to the
            // garbage collector.
            using var paint = new SkiaSharp.SKPaint { Color = Theme.Current.NamedColor(colors[i]), IsAntialias = true };
            s.Canvas.DrawRoundRect(SkiaSharp.SKRect.Create(20 + i % 9 * 77, 350 + i / 9 * 82, 66, 44), 12, 12, paint);
            // Names are cut to six characters to fit the column: "brownSoft" becomes "brownS".
            // Without Math.Min, a shorter name such as "ink" would throw, because the range would
            // go beyond its end.
            s.Label(53 + i % 9 * 77, 410 + i / 9 * 82, colors[i][..Math.Min(6, colors[i].Length)]);
        }
        s.Heading(16, 538, "确认窗口");
        // The window is built from back to front: desk, dialog backdrop, panel, then the sign and
        // the close button, which both extend beyond the panel's edges.
        s.Frame("backdrop.desk", 0, 560, 720, 420);
        s.Frame("backdrop.dialog", 0, 560, 720, 420);
        s.Frame("panel", 60, 626, 600, 318);
        s.Frame("panel.sign", 240, 592, 240, 72);
        s.Text("提示", 360, 628, "text.sign");
        s.Frame("button.close", 614, 606, 60, 60);
        s.Text("是否购买英雄上限+5？", 360, 718, "text.row", Center, 31);
        // The pill's middle is 360. The price stands 16 to the right of it, since the gem takes up
        // the left end.
        s.Frame("pill.cost", 266, 752, 188, 54);
        s.Icon("gem", 264, 748, 62);
        s.Text("100", 376, 780, "text.row", Center, 32);
        s.Button(108, 828, 224, 78, "button.quiet", "取消", 32);
        s.Button(388, 828, 224, 78, "button.primary", "确定", 32);
        s.Heading(16, 1010, "空状态 / 锁定状态");
        s.Frame("panel.inner", 20, 1036, 334, 224);
        s.Icon("mail", 132, 1056, 110, grey: true);
        s.Text("信箱空空如也", 187, 1196, "text.row", Center, 28);
        s.Text("新的来信会出现在这里", 187, 1230, "text.note", Center, 23);
        s.Frame("panel.inner", 370, 1036, 330, 224);
        // Covers exactly the panel before it. The lock, the text and the bar come afterwards, so
        // the veil doesn't lie over them.
        s.Frame("veil.locked", 370, 1036, 330, 224);
        s.Icon("lock", 490, 1050, 92);
        s.Text("通关5-10解锁", 535, 1172, "text.plate", Center, 29);
        s.Frame("bar.exp", 420, 1208, 230, 24, param: "0.6");
        s.Text("5-6", 535, 1220, "text.min");
        s.Save("sheet-3");
    }

    /// <summary>Draws a short message, centred at x, whose parts have named colours of the theme.</summary>
    private static void Toast(Sheet s, float x, float y, string icon, params (string Text, string Color)[] parts)
    {
        // SKColor's text is "#AARRGGBB".
        static string RgbOf(string color) => Theme.Current.NamedColor(color).ToString()["#AA".Length..];
        // Wraps each part in its own colour tag and joins them without separators, so a space
        // between two parts has to be in one of the texts, as in "攻击 ". The tag takes six hex
        // digits, which is why RgbOf cuts off the alpha.
        string text = string.Concat(parts.Select(static part => $"[color=#{RgbOf(part.Color)}]{part.Text}[/color]"));
        // Rich makes the tags count as markup: they are not shown and add nothing to the block's
        // width, on which the next lines rely.
        var block = TextBlock.Make(text, Theme.Current.Text("text.toast"), new() { Rich = true });
        // The 96 are margins of 48 on both sides. With an icon and a text 100 wide, the toast is
        // 100 + 50 + 96 = 246 wide; without the icon, it is 196, and the text begins right after
        // the left margin.
        float iconWidth = icon.Length > 0 ? 50 : 0, width = block.Size.Width + iconWidth + 96;
        s.Frame("toast", x - width / 2, y, width, 60);
        if (icon.Length > 0) s.Icon(icon, x - width / 2 + 40, y + 4, 52);
        // The middle of the toast is at y + 30. Draw needs the top of the block, so half of its
        // height is subtracted.
        block.Draw(s.Canvas, x - width / 2 + 48 + iconWidth, y + 30 - block.Size.Height / 2);
    }

    [Fact]
    public void Elements_above_the_town_and_the_main_tabs()
    {
        using var s = new Sheet();
        s.Frame("backdrop.stage.3", 0, 0, 720, 1280);
        // The head, drawn later, covers the plate's left end up to 112, so the texts on the plate
        // begin at 126.
        s.Frame("plate", 70, 18, 232, 88);
        s.Text("云小满", 126, 42, "text.plate", Left, 27);
        s.Text("战力", 126, 80, "text.plate.soft", Left);
        s.Text("128.6万", 180, 79, "text.power", Left);
        s.Frame("head.player", 12, 12, 100, 100);
        s.Icon("hero", 20, 20, 84);
        s.Frame("tag.blue", 16, 98, 92, 32);
        // "with" makes a copy in another size, so the style in the theme stays as it is for later
        // calls.
        s.Text("Lv 86", 62, 114, Theme.Current.Frame("tag.blue").Caption(Normal)! with { Size = 24 });
        Chip(s, 314, 24, 204, "gold", "128.6万");
        Chip(s, 526, 24, 186, "gem", "8,450");
        // An empty text stands for a button with a countdown: it gets the green tag and the time
        // in place of its caption.
        foreach (var (x, y, icon, text) in new[]
                 {
                     (10, 158, "event", "活动"), (10, 264, "grow", "成长"), (10, 370, "clock", ""), (626, 158, "mail", "邮件"),
                     (626, 264, "friend", "好友"), (626, 370, "rank", "排行"), (432, 1024, "bag", "背包"), (528, 1024, "task", "任务"), (624, 1024, "shop", "商店"),
                 })
        {
            s.Frame("button.side", x, y, 84, 96);
            s.Icon(icon, x + 7, y, 70);
            if (text.Length > 0) s.Text(text, x + 42, y + 79, Theme.Current.Frame("button.side").Caption(Normal)!);
            else s.Frame("tag.green", x + 2, y + 62, 80, 30);
            if (text.Length == 0) s.Text("12:48", x + 42, y + 77, Theme.Current.Frame("tag.green").Caption(Normal)!);
        }
        // The tail is the point at the lower edge. Its number says how far it is from the middle.
        foreach (var (x, y, icon, text, state, tail) in new[] { (250, 250, "ticket", "召唤殿", Normal, "0"),
            (130, 520, "lock", "灵兽坊", Off, "-30"), (400, 420, "shop", "商店街", Normal, "40") })
        {
            var caption = Theme.Current.Frame("label.city").Caption(state)!;
            // The block is made only to be measured. The label has 64 before the text, for the
            // icon, and 14 after it. A text 90 wide gives a label of 168, and the text's middle is
            // at x + 64 + 45 = x + 109.
            float width = 78 + TextBlock.Make(text, caption).Size.Width;
            s.Frame("label.city", x, y, width, 54, state, tail);
            s.Icon(icon, x - 12, y - 10, 72);
            s.Text(text, x + 64 + (width - 78) / 2, y + 27, caption);
        }
        s.Frame("stage.3", 120, 700, 480, 116);
        for (int i = 0; i < 4; i++)
        {
            s.Frame("disc.skill", 188 + i * 92, 840, 75, 75);
            s.Icon(new[] { "fire", "sword2", "def", "leafs" }[i], 197 + i * 92, 848, 56, grey: i == 3);
        }
        s.Frame("pips", 440, 640, 220, 36, param: "4 6");
        s.Frame("plate", 16, 1048, 398, 60);
        s.Icon("chat", 8, 1038, 76);
        // Only the colour tags are markup here. "[世界]" is no valid tag, so it is shown with its
        // brackets.
        TextBlock.Make("[color=#8FE0FF][世界][/color] [color=#FFE27A]阿福：[/color]一起打妖王！", Theme.Current.Text("text.plate") with { Size = 25 },
            new() { Rich = true }).Draw(s.Canvas, 90, 1061);
        s.Frame("nav", 0, 1162, 720, 118);
        string[] icons = ["home", "trial", "map", "hero", "club"], names = ["主城", "试炼", "剧情", "英雄", "公会"];
        // From right to left, so that the selected first tab lies over its neighbour.
        for (int i = 4; i >= 0; i--)
        {
            // The first tab is selected, the last one locked. The state also chooses the caption's
            // style below, so frame and text always match.
            var state = i == 0 ? Selected : i == 4 ? Off : Normal;
            s.Frame("nav.tab", i * 144, 1162, 144, 118, state);
            // 46 and 33 are half of the icon sizes 92 and 66, so both stay centred on the tab,
            // whose middle is 72 from its left edge. The selected icon begins 16 above the bar, at
            // 1146.
            s.Icon(icons[i], i * 144 + 72 - (i == 0 ? 46 : 33), i == 0 ? 1146 : 1174, i == 0 ? 92 : 66, state == Off);
            if (state == Off) s.Icon("lock", i * 144 + 82, 1202, 36);
            s.Text(names[i], i * 144 + 72, i == 0 ? 1254 : 1257, Theme.Current.Frame("nav.tab").Caption(state)!);
        }
        s.Save("sheet-4");
    }

    [Fact]
    public void Rewards_battle_elements_and_rows()
    {
        using var s = new Sheet();
        s.Frame("backdrop.desk", 0, 0, 720, 1280);
        s.Frame("backdrop.dialog", 0, 0, 720, 640);
        // Larger than the sheet on purpose of its position: the middle is at -200 + 1120 / 2 =
        // 360, the centre of the width, and the edges are cut off.
        s.Frame("rays.reward", -200, -220, 1120, 1120);
        s.Frame("band.reward", 0, 276, 720, 236);
        s.Frame("ribbon.reward", 70, 112, 580, 142);
        s.Text("恭喜获得", 360, 172, "text.display", Center, 58);
        // x and y are the middle of a star and r is half its size: 360, 100, 34 gives a square of
        // 68 that begins at 326, 66.
        foreach (var (x, y, r) in new[] { (292, 116, 22), (428, 116, 22), (360, 100, 34) }) s.Frame("mark.star.white", x - r, y - r, r * 2, r * 2);
        for (int i = 0; i < 3; i++)
            s.Cell(130 + i * 158, 324, 132, "q" + (5 - i), new[] { "exp", "ticket", "gold" }[i], new[] { "2,400", "3", "12.8万" }[i]);
        s.Text("点击空白处关闭", 360, 560, "text.world", Center, 26);

        s.Frame("plate", 14, 660, 692, 76);
        s.Frame("head.turn.acting", 24, 648, 96, 96);
        s.Frame("tag.yellow", 34, 726, 76, 28);
        s.Text("行动", 72, 740, Theme.Current.Frame("tag.yellow").Caption(Normal)!);
        for (int i = 0; i < 6; i++)
        {
            // The last head has to be tested first. Its index 5 is odd, so it would count as "own"
            // otherwise. The icon on it is grey by the same condition.
            s.Frame("head.turn", 150 + i * 78, 664, 68, 68, param: i == 5 ? "dead" : i % 2 == 0 ? "enemy" : "own");
            s.Icon("hero", 155 + i * 78, 669, 58, i == 5);
        }
        // 0.62 is about 386.4 / 620, the numbers in the text. The cap and the boss's head come
        // later, since they overlap the bar's left end and each other.
        s.Frame("bar.boss", 112, 792, 438, 30, param: "0.62 0.7");
        s.Text("386.4万 / 620万", 331, 807, "text.min", Center, 24);
        s.Frame("bar.boss.cap", 103, 789, 10, 36);
        s.Frame("head.boss", 13, 757, 94, 94);
        s.Frame("banner.skill", -10, 860, 480, 116);
        s.Text("旭日斩", 196, 900, Theme.Current.Frame("banner.skill").Caption(Normal)!, Left);
        s.Frame("fade.total", 436, 866, 280, 96);
        s.Text("28,914", 698, 914, "text.total", Right);

        s.Frame("panel", 16, 990, 688, 280);
        // The button's caption decides about the row: with one, the bar is "bar.done" and a button
        // follows; with an empty one, the bar is "bar.claimed" and there is no button. Both bars
        // are full.
        foreach (var (y, style, title, button) in new[] { (1016, "row.ready", "英雄升级5次", "领取"), (1124, "row.done", "登录游戏", "") })
        {
            s.Frame(style, 40, y, 640, 100);
            s.Cell(56, y + 8, 78, "q3", "gold", "2万");
            s.Text(title, 160, y + 32, Theme.Current.Frame(style).Caption(Normal)!, Left);
            s.Frame(button.Length > 0 ? "bar.done" : "bar.claimed", 164, y + 56, 214, 24, param: "1");
            if (button.Length > 0) s.Button(502, y + 10, 160, 76, "button.primary", button, 32, redDot: true);
        }
        // Lies across the left edge of the panel and the corner of the first row, so it must come
        // after the rows.
        s.Frame("flag.discount", 8, 1010, 70, 38);
        s.Text("8折", 39, 1029, Theme.Current.Frame("flag.discount").Caption(Normal)!);
        s.Save("sheet-5");
    }

    [Fact]
    public void Every_icon()
    {
        const int Columns = 9, ColumnWidth = 77, RowHeight = 104, Top = 80;
        // The names come from the icon set itself, so a new icon appears on the sheet without a
        // change here. They are read before the sheet is made, because its height depends on their
        // number.
        string[] names = [.. IconSet.Current.IconNames];
        // The division rounds down and the 1 adds the last, partly filled row: 20 icons need 20 /
        // 9 + 1 = 3 rows. If the number is a multiple of nine, an empty row remains at the end.
        using var s = new Sheet(height: Top + RowHeight * (names.Length / Columns + 1));
        s.Page("图标", "icon");
        for (int i = 0; i < names.Length; i++)
        {
            // For i = 10, the column and the row are both 1, so the icon is at 97, 184.
            int x = 20 + i % Columns * ColumnWidth, y = Top + i / Columns * RowHeight;
            s.Icon(names[i], x, y, 66);
            s.Label(x + 33, y + 80, names[i][..Math.Min(7, names[i].Length)]);
        }
        s.Save("sheet-icons");
    }

    /// <summary>Draws an amount of gold or gems, with a plus button.</summary>
    private static void Chip(Sheet s, float x, float y, float width, string icon, string text)
    {
        // x and width include the icon, which covers the left end of the frame. The frame
        // therefore begins 14 further right but still ends at x + width.
        s.Frame("chip", x + 14, y, width - 14, 46);
        s.Icon(icon, x - 4, y - 7, 60);
        // Centres the amount between the icon and the plus button: the 103 are 57 on the left and
        // 46 on the right. For x = 20 and a width of 200, the middle is 20 + 57 + 97 / 2 = 125.5.
        s.Text(text, x + 57 + (width - 103) / 2, y + 23, "text.plate");
        s.Frame("button.plus", x + width - 42, y + 4, 38, 38);
    }

    /// <summary>Draws the card of a hero.</summary>
    /// <param name="camp">The number of the hero's camp.</param>
    /// <param name="tag">A word across the card, such as "出战" (in the team).</param>
    private static void Card(Sheet s, float x, float y, string quality, string camp, string level, int stars, bool selected = false, string tag = "")
    {
        const float w = 100, h = 127;
        // A selected card has two extra layers: this one below everything else, and the outline at
        // the end above everything else.
        if (selected) s.Frame("card.selected", x, y, w, h);
        s.Frame("card.hero", x, y, w, h, param: quality);
        s.Frame("card.field", x, y, w, h, param: camp);
        s.Icon("hero", x + 12, y + 24, 76);
        // The shade covers the hero's picture. The camp, level, stars and tag come after it, so
        // they aren't darkened or hidden by it.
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
