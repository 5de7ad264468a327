// Passwords, keys and codes.

import { fold } from '#shared/text/fold.ts';
import { allMatches } from '../../text/all-matches.ts';
import { englishWord } from '../../words/vocabulary.ts';
import type { PaperText } from '../kinds/paper-text.ts';
import { storedValueCard } from '../kinds/payment-cards.ts';
import { type TermList, termList, termsIn } from '../kinds/terms.ts';
import { KEY_WORDS, LOOSE_WORDS, PASS, PASSWORD_WORDS, SHORT_WORDS } from '../secret-words.ts';
import { termRe, termSource } from '../term-patterns.ts';

const SECRET_NAME_RE =
  /^\.?env(?:\.(?!example|sample|template)[a-z]+)?$|(?<!\p{L})(?:id_(?:rsa|dsa|ecdsa|ed25519)(?!\.pub)|passwords?(?![ _-]{1,3}(?:policy|policies|rules|reset|strength|manager|guide|tips|requirements))|passcodes?|credentials|secrets|seed phrase|recovery (?:codes?|key|phrase)|backup codes|api keys?|mat khau|contrasenas?|mots? de passe|passworter|senhas?|wachtwoorden|hasla|пароли|sifreler)(?!\p{L})|\.(?:pem|p12|pfx|kdbx|ppk|jks|keystore)$|(?:private|server|ssl|tls|rsa|host)[^/]{0,20}\.key$/u;
/** Behind its words may stand a date, or whose they are: "Backup-codes-anna.txt". */
const CODES_NAME = termRe(
  'kennwörter|kennwort liste|recovery codes|recovery code|recovery key|recovery phrase|backup codes|backup code|seed phrase|seed words|wallet words|access codes|tan list|tan liste|pin codes|' +
    'mã dự phòng|mã khôi phục|cụm từ khôi phục|wiederherstellungscode|wiederherstellungscodes|wiederherstellungsschlüssel|sicherungscodes|ersatzcodes|zugangsdaten|' +
    'codes de secours|codes de récupération|phrase de récupération|códigos de recuperación|códigos de respaldo|frase de recuperación|frase semilla|' +
    'códigos de recuperação|códigos de backup|códigos de segurança|frase de recuperação|codici di recupero|codici di backup|frase di recupero|herstelcodes|back upcodes|herstelzin',
);
/** Nothing else is said: "PIN.txt", "mã pin.txt". */
const PIN_NAME =
  /^(?:(?:my|meine?|mes?|mi|ma|the|codes?) )?pins?(?: (?:codes?|numbers?|nummern?))?(?:\.[a-z]{2,5})?$/;
const PRIVATE_KEY_RE = /-----begin [a-z0-9 ]{0,30}private key(?: block)?-----/;
const API_KEY_RE =
  /(?<![a-z0-9_-])(?:(?:sk|pk|rk)_(?:live|test)_[a-z0-9]{16,}|sk-[a-z0-9_-]{20,}|gh[pousr]_[a-z0-9]{30,}|github_pat_[a-z0-9_]{30,}|glpat-[a-z0-9_-]{18,}|xox[abprs]-[a-z0-9-]{20,}|(?:akia|asia)[a-z0-9]{16}(?![a-z0-9])|aiza[a-z0-9_-]{30,}|hooks\.slack\.com\/services\/t[a-z0-9]+\/b[a-z0-9]+\/[a-z0-9]{20,}|eyj[a-z0-9_-]{10,}\.eyj[a-z0-9_-]{10,})/;
