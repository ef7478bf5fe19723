using R3;

namespace Toybox.Client;

/// <summary>
/// UI events as observables, and commands on buttons: a button can be touched only while its command
/// can run. Event handlers are added on subscribing, and removed when the subscription ends. Methods
/// whose name ends with 1 also pass on details: the event's data, or the index of a row.
/// </summary>
public static class ReactiveUiExt
{
    // ---- events ----

    public static Observable<Unit> AsObservable(this UiEvent eventListener) => eventListener.AsObservable1().AsUnitObservable();

    public static Observable<UiEventArgs> AsObservable1(this UiEvent eventListener) => Observable.Create<UiEventArgs>(observer =>
    {
        Action<UiEventArgs> forward = observer.OnNext;
        eventListener.Add(forward);
        return Disposable.Create(() => eventListener.Remove(forward));
    });

    public static Observable<Unit> OnClickAsObservable(this UiObject clickable) => clickable.onClick.AsObservable();
    public static Observable<UiEventArgs> OnClickAsObservable1(this UiObject clickable) => clickable.onClick.AsObservable1();

    public static Observable<T?> OnClickItemAsObservable<T>(this UiList list) where T : UiObject =>
        list.RowTapped.AsObservable1().Select(static args => args.Data as T);

    /// <summary>The tapped row, and the index of the entry that it shows.</summary>
    public static Observable<(T? item, int index)> OnClickItemAsObservable1<T>(this UiList list) where T : UiObject =>
        list.RowTapped.AsObservable1().Select(args => (args.Data as T, list.IndexOf((UiObject)args.Data!)));

    public static Observable<T?> OnRightClickItemAsObservable<T>(this UiList list) where T : UiObject =>
        list.RowRightTapped.AsObservable1().Select(static args => args.Data as T);

    /// <summary>The tapped row, and its index among the rows that exist now: a virtual list has rows only for its visible entries.</summary>
    public static Observable<(T? item, int index)> OnRightClickItemAsObservable1<T>(this UiList list) where T : UiObject =>
        list.RowRightTapped.AsObservable1().Select(args => (args.Data as T, list.IndexOfChild((UiObject)args.Data!)));

    public static Observable<T?> OnDropAsObservable<T>(this UiComponent target) where T : class =>
        target.ItemDropped.AsObservable1().Select(static args => args.Data as T);

    public static Observable<string> OnEndEditAsObservable(this UiInput input) => input.Submitted.AsObservable().Select(_ => input.text);

    // ---- values: the current one immediately, then every change ----

    public static Observable<bool> OnValueChangedAsObservable(this UiButton toggle) => Values(toggle.SelectionChanged, () => toggle.selected);
    public static Observable<Vector2> OnValueChangedAsObservable(this ScrollPane scrollPane) =>
        Values(scrollPane.Scrolled, () => new Vector2(scrollPane.ScrollX, scrollPane.ScrollY));
    public static Observable<double> OnValueChangedAsObservable(this UiSlider slider) => Values(slider.ValueDragged, () => slider.value);
    public static Observable<string> OnValueChangedAsObservable(this UiInput input) => Values(input.TextEdited, () => input.text);
    public static Observable<int> OnValueChangedAsObservable(this UiComboBox comboBox) =>
        Values(comboBox.SelectionChanged, () => comboBox.selectedIndex);
    public static Observable<int> OnValueChangedAsObservable(this Controller ctrl) => Values(ctrl.Changed, () => ctrl.selectedIndex);

    /// <summary>The position of the scroll bar. Empty for a bar without a pane.</summary>
    public static Observable<float> OnValueChangedAsObservable(this UiScrollBar scrollbar) =>
        scrollbar.Target is { } pane ? Values(pane.Scrolled, () => (float)scrollbar.value) : Observable.Empty<float>();

    // Defer reads the first value when somebody subscribes.
    private static Observable<T> Values<T>(UiEvent changed, Func<T> value) =>
        Observable.Defer(() => changed.AsObservable().Select(_ => value()).Prepend(value()));

    // ---- showing values in the UI ----

    public static IDisposable SubscribeToText<T>(this Observable<T> source, UiObject text) =>
        source.SubscribeToText(text, static value => value?.ToString() ?? "");
    public static IDisposable SubscribeToText<T>(this Observable<T> source, UiObject text, Func<T, string> selector) =>
        source.Subscribe(value => text.text = selector(value));
    public static IDisposable SubscribeToTouchable(this Observable<bool> source, UiObject selectable) =>
        source.Subscribe(value => selectable.touchable = value);

