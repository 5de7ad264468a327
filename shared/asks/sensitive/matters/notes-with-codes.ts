// A few words and a number: so people note what opens a door, a safe or an account, in more ways than any list of labels has. Whoever
// gets such a note would get in, so a hint is enough to ask its owner first.
import { fold } from '#shared/text/fold.ts';
import type { PaperText } from '../kinds/paper-text.ts';

const LONGEST_NOTE = 300;
/** Such notes are written as text, and not as tables or slides. */
const IS_NOTE = /\.(?:txt|text|md|rtf|docx?|odt|pages|html?)$|^[^.]+$/;
/** Within longer words, too: "Notfallcodes", "Haustürschlüssel". */
const OPENS =
  /code|codigo|codic|(?<!\p{L})(?:kod|kody|2fa|otp|key|keys|pin|pins|safe|login|admin|user|wifi|wi-fi|wlan|ssid|router|cles?|claves?|chiave|senhas?|ma (?:ket|cua|khoa|so|pin)|khoa|alarme?|allarme|alarma|portail|porte|coffre|casier|caja fuerte|cofre|cassaforte|lock|locks|padlock|locker|gate|door|doors|garage|tur|tor|kluis|kombination|combination|tu khoa)(?!\p{L})|keybox|lockbox|alarmanlage|schlussel|schliessfach|schließfach|klingel|vorhangeschloss|fahrradschloss|zahlenschloss|geheimzahl|tresor|passw|kennw|sleutel|lozink|парол|код|密码|密碼|暗証|비밀번호/u;
/** Four to eight digits, perhaps in groups. No year, time, price, phone or day. */
const NUMBER =
  /(?<![\p{L}\p{N}+]|\d[ .,:/-])(?:(?!(?:19|20)\d\d(?!\d))\d{4,8}|\d{4}[ -]\d{4}|\d\d-\d\d-\d\d|\d(?:-\d){3,5}|\d{6}(?:-\d{6}){2,7})(?![\p{L}\p{N}%€$£]|[.,:/-]\d| ?(?:eur|usd|kg|km|m|g)(?!\p{L})| \d)/u;
const MIXED = /(?:^|[\s:=/|])(?=[^\s/@:]*\d)(?=[^\s/@:]*\p{Ll}{3})[^\s/@:.,]{8,40}(?=\s|$)/u;
/** "45B21" */
const CAPITALS = /(?<![\p{L}\p{N}-])(?=\d*\p{Lu})(?=\p{Lu}*\d)[\p{Lu}\d]{4,10}(?![\p{L}\p{N}-])/u;
/** Nothing but numbers, one behind the other. */
const ONLY_CODES = /^[\s\d.):#*-]+$/;

export function isNoteWithCode({ text, folded }: PaperText, name = ''): boolean {
  const called = fold(name.normalize('NFC'));
  if (text.trim() === '' || text.length > LONGEST_NOTE || !IS_NOTE.test(called)) return false;
  const opens = OPENS.test(`${called.replace(/\.\w+$/, '')}\n${folded}`);
  const holdsNumber = NUMBER.test(folded);
  return (
    (opens && (holdsNumber || MIXED.test(text) || CAPITALS.test(text))) ||
    (ONLY_CODES.test(text) && holdsNumber) ||
    (folded.includes('@') && MIXED.test(text))
  );
}
