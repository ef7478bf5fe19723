using SkiaSharp;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>One change that a transition makes to one element.</summary>
internal sealed class TransitionTrack
{
    // An endless track repeats this often, for days. It needs a number, because the transition's length depends on it.
    private const int EndlessRepeats = 1_000_000;
    // A shake moves this often to each side.
    private const int ShakeCount = 3;

    private readonly UiObject element;
    /// <summary>The tag, such as "move" or "fade".</summary>
    private readonly string kind;
    /// <summary>The start within the transition, and the duration of one round; 0 for tracks that change something at once.</summary>
    private readonly double start, seconds;
    private readonly Ease ease;
    private readonly int repeat;
    /// <summary>Every round is followed by one backwards.</summary>
    private readonly bool swing;
    private readonly string? from, to, by;
    private readonly LayoutNode node;
    // Values of the animated property: at the start and the end of a round, and as last set. Unused components are 0.
    private Vector4 first, last, shown;
    private float shakeDistance;
    private bool hasBegun, isDone;

    public TransitionTrack(LayoutNode node, UiObject element)
    {
        this.node = node;
        this.element = element;
        kind = node.Tag;
        start = Number("after", 0);
        bool isInstant = kind is "set" or "sound" or "mark";
        int times = (int)Number("repeat", 1);
        repeat = times < 0 ? EndlessRepeats : Math.Max(1, times);
        seconds = isInstant ? 0 : Number("for", .2f);
        ease = node["ease"] is { } name ? Enum.Parse<Ease>(name, ignoreCase: true) : Ease.QuadOut;
        swing = node["swing"] == "true";
        (from, to, by) = (node["from"], node["to"], node["by"]);
        Mark = kind == "mark" ? node.Name : "";
    }

    /// <summary>The name of a "mark"; empty for other tracks.</summary>
    public string Mark { get; }
    /// <summary>When the track ends, in seconds from the start of the transition.</summary>
    public double End => start + seconds * RoundCount;
    private int RoundCount => swing ? repeat * 2 : repeat;

    /// <summary>Called before a new play, which begins with the element's values at that time.</summary>
    public void Reset() => hasBegun = isDone = false;

    /// <summary>Restores the element's original state. With "from" that isn't necessary, because the next play sets the start value.</summary>
    public void Revert()
    {
        if (hasBegun && seconds > 0 && from == null)
        {
            FollowOutsideChanges();
            Set(first);
        }
        Reset();
    }

    /// <summary>Updates the element. Returns true in the frame in which the track starts.</summary>
    public bool Apply(double time)
    {
        if (isDone || time < start) return false;
        bool begins = !hasBegun;
        if (begins) Begin();
        isDone = time >= End;
        if (seconds > 0)
        {
            double rounds = Math.Min((time - start) / seconds, RoundCount);
            FollowOutsideChanges();
            Set(kind == "shake" ? ShakenValue(rounds) : Vector4.Lerp(first, last, (float)Eases.At(ease, ProgressInRound(rounds))));
            // Read back, because the element may have changed the value, for example clamped it.
            shown = Get();
        }
        else if (begins) ApplyAtOnce();
        return begins;
    }

    /// <summary>How far the current round is, from 0 to 1.</summary>
    private double ProgressInRound(double rounds)
    {
        if (rounds <= 0) return 0;
        double progress = rounds - Math.Floor(rounds);
        // Exactly at the end of a round, the element is at its end and not at the start of the next.
        if (progress == 0) progress = 1;
        bool isBackwards = swing && (long)Math.Ceiling(rounds) % 2 == 0;
        return isBackwards ? 1 - progress : progress;
    }

    /// <summary>A horizontal oscillation that fades out. A shake has only one round, so the progress ends at 1.</summary>
    private Vector4 ShakenValue(double progress)
    {
        double offset = Math.Sin(progress * ShakeCount * 2 * Math.PI) * (1 - progress) * shakeDistance;
        return first + new Vector4((float)offset, 0, 0, 0);
    }

    private void Begin()
    {
        hasBegun = true;
        if (seconds <= 0) return;
        var current = shown = Get();
        if (kind == "shake") shakeDistance = Number("by", 6);
        first = from != null ? Parse(from) : current;
        last = current;
        if (to != null) last = Parse(to);
        else if (by != null && kind != "shake") last = first + Parse(by);
    }

    /// <summary>
    /// If something else moves the element during the animation, for example a resized window, a relative movement continues from the new
    /// position.
    /// </summary>
    private void FollowOutsideChanges()
    {
        if (from != null || to != null) return;
        var change = Get() - shown;
        first += change;
        last += change;
    }

    private void ApplyAtOnce()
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

    /// <summary>The current value of the property that this track animates.</summary>
    private Vector4 Get() => kind switch
    {
        "move" or "shake" => new(element.x, element.y, 0, 0),
        "resize" => new(element.width, element.height, 0, 0),
        "grow" => new(element.ScaleX, element.ScaleY, 0, 0),
        "turn" => new(element.Rotation, 0, 0, 0),
        "fade" => new(element.alpha, 0, 0, 0),
        // Only "tint" is left. An element without a colour of its own counts as white.
        _ => (element as IColored)?.Color is { } color ? ToVector(color) : Vector4.One,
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

    private static Vector4 ToVector(SKColor color) => new(color.Red / 255f, color.Green / 255f, color.Blue / 255f, color.Alpha / 255f);

    private Vector4 Parse(string text)
    {
        if (kind == "tint") return ToVector(LayoutBuilder.Color(text));
        // A single number counts for both directions. Turning and fading only use the first value.
        var numbers = LayoutValues.Numbers(text, 1, 2) ?? throw new FormatException($"\"{text}\" isn't a valid value for <{kind}>.");
        return new(numbers[0], numbers[^1], 0, 0);
    }

    private float Number(string attribute, float fallback) => node[attribute] is { } text ? LayoutValues.Number(text) : fallback;
}
