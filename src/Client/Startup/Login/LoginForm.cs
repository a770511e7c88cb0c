using System.Net.Mail;

namespace Talveria.Client.Startup;

/// <summary>What a form before the world can ask for.</summary>
public enum LoginField { Account, Email, Password, Repeated, Referrer }

/// <summary>What the player typed into one of the login forms. Inputs and button of a screen follow it.</summary>
public sealed class LoginForm(params LoginField[] required)
{
    public static readonly Caption
        ChangePassword = T(1381, "Change password"),
        PasswordsDiffer = T(1385, "The two passwords are not the same."),
        BadEmail = T(2439, "Please check the e-mail address.");

    readonly string[] _texts = ["", "", "", "", ""];
    bool _isEnabled = true;

    /// <summary>A text or the button has changed.</summary>
    public Signal OnChange { get; } = new();

    public string this[LoginField field]
    {
        get => _texts[(int)field];
        set
        {
            if (_texts[(int)field] == value) return;
            _texts[(int)field] = value;
            _isEnabled = true;
            OnChange.Invoke();
        }
    }

    public bool IsFilled => Array.TrueForAll(required, needed => !string.IsNullOrWhiteSpace(this[needed]));

    public bool CanSubmit => _isEnabled && IsFilled;

    /// <summary>Whether the form may be sent. It may not while a captcha for it is open, until a text changes.</summary>
    internal bool IsEnabled
    {
        set
        {
            _isEnabled = value;
            OnChange.Invoke();
        }
    }

    internal bool PasswordsMatch => this[LoginField.Password] == this[LoginField.Repeated];

    internal bool IsEmailValid => IsEmail(this[LoginField.Email]);

    /// <summary>Whether a text is a bare address, apart from blanks around it.</summary>
    public static bool IsEmail(string text)
    {
        var email = text.Trim();
        return !email.EndsWith('.') && MailAddress.TryCreate(email, out var address) && address.Address == email;
    }

    internal void Clear(params ReadOnlySpan<LoginField> fields)
    {
        foreach (var field in fields) this[field] = "";
    }
}
