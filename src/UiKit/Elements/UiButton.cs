using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

public enum ButtonMode
{
    /// <summary>Only raises events.</summary>
    Tap,
    /// <summary>Each tap selects or deselects it.</summary>
    Check,
    /// <summary>A tap selects it. Only code or another button can deselect it.</summary>
    Radio,
}

/// <summary>
/// A button: its frame moves down when pressed, and it can stay selected. A title and a style are enough. Its layout can also react to the
/// pages up, down, selected and off of a controller "button", which every button has.
/// </summary>
public class UiButton : UiComponent
{
    private const double DownSeconds = .05, UpSeconds = .12;
    private const float PressedScale = .92f;

    private bool _selected, isDown;
    /// <summary>The controller "button". It only exists if the layout uses it.</summary>
    private Controller? stateController;
    /// <summary>The controller and the page that a tap shows, for example a tab.</summary>
    private Controller? boundController;
    private string boundPage = "";
    private Tween? pressTween;
    /// <summary>How far the button is pressed down, from 0 to 1.</summary>
    private float pressDepth;

    public ButtonMode ButtonMode { get; set; }
    /// <summary>The sound of a tap; null = the usual one, an empty text = none.</summary>
    public string? Sound { get; set; }
    /// <summary>Whether the button becomes smaller while pressed. By default it does so only if it has no frame that shows the press.</summary>
    public bool? ShrinksWhenPressed { get; set; }

    /// <summary>
    /// Counts quick taps one by one, even after the game has answered the previous one. For buttons that are tapped repeatedly, such as a
    /// hero's level-up.
    /// </summary>
    public bool TakesQuickTaps { get; set; }

    /// <summary>
    /// Set this if a tap spends or gives up something without asking first. To prevent accidental taps, the button then ignores taps shortly
    /// after a tap on another element in the same place. If it appeared or changed while the player was tapping repeatedly, it ignores taps
    /// until the player pauses.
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
        base.FindController(name)
            ?? (name == "button" ? stateController ??= new(this, "button", ["up", "down", "selected", "off"]) : null);

    /// <summary>From now on, a tap shows this page, and the button is selected while the page is shown.</summary>
    public void BindToPage(Controller controller, string page)
    {
        (boundController, boundPage) = (controller, page);
        if (ButtonMode == ButtonMode.Tap) ButtonMode = ButtonMode.Radio;
        controller.OnApplied(() => selected = controller.SelectedPage == page);
        selected = controller.SelectedPage == page;
    }

    internal override bool CreatesCaption => true;

    internal override void PartsReady() => ShowState();

    internal void Press(bool down)
    {
        if (isDown == down) return;
        isDown = down;
        ShowState();
        // Once a frame has a depth, it is drawn at this depth. Without this call, it would jump to its pressed position at the first press.
        SetPressDepth(pressDepth);
        pressTween?.Kill();
        pressTween = Tween.Run(pressDepth, down ? 1 : 0, down ? DownSeconds : UpSeconds, value => SetPressDepth(value))
            .With(down ? Ease.QuadOut : Ease.BackOut).Unscaled();
    }

    private void SetPressDepth(float depth)
    {
        pressDepth = depth;
        foreach (var frame in StateFrames) frame.PressDepth = depth;
        bool hasButtonFrame = Frame?.Style.StartsWith("button", StringComparison.Ordinal) == true;
        if (ShrinksWhenPressed ?? !hasButtonFrame) SetPressScale(float.Lerp(1, PressedScale, depth));
    }

    /// <summary>The frames that show the button's state.</summary>
    private IEnumerable<UiFrame> StateFrames =>
        _children.Prepend(Background).OfType<UiFrame>().Where(static frame => frame.FollowsButton);

    /// <summary>Changes the state or the page before the handlers of the tap run.</summary>
    internal override void Clicked(UiEventArgs args)
    {
        if (ButtonMode == ButtonMode.Tap || ButtonMode == ButtonMode.Radio && _selected) return;
        selected = !_selected;
        if (boundController != null)
        {
            if (_selected) boundController.SelectPage(boundPage);
            else if (boundController.SelectedPage == boundPage) ShowOtherPage(boundController);
        }
        SelectionChanged.Raise();
    }

    /// <summary>A deselected check button switches to the first page that isn't its own.</summary>
    private void ShowOtherPage(Controller controller) => controller.selectedIndex = controller.IndexOf(boundPage) == 0 ? 1 : 0;

    private void ShowState()
    {
        // The state isn't Off for a greyed button: frames draw themselves as disabled when they are greyed.
        var state = isDown ? FrameState.Pressed : _selected ? FrameState.Selected : FrameState.Normal;
        foreach (var frame in StateFrames) frame.State = state;
        if (stateController == null) return;
        string page = state switch { FrameState.Pressed => "down", FrameState.Selected => "selected", _ => "up" };
        stateController.SelectedPage = greyed ? "off" : page;
    }

    internal override void GreyChanged() => ShowState();
}

/// <summary>A component with a title and an icon that are set by code or by the layout that uses it.</summary>
public class UiLabel : UiComponent
{
    internal override bool CreatesCaption => true;
}
