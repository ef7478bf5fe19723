using SkiaSharp;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>One change that a transition makes to one element.</summary>
internal sealed class TransitionTrack
{
    private const int Endless = 1_000_000;

    private readonly UiObject element;
    private readonly string kind;
    private readonly double start, seconds;
    private readonly Ease ease;
    private readonly int repeat;
    private readonly bool swing;
    private readonly string? from, to, by;
    private readonly LayoutNode node;
    private Vector4 first, last, shown;
    private bool hasBegun, hasBase, isDone;

    public TransitionTrack(LayoutNode node, UiObject element)
    {
        this.node = node;
        this.element = element;
        kind = node.Tag;
        start = Number("after", 0);
        bool lasts = kind is not ("set" or "sound" or "mark");
        int times = (int)Number("repeat", 1);
        repeat = times < 0 ? Endless : Math.Max(1, times);
        seconds = lasts ? Number("for", .2f) : 0;
        ease = node["ease"] is { } name ? Enum.Parse<Ease>(name, true) : Ease.QuadOut;
        swing = node["swing"] == "true";
        (from, to, by) = (node["from"], node["to"], node["by"]);
        Mark = kind == "mark" ? node.Name : "";
    }

    public string Mark { get; }
    public double End => start + seconds * repeat * (swing ? 2 : 1);

    /// <summary>Before a new play, which begins with the element as it is then.</summary>
    public void Reset() => hasBegun = hasBase = isDone = false;

    /// <summary>Restores the element's original state.</summary>
    public void TakeBack()
    {
        if (hasBase && from == null)
        {
            KeepUp();
            Set(first);
        }
        Reset();
    }

    /// <summary>Updates the element. Returns true in the frame in which the track starts.</summary>
    public bool Show(double time)
    {
        if (isDone || time < start) return false;
        bool begins = !hasBegun;
        if (begins) Begin();
        isDone = time >= End;
        if (seconds > 0)
        {
            double rounds = Math.Min((time - start) / seconds, repeat * (swing ? 2 : 1));
            double share = rounds - Math.Floor(rounds);
            if (share == 0 && rounds > 0) share = 1;
            if (swing && (long)Math.Ceiling(rounds) % 2 == 0 && rounds > 0) share = 1 - share;
            KeepUp();
            if (kind == "shake") Set(first + new Vector4((float)(Math.Sin(rounds * Math.PI * 6) * (1 - rounds) * last.X), 0, 0, 0));
            else Set(Vector4.Lerp(first, last, (float)Eases.At(ease, share)));
            shown = Get();
        }
        else if (begins) Switch();
        return begins;
    }

    private void Begin()
    {
        hasBegun = true;
        if (hasBase || seconds <= 0) return;
        hasBase = true;
        var now = shown = Get();
        if (kind == "shake")
        {
            (first, last) = (now, new(Number("by", 6), 0, 0, 0));
            return;
        }
        first = from != null ? Parse(from) : now;
        last = to != null ? Parse(to) : by != null ? first + Parse(by) : now;
    }

    /// <summary>
    /// If the element is moved by something else meanwhile, for example by a resized window, a relative movement continues from the new
    /// position.
    /// </summary>
    private void KeepUp()
    {
        if (from != null || to != null) return;
        var moved = Get() - shown;
        first += moved;
        if (kind != "shake") last += moved;
    }

    private void Switch()
    {
        if (kind == "sound") UiStage.Current.PlaySound(node["play"]);
        if (kind != "set") return;
        if (node["visible"] is { } visible) element.visible = visible == "true";
        if (node["text"] is { } text) element.text = text;
        if (node["icon"] is { } icon) element.icon = icon;
        if (element is not UiComponent component) return;
        if (node["page"] is { } page) component.SetPages(page);
        if (node["play"] is { } play) component.FindTransition(play)?.Play();
    }

    private Vector4 Get() => kind switch
    {
        "move" or "shake" => new(element.x, element.y, 0, 0),
        "resize" => new(element.width, element.height, 0, 0),
        "grow" => new(element.ScaleX, element.ScaleY, 0, 0),
        "turn" => new(element.Rotation, 0, 0, 0),
        "fade" => new(element.alpha, 0, 0, 0),
        _ => (element as IColored)?.Color is { } color ? Of(color) : Vector4.One,
    };

    private void Set(Vector4 value)
    {
        switch (kind)
        {
            case "move" or "shake": element.SetPosition(value.X, value.Y); break;
            case "resize": element.SetSize(value.X, value.Y); break;
            case "grow": element.SetScale(value.X, value.Y); break;
            case "turn": element.Rotation = value.X; break;
            case "fade": element.alpha = value.X; break;
            case "tint" when element is IColored colored: colored.Color = (SKColor)new SKColorF(value.X, value.Y, value.Z, value.W); break;
        }
    }

    private static SKColor Parsed(string text) => LayoutBuilder.Color(text);
    private static Vector4 Of(SKColor color) => new(color.Red / 255f, color.Green / 255f, color.Blue / 255f, color.Alpha / 255f);

    private Vector4 Parse(string text)
    {
        if (kind == "tint") return Of(Parsed(text));
        var numbers = LayoutValues.Numbers(text, 1, 2) ?? throw new FormatException($"\"{text}\" is no value for <{kind}>.");
        return new(numbers[0], numbers[^1], 0, 0);
    }

    private float Number(string attribute, float usual) => node[attribute] is { } text ? LayoutValues.Number(text) : usual;
}