const ENV_SECRET_RE =
  /^[ \t]{0,20}(?:export |set )?[A-Z0-9_]{0,40}(?:SECRET|TOKEN|PASSWO?R?D|API_?KEY|ACCESS_?KEY|PRIVATE_?KEY|CREDENTIALS?)[A-Z0-9_]{0,40}[ \t]{0,3}=[ \t]{0,3}["']?([^\s"']{6,200})/gm;
/** In programs and their settings, the value is quoted. */
const QUOTED_SECRET_RE =
  /(?:secret|token|passw(?:or)?d|api_?key|access_?key|private_?key)[a-z0-9_]{0,40}["']?[ \t]{0,3}[=:][ \t]{0,3}["']((?=[^"'\s]{0,200}\d)[^\s"']{8,200})["']/g;
const MARK = '[ \\t]{0,3}[:：=#][ \\t]{0,3}';
const PASSWORDS = termList(PASSWORD_WORDS);
const KEYS = termList(KEY_WORDS);
const LOOSE = termList(LOOSE_WORDS);
const MARKED_VALUE_RE = /["']?[ \t]{0,3}[:：=][ \t]{0,3}["'“]?([^\s"'”]{1,200})/uy;
/** "The password for the boat is …" gives one away; "a good password is long" doesn't, nor does such a sentence of keys. */
const TOLD_VALUE_RE = / (?:\p{L}{1,12} ){0,3}(?:is|la) ["'“]?([^\s"'”]{1,200})/uy;
/** Alone on the line below its label: a word that no dictionary has. */
const VALUE_BELOW_RE =
  /[ \t]{0,3}[:：]?[ \t]{0,3}\n[ \t]{0,20}((?=\S{0,64}\d)(?=\S{0,64}\p{L})\S{6,64})[ \t]{0,20}(?:\n|$)/uy;
/** "pw sunny42", "door code 4417": words with other meanings, too, so that only a value with a digit counts. */
const SHORT_SECRET_RE = new RegExp(
  `(?:${termSource(SHORT_WORDS)}(?:${MARK}| (?:is |la )?)|${PASS}${MARK}(?=[^\\s"'”]{0,64}\\p{L})(?=\\S{6}))["'“]?((?=[^\\s"'”]{0,64}\\d)[^\\s"'”]{4,64})`,
  'gu',
);
/** "mật khẩu wifi nhà là: conmeo2019", "Password - Harbor!2026", "パスワードは sakura2024": a few words may stand between. */
const MIXED_VALUE_RE =
  /[^\n:：=]{0,30}?(?:[:：=]|\s[-–]\s|は|是|[은는]\s|\s(?:is|la|es|est|ist|jest|e)(?=\s))[ \t:]{0,4}["'“]?((?=[^\s"'”]{0,64}\d)(?=[^\s"'”]{0,64}\p{L})(?![^\s"'”]{0,64}(?:\/\/|@))[^\s"'”]{5,64})/uy;
/** "Router login: admin / Tr0ub4dor" */
const LOGIN_RE =
  /(?<!\p{L})(?:login|log in|credentials|tai khoan|dang nhap)(?!\p{L})[^\n:]{0,20}:[ \t]{0,3}[^\s/]{2,40} ?\/ ?((?=[^\s/]{0,40}\d)(?=[^\s/]{0,40}\p{L})[^\s/]{6,40})(?=\s|$)/gu;
/** "postgres://ann:hunter2@host" */
const ADDRESS_SECRET_RE = /:\/\/[^\s:/@]{0,60}:([^\s:/@]{4,80})@/g;
/** What stands in a form, a guide or an example where the secret would be. */
const SECRET_PLACEHOLDER_RE =
  /^(?:[*•·x.…_#-]+|https?:\/\/.*|[a-z_$][\w$]*(?:\.[a-z_$]|[([{<?]).*|\/.*|.*passw(?:or)?d.*|<.*|\$\{?.*|\{\{.*|%.*|\[.*|\(.*|(?:your|my|enter|insert|example|sample|change|replace|process|os|env|config|settings|import|getenv)(?:[-_.].*|me|this)?|none|null|undefined|n\/a|required|optional|hidden|forgotten|incorrect|correct|wrong|invalid|expired|protected|needed|empty|blank|same|sent|must|should|shall|will|can|may|is|are|not|the|that|this|with|when|please|use|see|at|minimum|between|string|text|number|boolean|they|it|we|you|he|she|so|and|or|phai|bat buoc|khong|duoc|vui|nhap|sai|dung|can)[^\p{L}\p{N}]*$/u;

/** "Visa PIN 4821". In small letters, it may be an enamel pin of that year; six digits are a place in India. */
const PIN_RE =
  /(?<![\p{L}\p{N}])PIN[12]?(?![\p{L}\p{N}])(?:[^\S\n]{0,3}[:：=][^\S\n]{0,3}|[^\n\d:：=.]{0,30}[:：=][^\S\n]{0,3}|[^\S\n](?:(?:is|ist|lautet|est|es|è|é|là)[^\S\n])?(?!(?:19|20)\d\d))\d{4}(?![\p{N}-])/u;
/** It opens a telephone whose PIN was mistyped. */
const PUK_RE = /(?<![\p{L}\p{N}])PUK[12]?[^\S\n]{0,3}[:：=]?[^\S\n]{0,3}\d{8}(?!\d)/u;
/** "anna@example.com / sunny42x" */
const MAIL_LOGIN_RE =
  /@[a-z\d-]{1,60}\.[a-z.]{2,20}[ \t]{0,3}[/:][ \t]{0,3}(?=[^\s./@]{0,40}\d)(?=[^\s./@]{0,40}\p{L})[^\s./@]{6,40}(?=\s|$)/u;
/** "Steam recovery code R88123" */
const KEY_BESIDE_RE = /[ \t]((?=[^\s"'”]{0,64}\d)(?=[^\s"'”]{0,64}\p{L})[^\s"'”]{5,64})/uy;
const DIGITS_RE = /[ \t]{0,3}[:：=][ \t]{0,3}(\d{8,64})(?!\d)/uy;
const CODES = termList(
  'recovery code|recovery codes|backup code|backup codes|security codes|one-time codes|mã dự phòng|mã khôi phục|wiederherstellungscodes|sicherungscodes|backup-codes|codes de secours|codes de récupération|códigos de recuperación|códigos de respaldo|códigos de recuperação|códigos de backup|codici di recupero|codici di backup|herstelcodes|back-upcodes',
);
/** Within the three lines below their heading: "1. 4820 2901". */
const CODE_BELOW_RE =
  /[^\n]{0,80}\n(?:[^\n]{0,120}\n){0,2}?[ \t]{0,20}(?:\d{1,2}[.)][ \t]{1,3}|[-•*☐□][ \t]{0,3})?(\d{4}[ -]?\d{4})(?![\d-])/uy;
const PHRASES = termList(
  'recovery phrase|seed phrase|secret phrase|mnemonic phrase|my 12 words|my 24 words|seed words|recovery words|cụm từ khôi phục|wiederherstellungsphrase|wiederherstellungswörter|phrase de récupération|phrase secrète|frase de recuperación|frase semilla|frase de recuperação|frase di recupero|herstelzin',
);
/** Twelve words or more, and no sentence: those have shorter ones, and end. */
const PHRASE_BELOW_RE =
  /[^\n]{0,60}[:\n]\s{0,5}((?:(?:\d{1,2}[.):]?[ \t]{0,3})?[a-z]{3,8}(?![\p{L}.!?])[\s,]{0,4}){12})/uy;
/** A file with nothing else, called after what they open: "ledger.txt". */
const WALLET_NAME =
  /(?<!\p{L})(?:seeds?|wallets?|ledger|trezor|metamask|mnemonic|bitcoin|btc|crypto|krypto|(?:12|24) words)(?!\p{L})/u;
const WORD_OF_PHRASE = '(?:\\d{1,2}[.):]?[ \\t]{0,3})?[a-z]{3,8}';
const PHRASE_ALONE_RE = new RegExp(
  `^\\s*${WORD_OF_PHRASE}(?:(?:[\\s,]+${WORD_OF_PHRASE}){11}|(?:[\\s,]+${WORD_OF_PHRASE}){23})\\s*$`,
);

export function hasSecret({ text, folded, words }: PaperText, name: string): boolean {
  const called = name.trim().replace(/[-_]+/g, ' ');
  if (SECRET_NAME_RE.test(name.trim()) || CODES_NAME.test(called) || PIN_NAME.test(called)) return true;
  if (WALLET_NAME.test(called) && folded.length < 500 && PHRASE_ALONE_RE.test(folded)) return true;
  if (PRIVATE_KEY_RE.test(folded) || API_KEY_RE.test(folded)) return true;
  const isTold = [
    ...allMatches(SHORT_SECRET_RE, folded),
    ...folded.matchAll(ADDRESS_SECRET_RE),
    ...folded.matchAll(LOGIN_RE),
  ].some(([, value]) => !SECRET_PLACEHOLDER_RE.test(value!) && !englishWord(value!));
  const isAssigned = [...text.matchAll(ENV_SECRET_RE), ...folded.matchAll(QUOTED_SECRET_RE)].some(
    ([, value]) => !SECRET_PLACEHOLDER_RE.test(fold(value!)) && !/^(?:true|false|\d+)$/i.test(value!),
  );
  const hasValue = (list: TermList, pattern: RegExp): boolean =>
    termsIn(list, words).some(([, end]) => hasValueAt(folded, end, pattern));
  return (
    isTold ||
    isAssigned ||
    (PIN_RE.test(text) && !storedValueCard(folded)) ||
    PUK_RE.test(text) ||
    MAIL_LOGIN_RE.test(folded) ||
    hasValue(KEYS, KEY_BESIDE_RE) ||
    hasValue(LOOSE, DIGITS_RE) ||
    hasValue(CODES, CODE_BELOW_RE) ||
    hasValue(PHRASES, PHRASE_BELOW_RE) ||
    hasValue(PASSWORDS, MARKED_VALUE_RE) ||
    hasValue(PASSWORDS, VALUE_BELOW_RE) ||
    hasValue(PASSWORDS, MIXED_VALUE_RE) ||
    hasValue(LOOSE, MIXED_VALUE_RE) ||
    hasValue(KEYS, MARKED_VALUE_RE) ||
    hasValue(KEYS, VALUE_BELOW_RE) ||
    hasValue(PASSWORDS, TOLD_VALUE_RE)
  );
}

function hasValueAt(folded: string, at: number, pattern: RegExp): boolean {
  pattern.lastIndex = at;
  const value = (pattern.exec(folded)?.[1] ?? '').replace(/[.,;:]+$/, '');
  if (value.length < 4 || SECRET_PLACEHOLDER_RE.test(value)) return false;
  return pattern !== TOLD_VALUE_RE || !englishWord(value);
}
