using System.Net.Mail;

namespace Talveria.Client.Startup;

/// <summary>The fields of the login forms.</summary>
public enum LoginField { Account, Email, Password, Repeated, Referrer }

/// <summary>The texts of one of the login forms. The login screen shows them and updates its button.</summary>
public sealed class LoginForm(params LoginField[] required)
{
    public static readonly Caption
        ChangePassword = T(1381, "Change password"),
        PasswordsDiffer = T(1385, "The two passwords are not the same."),
        BadEmail = T(2439, "Please check the e-mail address.");

    readonly string[] _texts = ["", "", "", "", ""];
    bool _isEnabled = true;

    /// <summary>A text or <see cref="CanSubmit"/> has changed.</summary>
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

    /// <summary>False while a captcha for the form is open. A change of a text sets it to true again.</summary>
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

    /// <summary>Whether a text is an e-mail address without a display name. Blanks around it are ignored.</summary>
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
