using System.Globalization;

namespace Toybox.UiKit;

/// <summary>The text on a bar: "45%", "90" or "90/200".</summary>
public enum ValueCaption { None, Percent, Value, Both }

/// <summary>
/// Shows a value between a minimum and a maximum. The bar is either the component's frame or a child named "bar", whose width in the layout
/// is that of a full bar. A child named "title" shows the value as text.
/// </summary>
public class UiProgressBar : UiComponent, IValued
{
    private double _min, _max = 100, _value;
    /// <summary>With <see cref="ShowsLoss"/>: the part from the value up to this one is drawn as just lost.</summary>
    private double lossEnd;
    private ValueCaption _caption;
    /// <summary>The width of the child "bar" when it is full; 0 without this child.</summary>
    private float fullWidth;
    private Tween? valueTween, lossTween;

    public double min { get => _min; set { _min = value; ShowValue(); } }
    public double max { get => _max; set { _max = value; ShowValue(); } }

    /// <summary>The value may lie outside the range; only the drawn bar is limited to it.</summary>
    public double value
    {
        get => _value;
        set
        {
            valueTween?.Kill();
            SetValue(value);
        }
    }

    public ValueCaption Caption { get => _caption; set { _caption = value; ShowValue(); } }

    /// <summary>Whether a lost part stays visible for a moment, as in health bars.</summary>
    public bool ShowsLoss { get; set; }

    /// <summary>How full the bar is, from 0 to 1.</summary>
    public float Share => ShareOf(_value);

    /// <summary>Animates the bar to a value. The duration is in seconds of game time.</summary>
    public Tween AnimateValue(double to, double seconds)
    {
        valueTween?.Kill();
        double from = _value;
        valueTween = Tween.Run(0, 1, seconds, progress => SetValue(from + (to - from) * progress)).With(Ease.Linear);
        return valueTween;
    }

    public override void Dispose()
    {
        valueTween?.Kill();
        lossTween?.Kill();
        base.Dispose();
    }

    internal override bool CreatesCaption => _caption != ValueCaption.None;

    internal override void PartsReady()
    {
        fullWidth = FindChild("bar")?.width ?? 0;
        ShowValue();
    }

    protected override void SizeChanged(float dw, float dh)
    {
        base.SizeChanged(dw, dh);
        if (fullWidth > 0) fullWidth += dw;
        ShowValue();
    }

    private void SetValue(double to)
    {
        if (_value == to) return;
        if (ShowsLoss && to < _value)
        {
            const double WaitSeconds = .3, ShrinkSeconds = .3;
            double from = lossEnd = Math.Max(lossEnd, _value);
            lossTween?.Kill();
            lossTween = Tween.Run(0, 1, ShrinkSeconds, progress =>
            {
                lossEnd = from + (to - from) * progress;
                ShowValue();
            }).With(Ease.QuadIn).After(WaitSeconds);
        }
        else if (!ShowsLoss)
        {
            // If losses are shown from later on, the first one must not begin at an old value.
            lossTween?.Kill();
            lossEnd = to;
        }
        _value = to;
        PageStates?.Remember(ElementProperty.Value);
        ShowValue();
        ValueChanged();
    }

    protected virtual void ValueChanged() { }

    /// <summary>Where a value is between the minimum and the maximum, from 0 to 1.</summary>
    private float ShareOf(double value) => _max > _min ? (float)Math.Clamp((value - _min) / (_max - _min), 0, 1) : 0;

    protected virtual void ShowValue()
    {
        if (FindChild("bar") is { } bar && fullWidth > 0) bar.width = fullWidth * Share;
        else if (Frame is { } frame)
        {
            // The frame draws the bar: it gets how full the bar is, and how full it was before a loss.
            string share = Share.ToString("0.####", CultureInfo.InvariantCulture);
            bool hasLoss = ShowsLoss && lossEnd > _value;
            frame.Param = hasLoss ? share + " " + ShareOf(lossEnd).ToString("0.####", CultureInfo.InvariantCulture) : share;
        }
        if (_caption == ValueCaption.None) return;
        title = _caption switch
        {
            ValueCaption.Percent => (Share * 100).ToString("0", CultureInfo.InvariantCulture) + "%",
            ValueCaption.Value => _value.ToString("0.##", CultureInfo.InvariantCulture),
            _ => string.Create(CultureInfo.InvariantCulture, $"{_value:0.##}/{_max:0.##}"),
        };
    }
}
