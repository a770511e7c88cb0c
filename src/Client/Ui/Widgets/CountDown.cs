namespace Talveria.Client.Ui;

/// <summary>Labels that count down by themselves.</summary>
public static class CountDowns
{
    /// <summary>
    /// Shows a timer's remaining seconds in the label, by default as a clock, and calls <paramref name="atEnd"/> at 0.
    /// Both are postponed while the label is hidden.
    /// </summary>
    public static void CountDown(this Label label, Timer timer, Func<long, string>? format = null, Action? atEnd = null) =>
        label.Node.GetOrAdd<Counter>().Begin(timer, format ?? MyUtil.SecToStringNoText, atEnd);

    sealed class Counter : ElementComponent<Label>
    {
        Timer _timer = null!;
        Func<long, string> _format = null!;
        Action? _atEnd;
        long _shown;

        public void Begin(Timer timer, Func<long, string> format, Action? atEnd)
        {
            _timer = timer;
            _format = format;
            _atEnd = atEnd;
            _shown = -1;
            OnUpdate();
        }

        protected override void OnUpdate()
        {
            var left = Math.Max(0, (long)Math.Ceiling(_timer.RemainingTime));
            if (left == _shown) return;
            _shown = left;
            Element.Text = _format(left);
            if (left > 0) return;
            Destroy();
            _atEnd?.Invoke();
        }
    }
}
