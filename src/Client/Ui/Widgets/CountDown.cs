namespace Talveria.Client.Ui;

/// <summary>Labels that count down by themselves.</summary>
public static class CountDowns
{
    /// <summary>
    /// Lets a label show the seconds that a timer has left, by default as a clock does, and acts at the end.
    /// A label that was hidden catches up when it shows again.
    /// </summary>
    public static void CountDown(this Label label, Timer timer, Func<long, string>? format = null, Action? atEnd = null) =>
        label.Node.GetOrAdd<Counter>().Begin(timer, format ?? MyUtil.SecToStringNoText, atEnd);

    sealed class Counter : Beside<Label>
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
