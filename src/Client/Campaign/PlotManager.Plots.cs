/*
 * Holds the story dialogues as a static table that is built once, when the class is initialised.
 * An entry joins a stage id, the moment in the fight (start or end) and the lines in speaking
 * order, which Left and Right build from a speaker and a text. GuidePlotUI takes one such entry,
 * walks through its lines by index, and reports to PlotManager when the last one has been tapped
 * away.
 */
namespace Toybox.Client;

// The texts of the dialogues, each with the id of its stage.
public sealed partial class PlotManager
{
    /// <summary>The speakers, by the id of their rows.</summary>
    private const int LonelyKing = 9001, Monk = 9002, Gatekeeper = 9003,
        NeZha = 10402, YangJian = 10403, LuBan = 40401, ZhuangZhou = 40501;

    /// <summary>
    /// Each stage listed here has two entries, one for BattleStart and one for BattleEnd. The order
    /// of the lines within an entry is the order on the screen: the six lines of the first entry
    /// take six taps, and the sixth tap closes the dialogue.
    /// </summary>
    public static readonly PlotInfo[] plotMessages =
    [
        new(5, PlotStatus.BattleStart,
        [
            Left(Gatekeeper, "嗯？这里怎么会有人？"),
            Right(LuBan, "我来这儿处理点事，你又是谁？"),
            Right(LuBan, "难道你是这次混乱的主谋？"),
            Left(Gatekeeper, "叫我守门人就好，难道你们是天道的人？"),
            Right(LuBan, "少废话，让你看看我锤子的厉害。"),
            Left(Gatekeeper, "让我看看你们会不会就是那个可能？"),
        ]),
        new(5, PlotStatus.BattleEnd,
        [
            Left(Gatekeeper, "看样子是我误会了。"),
            Right(LuBan, "不知道你在说什么，快和我们走一趟吧。"),
            Left(Gatekeeper, "走？嗯，你们忙去吧，我也该离开了。"),
            Right(LuBan, "人怎么消失了？回头得好好查查这人的资料。"),
        ]),
        new(9, PlotStatus.BattleStart,
        [
            Left(LuBan, "前面的人注意了，不要过于激动"),
            Right(NeZha, "滚，不要来惹我"),
            Right(NeZha, "逼急了我自己都控制不住我自己"),
            Left(LuBan, "他已经处于边缘状态，我们得快点动手制住他"),
        ]),
        new(9, PlotStatus.BattleEnd,
        [
            Left(LuBan, "我们现在要将你带去天道院。"),
            Left(LuBan, "你可有什么要交代的？"),
            Right(NeZha, "我还没有倒下...(已昏厥)"),
            Left(LuBan, "想不到药效来得那么快。"),
        ]),
        new(13, PlotStatus.BattleStart,
        [
            Left(Monk, "想不到你们来得那么快"),
            Right(LuBan, "我们接到消息来这看看"),
            Left(Monk, "你们不该来这里。"),
            Right(LuBan, "难道你就是这次事件的幕后主使？"),
            Left(Monk, "苦海无涯，回头是岸"),
        ]),
        new(13, PlotStatus.BattleEnd,
        [
            Left(LuBan, "事情算解决了，你有什么要说的吗？"),
            Right(Monk, "这个世界本来就是痛苦的，没有例外~~（消失了）"),
            Left(LuBan, "这次怎么又这样，我一定会查他个水落石出"),
        ]),
        new(17, PlotStatus.BattleStart,
        [
            Left(YangJian, "我是无敌，没有人可以打败我"),
            Right(LuBan, "看样子来晚了，速度解决了吧"),
            Left(YangJian, "你们想挑战我，来啊！"),
        ]),
        new(17, PlotStatus.BattleEnd,
        [
            Left(YangJian, "无敌是寂寞的，谁叫我从未输过"),
            Right(LuBan, "看样子没救了，让人带走吧。"),
        ]),
        new(21, PlotStatus.BattleStart,
        [
            Left(LonelyKing, "别过来，我在思考"),
            Right(LuBan, "快将你们的人撤离此处"),
            Left(LonelyKing, "哪来的其他人？我只是一个形单影只的君王"),
            Right(LuBan, "看来这次行动的目标很棘手"),
        ]),
        new(21, PlotStatus.BattleEnd,
        [
            Left(LonelyKing, "破坏只是为了更伟大的涅槃。"),
            Left(LonelyKing, "可惜你们不懂（又消失了）"),
            Right(LuBan, "怎么又是如此，越想越觉得像是在下一盘大棋"),
            Right(LuBan, "我们都在此局中。"),
        ]),
        new(25, PlotStatus.BattleStart,
        [
            Left(ZhuangZhou, "你们不要过来呀！我可不怕你们"),
            Right(LuBan, "想不到还是来晚了，速度解决吧。"),
        ]),
        new(25, PlotStatus.BattleEnd,
        [
            Left(ZhuangZhou, "不要吵我，我有点累想睡一会儿"),
            Right(LuBan, "好，希望之后都能像这样顺利就好了。"),
        ]),
    ];

    /// <summary>
    /// The speaker must be the id of a row in roleCfg, because GuidePlotUI reads the name and the
    /// picture from there.
    /// </summary>
    private static PlotLine Left(int speaker, string text) => new(IsLeft: true, speaker, text);
    /// <summary>
    /// The side belongs to the line and not to the speaker: LuBan stands on the right before the
    /// fight of stage 13 and on the left after it.
    /// </summary>
    private static PlotLine Right(int speaker, string text) => new(IsLeft: false, speaker, text);
}
