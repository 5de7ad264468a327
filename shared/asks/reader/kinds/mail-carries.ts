// "The email with the pdf" asks for the pdf: what a mail carries, and not the mail.

import { KIND_WORDS, type ParserKind } from '../../request/kind-tables.ts';
import { kindsOfAsk } from '../../request/kinds-of-ask.ts';
import { askTokens } from '../../time/tokens.ts';
import { askLocales } from '../../words/ask-locales.ts';

const MAIL =
  '(?:e-?mails?|mails?|mail threads?|correos?(?: electr[oó]nicos?)?|courriels?|mensajes?|nachrichten?|thư điện tử|thư)';
const word = (source: string, flags = 'iu'): RegExp =>
  new RegExp(`(?<![\\p{L}\\p{N}])${source}(?![\\p{L}\\p{N}])`, flags);

/** Words for mail that ask for none: how something is to be sent, and addresses. */
export const MAIL_RE = word(
  '(?:e-?mail (?:me|us|it|them|him|her|address(?:es)?)|mail (?:me|us|it|them|address|box)|mailing (?:list|address)|mailbox|(?:by|via|per|por|par|qua) (?:e-?mail|mail|correo|courriel))',
);

/** The mail that is asked for, with the words before it. */
export const MAIL_ASK_RE = word(`(?:(?:the|that|an?|my|el|la|un|le|l'|une|die|das|der|eine?|cái) )?${MAIL}`);

/** What it carries, from the joining word on; the first group is what is carried. */
export const MAIL_CARRY_RE =
  /(?<![\p{L}\p{N}])(?:with|containing|including|that has|that had|which has|carrying|con|que tiene|avec|contenant|mit|có|kèm|kèm theo|chứa)\s+(?:(?:the|an?|my|our|some|attached|el|la|los|las|un|una|le|les|une|des|der|die|das|dem|den|einer?|einem|file|bản)\s+)*([\p{L}\p{N}.][^,;]*)/iu;

/** File extensions to the kind of file that they are. */
export const FORMATS: ReadonlyMap<string, ParserKind> = new Map(
  (Object.entries(KIND_WORDS) as [ParserKind, { ext: string[] }][]).flatMap(([kind, { ext }]) =>
    ext.map((extension): [string, ParserKind] => [extension, kind]),
  ),
);

const PARTED = /[,;]|\s(?:and|or|not|y|o|et|ou|und|oder|và|hoặc|hay)\s/iu;
/** "The pdf from the email": the mail is where to look. */
const PLACE_BEFORE = /(?:^|\s)(?:in|from|inside|off|of|attached to|de|del|du|aus|von|trong|từ)\s*$/iu;

/** The kinds of file that an ask wants out of a mail. */
export function carriedKinds(typed: string): ParserKind[] {
  const ask = typed.normalize('NFC');
  const mail = MAIL_ASK_RE.exec(ask);
  if (!mail || MAIL_RE.test(ask.toLowerCase()) || !mailIsHead(ask)) return [];
  const locales = askLocales(ask);
  if (kindsOfAsk(ask.slice(0, mail.index), locales).kinds.length > 0) return [];
  const after = ask.slice(mail.index + mail[0].length);
  const carry = MAIL_CARRY_RE.exec(after);
  if (!carry || PARTED.test(after.slice(0, carry.index))) return [];
  const carried = carry[1]!.split(/\s+/).slice(0, 3).join(' ');
  const { kinds } = kindsOfAsk(carried, locales);
  if (kinds.length > 0) return kinds;
  const formats = askTokens(carried).map(({ f }) => FORMATS.get(f.replace(/^\./, '')));
  return formats.filter((kind) => kind !== undefined).slice(0, 1);
}

/** Whether the mail is what is asked for, and not where something else lies. */
export function mailIsHead(ask: string): boolean {
  const mail = MAIL_ASK_RE.exec(ask);
  return mail !== null && !PLACE_BEFORE.test(ask.slice(0, mail.index));
}
