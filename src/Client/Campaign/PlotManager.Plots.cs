namespace Toybox.Client;

// The texts of the dialogues.
public sealed partial class PlotManager
{
    public static readonly PlotInfo[] plotMessages =
    [
        new(5, PlotStatus.BattleStart,
        [
            new(true, 9003, "嗯？这里怎么会有人？"),
            new(false, 40401, "我来这儿处理点事，你又是谁？"),
            new(false, 40401, "难道你是这次混乱的主谋？"),
            new(true, 9003, "叫我守门人就好，难道你们是天道的人？"),
            new(false, 40401, "少废话，让你看看我锤子的厉害。"),
            new(true, 9003, "让我看看你们会不会就是那个可能？"),
        ]),
        new(5, PlotStatus.BattleEnd,
        [
            new(true, 9003, "看样子是我误会了。"),
            new(false, 40401, "不知道你在说什么，快和我们走一趟吧。"),
            new(true, 9003, "走？嗯，你们忙去吧，我也该离开了。"),
            new(false, 40401, "人怎么消失了？回头得好好查查这人的资料。"),
        ]),
        new(9, PlotStatus.BattleStart,
        [
            new(true, 40401, "前面的人注意了，不要过于激动"),
            new(false, 10402, "滚，不要来惹我"),
            new(false, 10402, "逼急了我自己都控制不住我自己"),
            new(true, 40401, "他已经处于边缘状态，我们得快点动手制住他"),
        ]),
        new(9, PlotStatus.BattleEnd,
        [
            new(true, 40401, "我们现在要将你带去天道院，"),
            new(true, 40401, "你可有什么要交代的？"),
            new(false, 10402, "我还没有倒下...(已昏厥)"),
            new(true, 40401, "想不到药效来的那么快。"),
        ]),
        new(13, PlotStatus.BattleStart,
        [
            new(true, 9002, "想不到你们来的那么快"),
            new(false, 40401, "我们接到消息来这看看"),
            new(true, 9002, "你们不该来这里。"),
            new(false, 40401, "难道你就是这次事件的幕后主使？"),
            new(true, 9002, "苦海无涯，回头是岸"),
        ]),
        new(13, PlotStatus.BattleEnd,
        [
            new(true, 40401, "事情算解决了，你有什么要说的吗？"),
            new(false, 9002, "这个世界本来就是痛苦的，没有例外~~（消失了）"),
            new(true, 40401, "这次怎么又这样，我一定会查他个水落石出"),
        ]),
        new(17, PlotStatus.BattleStart,
        [
            new(true, 10403, "我是无敌，没有人可以打败我"),
            new(false, 40401, "看样子来晚了，速度解决了吧"),
            new(true, 10403, "你们想挑战我，来啊！"),
        ]),
        new(17, PlotStatus.BattleEnd,
        [
            new(true, 10403, "无敌是寂寞的，谁叫我从未输过"),
            new(false, 40401, "看样子没救了，让人带走吧。"),
        ]),
        new(21, PlotStatus.BattleStart,
        [
            new(true, 9001, "别过来，我在思考"),
            new(false, 40401, "快将你们的人撤离此处"),
            new(true, 9001, "哪来的其他人？我只是一个形单影只的君王"),
            new(false, 40401, "看来这次行动的目标很棘手"),
        ]),
        new(21, PlotStatus.BattleEnd,
        [
            new(true, 9001, "破坏只是为了更伟大的涅槃。"),
            new(true, 9001, "可惜你们不懂（又消失了）"),
            new(false, 40401, "怎么又是如此，越想越觉得像是在下一盘大棋"),
            new(false, 40401, "我们都在此局中。"),
        ]),
        new(25, PlotStatus.BattleStart,
        [
            new(true, 40501, "你们不要过来呀！我可不怕你们"),
            new(false, 40401, "想不到还是来晚了，速度解决吧。"),
        ]),
        new(25, PlotStatus.BattleEnd,
        [
            new(true, 40501, "不要吵我，我有点累想睡一会儿"),
            new(false, 40401, "好，希望之后都能像这样顺利就好了。"),
        ]),
    ];
}
