#include "Capture/Privacy/CapturePrivacyPolicy.h"

#include "Core/Files/Paths.h"
#include "Platform/SelfCaptureExclusion.h"
#include "Platform/SessionLock.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// All names of the password managers, of the programs that make one-time codes and of those that only ask for the
/// password of the system, a keyring or a key, in lower case and with hyphens for blanks: the ids of their desktop
/// entries in each kind of package, their programs or scripts, and the classes of their windows.
const QStringList& credentialApplications() {
    static const QStringList names =
        uR"(
        1password 1password_1password com.1password.1password com.onepassword.onepassword
            com.agilebits.onepassword7 com.agilebits.onepassword-osx
        authenticator com.belmoussaoui.authenticator
        authpass authpass_authpass app.authpass.authpass
        bitwarden bitwarden-app bitwarden_bitwarden com.bitwarden.desktop
        buttercup buttercup-desktop buttercup-desktop_buttercup-desktop pw.buttercup.desktop
        com.apple.keychainaccess com.apple.passwords
        dashlane com.dashlane.dashlane
        ente-auth ente_auth enteauth io.ente.auth
        enpass enpass_enpass io.enpass.enpass
        fpm2
        goldwarden com.quexten.goldwarden
        gopass-ui
        gorilla password-gorilla
        gpass
        keepass keepass2 keepassx keepassx2 org.keepassx.keepassx
        keepassxc keepassxc_keepassxc org.keepassxc.keepassxc
        keeper-password-manager keeperpasswordmanager
        keeweb keeweb-desktop keeweb_keeweb app.keeweb.keeweb
        keysmith org.kde.keysmith
        kwalletmanager kwalletmanager5 kwalletmanager5-kwalletd org.kde.kwalletmanager org.kde.kwalletmanager5
        lastpass
        moolticute
        myki
        nordpass nordpass_nordpass com.nordpass.nordpass
        otpclient com.github.paolostivanin.otpclient
        padloc padloc_padloc app.padloc.padloc
        passky com.rabbitcompany.passky
        proton-pass proton-pass_proton-pass protonpass me.proton.pass
        pwsafe passwordsafe org.pwsafe.pwsafe
        qtpass org.ijhack.qtpass
        revelation info.olasagasti.revelation
        seahorse org.gnome.seahorse.application
        secrets org.gnome.world.secrets org.gnome.passwordsafe

        gcr-prompter kwalletd kwalletd5 kwalletd6
        gnome-ssh-askpass ksshaskpass lxqt-openssh-askpass ssh-askpass x11-ssh-askpass
        kdesu lxqt-sudo
        lxpolkit lxqt-policykit-agent polkit-gnome-authentication-agent-1 polkit-kde-authentication-agent-1
            polkit-mate-authentication-agent-1 xfce-polkit
        pinentry pinentry-fltk pinentry-gtk-2 pinentry-qt pinentry-qt5)"_s.simplified()
            .split(u' ');
    return names;
}

bool offersOneOf(const std::vector<QString>& types, const QStringList& wanted) {
    return std::ranges::any_of(types, [&](const QString& type) { return wanted.contains(type); });
}

}  // namespace

bool CapturePrivacyPolicy::isExcluded(const RunningApplication& application) {
    return isCredentialApplication(application) ||
           SelfCaptureExclusion::isOrvelBundleIdentifier(application.bundleIdentifier);
}

bool CapturePrivacyPolicy::isExcluded(const ObservedInputEvent& event) {
    return (event.target && isExcluded(*event.target)) || (event.frontmost && isExcluded(*event.frontmost)) ||
           SelfCaptureExclusion::isPanelUse(event.time) || SessionLock::takesInput(event.time);
}

bool CapturePrivacyPolicy::isCredentialApplication(const RunningApplication& application) {
    // A program chooses its window class itself. So the class may add to what is left out, as for a program that runs
    // on another computer, but never take away.
    return isCredentialApplication(application.bundleIdentifier) ||
           isCredentialApplication(std::optional(Paths::fileName(application.executable))) ||
           isCredentialApplication(std::optional(application.windowClass));
}

bool CapturePrivacyPolicy::isCredentialApplication(const std::optional<QString>& name) {
    if (!name) return false;
    const QString folded = name->toLower().replace(u' ', u'-');
    return std::ranges::any_of(credentialApplications(), [&](const QString& known) {
        // "keepass.exe" and the parts of an application below its identifier count too.
        return folded.startsWith(known) && (folded.size() == known.size() || folded[known.size()] == u'.');
    });
}

std::optional<QString> CapturePrivacyPolicy::clipboardSuppressionReason(const ClipboardChange& change) {
    if (change.passwordManagerHint == u"secret" ||
        offersOneOf(change.typeIdentifiers, {u"org.nspasteboard.ConcealedType"_s, u"com.agilebits.onepassword"_s})) {
        return u"confidential-clipboard-content"_s;
    }
    if (offersOneOf(change.typeIdentifiers,
                    {u"org.nspasteboard.TransientType"_s, u"de.petermaurer.TransientPasteboardType"_s,
                     u"com.typeit4me.clipping"_s, u"Pasteboard generator type"_s})) {
        return u"transient-clipboard-content"_s;
    }
    if (offersOneOf(change.typeIdentifiers, {u"org.nspasteboard.AutoGeneratedType"_s})) {
        return u"automatically-generated-clipboard-content"_s;
    }
    if ((change.foreground && isCredentialApplication(*change.foreground)) ||
        isCredentialApplication(change.contextBundleIdentifier) || (change.source && isExcluded(*change.source))) {
        return u"privacy-excluded-application"_s;
    }
    return std::nullopt;
}
