using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

public enum ButtonMode { Tap, Check, Radio }

/// <summary>
/// A button: its frame moves down when pressed, and it can stay selected. A title and a style are enough. Its layout can also react to the
/// pages up, down, selected and off of a controller "button", which every button has.
/// </summary>
public class UiButton : UiComponent
{
    private const double DownSeconds = .05, UpSeconds = .12;
    private const float PressedScale = .92f;

    private bool _selected, isDown;
    private Controller? states, related;
    private string relatedPage = "";
    private Tween? sinking;
    private float depth;

    public ButtonMode ButtonMode { get; set; }
    /// <summary>The sound of a tap; nothing = the usual one, an empty text = none.</summary>
    public string? Sound { get; set; }
    /// <summary>Whether the button becomes smaller while pressed. By default it does so only if it has no frame that shows the press.</summary>
    public bool? ShrinksWhenPressed { get; set; }

    /// <summary>
    /// Counts quick taps one by one, even after the game has answered the previous one. For buttons that are tapped repeatedly, such as a
    /// hero's level-up.
    /// </summary>
    public bool TakesQuickTaps { get; set; }

    /// <summary>
    /// A tap spends or gives up something without asking first. To prevent accidental taps, the button ignores taps shortly after a tap on
    /// another element in the same place. If it appeared or changed while the player was tapping repeatedly, it ignores taps until he
    /// pauses.
    /// </summary>
    public bool IsCostly { get; set; }

    /// <summary>Raised when the player has changed a check or radio button, but not when code sets <see cref="selected"/>.</summary>
    public UiEvent SelectionChanged { get; }

    public UiButton() => SelectionChanged = new(this);

    public bool selected
    {
        get => _selected;
        set
        {
            if (_selected == value) return;
            _selected = value;
            PageStates?.Remember(ElementProperty.Selected);
            ShowState();
        }
    }

    public override Controller? FindController(string name) =>
        base.FindController(name) ?? (name == "button" ? states ??= new(this, "button", ["up", "down", "selected", "off"]) : null);

    /// <summary>A tap chooses this page, and the button is selected while the page is shown.</summary>
    public void BindToPage(Controller controller, string page)
    {
        (related, relatedPage) = (controller, page);
        if (ButtonMode == ButtonMode.Tap) ButtonMode = ButtonMode.Radio;
        controller.Owner.PageApplied += changed => { if (changed == null || changed == controller) selected = controller.SelectedPage == page; };
        selected = controller.SelectedPage == page;
    }

    internal override bool MakesCaption => true;

    internal override void PartsReady() => ShowState();

    internal void Press(bool down)
    {
        if (isDown == down) return;
        isDown = down;
        ShowState();
        Sink(depth);
        sinking?.Kill();
        sinking = Tween.Run(depth, down ? 1 : 0, down ? DownSeconds : UpSeconds, value => Sink(value))
            .With(down ? Ease.QuadOut : Ease.BackOut).Unscaled();
    }

    private void Sink(float share)
    {
        depth = share;
        foreach (var part in Faces) part.PressDepth = share;
        if (ShrinksWhenPressed ?? Frame?.Style.StartsWith("button", StringComparison.Ordinal) != true)
            SetPressScale(float.Lerp(1, PressedScale, share));
    }

    /// <summary>The frames that show the button's state.</summary>
    private IEnumerable<UiFrame> Faces => _children.Prepend(Background).OfType<UiFrame>().Where(static part => part.FollowsButton);

    /// <summary>Changes the state or the page before the handlers of the tap run.</summary>
    internal override void Clicked(UiEventArgs args)
    {
        if (ButtonMode == ButtonMode.Tap || ButtonMode == ButtonMode.Radio && _selected) return;
        selected = ButtonMode == ButtonMode.Radio || !_selected;
        if (related != null)
            if (_selected) related.SelectPage(relatedPage);
            else if (related.SelectedPage == relatedPage) related.selectedIndex = related.IndexOf(relatedPage) == 0 ? 1 : 0;
        SelectionChanged.Raise();
    }

    private void ShowState()
    {
        var state = isDown ? FrameState.Pressed : _selected ? FrameState.Selected : FrameState.Normal;
        foreach (var part in Faces) part.State = state;
        if (states != null) states.selectedIndex = greyed ? 3 : (int)state switch { 1 => 1, 3 => 2, _ => 0 };
    }

    internal override void GreyChanged() => ShowState();
}

/// <summary>A component with a title and an icon that are set by code or by the layout that uses it.</summary>
public class UiLabel : UiComponent
{
    internal override bool MakesCaption => true;
}
