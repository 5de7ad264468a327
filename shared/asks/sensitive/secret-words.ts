// What passwords, keys and codes are called, wherever a line gives one away.

import { termSource } from './term-patterns.ts';

/** These always introduce a secret. */
export const PASSWORD_WORDS =
  'password|passwords|passwd|pwd|passcode|pass code|passphrase|pass phrase|master password|login password|wifi password|wi-fi password|mật khẩu|mat khau|mk wifi|' +
  'contraseña|contraseñas|clave de acceso|clave wifi|mot de passe|mots de passe|code secret|passwort|passwörter|kennwort|kennwörter|' +
  'senha|senhas|palavra-passe|wachtwoord|wachtwoorden|hasło|hasła|пароль|пароли|парола|adgangskode|lösenord|passord|salasana|jelszó|heslo|lozinka|geslo|parool|slaptažodis|lykilorð|κωδικός πρόσβασης|סיסמה|kata laluan|şifre|şifresi|kata sandi|' +
  'كلمة المرور|كلمة السر|पासवर्ड|パスワード|暗証番号|비밀번호|密码|密碼|口令';
export const KEY_WORDS =
  'secret key|private key|api key|api secret|api token|access key|access token|auth token|bearer token|client secret|' +
  'app secret|shared secret|encryption key|license key|licence key|product key|recovery code|recovery codes|recovery key|backup code|backup codes|' +
  'recovery phrase|seed phrase|secret phrase|mnemonic phrase|security answer|secret answer|one-time code|one time code|' +
  'one time password|verification code|otp code|otp|pin code|pin number|cvv|cvv2|cvc|cvc2|card security code|2fa|2fa code|' +
  'mã pin|mã otp|mã bí mật|khóa bí mật|mã khôi phục|mã xác thực|mã bảo mật|khóa api';
/** These do so only with a mark or a number behind them. */
export const SHORT_WORDS =
  'pw|pswd|door code|gate code|entry code|alarm code|safe code|lock code|lockbox code|keypad code|safe combination|lock combination|alarmcode|alarmanlage code|türcode|haustürcode|torcode|tresorcode|code alarme|code d’alarme|code du coffre|combinaison du coffre|código de la alarma|código de la puerta|código da porta|código do alarme|codice allarme|codice della porta|deurcode|mã cửa|mã cổng|mã két';
/** After these, and a few words more, only a value of letters and digits gives something away. */
export const LOOSE_WORDS =
  'mk|clave|digicode|code de la porte|code d’entrée|code wifi|clé wifi|wlan-schlüssel|wlan schlüssel|netzwerkschlüssel|wifi key|wi-fi key|network key|비번';
/** So do these, which also are something else: a pin can hold a note. */
const SHORTEST_WORDS = 'pin|secret|token|mk|puk|clave|parola|geheimzahl';
/** A password, not one for a flight or a mountain. */
export const PASS =
  '(?<!\\p{L}|(?:boarding|season|day|ski|bus|rail|train|lift|guest|monthly|annual|visitor|hall|mountain|press|park|travel) )pass(?!\\p{L})';

export const SECRET_LABEL = termSource(PASSWORD_WORDS, KEY_WORDS);
export const SHORT_SECRET_LABEL = `(?:${PASS}|${termSource(SHORT_WORDS, SHORTEST_WORDS)})`;

/** A folded line that labels a secret. */
export const SECRET_LINE_RE = new RegExp(
  `${SECRET_LABEL}|${SHORT_SECRET_LABEL}(?=\\s{0,3}(?:[:：=#]|$|\\d{4,8}(?!\\d)))`,
  'u',
);
