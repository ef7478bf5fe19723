using System.Globalization;

namespace Toybox.UiKit;

public enum ValueCaption { None, Percent, Value, Both }

/// <summary>
/// Shows a value between a minimum and a maximum. The bar is either the component's frame or a child named "bar", whose width in the layout
/// is that of a full bar. A child named "title" shows the value as text.
/// </summary>
public class UiProgressBar : UiComponent, IValued
{
    private double _min, _max = 100, _value, trail;
    private ValueCaption _caption;
    private float fullWidth;
    private Tween? running, trailing;

    public double min { get => _min; set { _min = value; ShowValue(); } }
    public double max { get => _max; set { _max = value; ShowValue(); } }

    /// <summary>The value may lie outside the range; only the drawn bar is limited to it.</summary>
    public double value
    {
        get => _value;
        set
        {
            running?.Kill();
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
        running?.Kill();
        double from = _value;
        return running = Tween.Run(0, 1, seconds, share => SetValue(from + (to - from) * share)).With(Ease.Linear);
    }

    public override void Dispose()
    {
        running?.Kill();
        trailing?.Kill();
        base.Dispose();
    }

    internal override bool MakesCaption => _caption != ValueCaption.None;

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
            double from = trail = Math.Max(trail, _value);
            trailing?.Kill();
            trailing = Tween.Run(0, 1, .3, share => { trail = from + (to - from) * share; ShowValue(); }).With(Ease.QuadIn).After(.3);
        }
        else if (!ShowsLoss)
        {
            trailing?.Kill();
            trail = to;
        }
        _value = to;
        PageStates?.Remember(ElementProperty.Value);
        ShowValue();
        ValueChanged();
    }

    protected virtual void ValueChanged() { }

    private float ShareOf(double value) => _max > _min ? (float)Math.Clamp((value - _min) / (_max - _min), 0, 1) : 0;

    protected virtual void ShowValue()
    {
        if (FindChild("bar") is { } bar && fullWidth > 0) bar.width = fullWidth * Share;
        else if (Frame is { } ground)
        {
            string share = Share.ToString("0.####", CultureInfo.InvariantCulture);
            ground.Param = ShowsLoss && trail > _value ? share + " " + ShareOf(trail).ToString("0.####", CultureInfo.InvariantCulture) : share;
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