    // ---- commands ----

    public static IDisposable BindTo(this ReactiveCommand command, UiObject button) => Disposable.Combine(
        CanExecute(command).SubscribeToTouchable(button),
        button.OnClickAsObservable().Where(_ => command.CanExecute()).Subscribe(command.Execute));

    public static IDisposable BindToOnClick(this ReactiveCommand command, UiObject button, Action<Unit> onClick) =>
        Disposable.Combine(command.BindTo(button), command.Subscribe(onClick));

    public static IDisposable BindToButtonOnClick(this Observable<bool> canExecuteSource, UiObject button,
        Action<Unit> onClick, bool initialValue = true)
    {
        var command = new ReactiveCommand(canExecuteSource, initialValue);
        return Disposable.Combine(command.BindToOnClick(button, onClick), command);
    }

    public static IDisposable BindTo(this AsyncReactiveCommand command, UiObject button) =>
        Disposable.Combine(command.CanExecute.SubscribeToTouchable(button), button.OnClickAsObservable().Subscribe(_ => command.Execute()));

    /// <summary>Blocks the button until the handler's observable has completed.</summary>
    public static IDisposable BindToOnClick(this AsyncReactiveCommand command, UiObject button, Func<Unit, Observable<Unit>> asyncOnClick) =>
        Disposable.Combine(command.BindTo(button), command.Subscribe(asyncOnClick));

    public static IDisposable BindToOnClick(this UiObject button, Func<Unit, Observable<Unit>> asyncOnClick) =>
        new AsyncReactiveCommand().BindToOnClick(button, asyncOnClick);

    /// <summary>All buttons that share the property are blocked while the handler of any of them runs.</summary>
    public static IDisposable BindToOnClick(this UiObject button, ReactiveProperty<bool> sharedCanExecuteSource,
        Func<Unit, Observable<Unit>> asyncOnClick) =>
        new AsyncReactiveCommand(sharedCanExecuteSource).BindToOnClick(button, asyncOnClick);

    /// <summary>Whether the command can run: now, and after every change.</summary>
    private static Observable<bool> CanExecute(ReactiveCommand command)
    {
        var changes = Observable.Create<bool>(observer =>
        {
            void Forward(object? sender, EventArgs e) => observer.OnNext(command.CanExecute());
            command.CanExecuteChanged += Forward;
            return Disposable.Create(() => command.CanExecuteChanged -= Forward);
        });
        return Observable.Defer(() => changes.Prepend(command.CanExecute()));
    }

    // ---- lifetime ----

    /// <summary>Ends the subscription when the element is disposed.</summary>
    public static T AddTo<T>(this T disposable, UiObject target) where T : IDisposable
    {
        if (target.IsDisposed) disposable.Dispose();
        else target.Disposed.Add(disposable.Dispose);
        return disposable;
    }

    public static Observable<T> TakeUntilDestroy<T>(this Observable<T> source, UiObject target) => source.TakeUntil(target.Disposed.AsObservable());
    public static Observable<T> TakeUntilDisable<T>(this Observable<T> source, UiObject target) => source.TakeUntil(target.LeftStage.AsObservable());
}

/// <summary>A command that can't run again before its handlers have finished.</summary>
public sealed class AsyncReactiveCommand(ReactiveProperty<bool> canExecute)
{
    private readonly List<Func<Unit, Observable<Unit>>> handlers = [];
    private int running;

    public AsyncReactiveCommand() : this(new(true)) { }

    public Observable<bool> CanExecute => canExecute;

    public IDisposable Subscribe(Func<Unit, Observable<Unit>> handler)
    {
        handlers.Add(handler);
        return Disposable.Create(() => handlers.Remove(handler));
    }

    public void Execute()
    {
        if (!canExecute.Value || handlers.Count == 0) return;
        canExecute.Value = false;
        running = handlers.Count;
        foreach (var handler in handlers.ToArray())
        {
            bool hasStarted = Guard.Run("command", () => handler(Unit.Default).Subscribe(static _ => { }, onCompleted: _ => Finish()));
            if (!hasStarted) Finish();
        }
    }

    private void Finish()
    {
        if (--running == 0) canExecute.Value = true;
    }
}
