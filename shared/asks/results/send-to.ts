// Reads "send the lease to Ann" in the search over one's own files: what is to be sent, and to whom.

import { fold } from '#shared/text/fold.ts';
import { VN_FAMILY } from '../reader/people/given-names.ts';

export interface SendPerson {
  userId: string;
  displayName: string;
}

export interface SendToReading<P extends SendPerson = SendPerson> {
  /** What to send; the whole text when it is no such command. */
  query: string;
  /** The name as it was typed. */
  typed: string | null;
  /** Whoever is meant, where only one can be. */
  person: P | null;
  matches: P[];
}

/** Longer texts are no commands. */
const MOST_TYPED = 500;
const MOST_NAME_WORDS = 4;
/** "Send invoices this month" says when, not to whom; "Send Ben this month’s invoice" does. */
export const NO_TIME =
  '(?!th(?:is|at|ese|ose)\\s(?:day|week|weekend|month|quarter|year|morning|afternoon|evening|time)s?(?:\\s|[.!?]*$))';
const ARTICLE = `(?:${NO_TIME}(?:the|my|our|a|an|this|that|these|those))`;
/** Words that stand between a thing and what it is about, or before it, and are no part of a name: "photos from the trip", "only the annex". */
export const NO_NAME =
  '(?:to|with|for|from|of|in|on|at|by|about|after|before|during|over|out|off|back|along|until|near|under|between|like|since|through|without|except|including|and|or|but|only|just|both|also|now|all|half|everything|again|first|even|instead|maybe|not|please|today|tonight|tomorrow)';
const GERMAN_ARTICLE = '(?:den|die|das|eine?n?|meine?n?|unsere?n?)';
const GERMAN_NO_NAME =
  '(?:an|mit|für|von|vom|aus|in|im|auf|bei|zu|zum|zur|über|nach|vor|durch|gegen|ohne|um|unter|und|oder|nur|auch|noch|außer|alle|heute|morgen|jetzt|gleich|erst|bitte|mal|doch|einfach|lieber|schnell|nicht|wieder)';
/** "Nguyễn Thị Hoa", or "Hoa" alone: a capital behind that begins the name of the file. */
const VI_NAME =
  '(?:(?:Nguy[ễe]n|Tr[ầa]n|L[êe]|Ph[ạa]m|Ho[àa]ng|Hu[ỳy]nh|Phan|V[ũuõo]|[ĐD][ặa]ng|B[ùu]i|[ĐD][ỗo]|H[ồo]|Ng[ôo]|D[ưu][ơo]ng|L[ýy])' +
  '(?:\\s\\p{Lu}\\S{0,39}){1,3}|\\p{Lu}\\S{0,39})';

/** Before the command. No keyboard types the curved apostrophe, though some programs put it in. */
export const POLITE =
  "(?:(?:please|pls|(?:can|could|would|will) you(?: please| kindly)?|i want to|i would like to|i['’]d like to|let['’]s)\\s)?";
/** At the end of the command. "Tomorrow" isn't here, for it would go at once. */
export const AT_ONCE = 'now|right now|right away|immediately|again|asap';

/** The thing is the first group, the name the second one. */
export const SEND_PATTERNS: readonly RegExp[] = [
  // "The contract with Rossi" is a thing that can be sent, and only what is shared goes to whoever stands behind "with".
  new RegExp(`^${POLITE}share\\s(.+)\\s(?:to|with)\\s(.+)$`, 'iu'),
  new RegExp(`^${POLITE}(?:send|forward|email|mail|pass|give)\\s(.+)\\sto\\s(.+)$`, 'iu'),
  new RegExp(
    `^${POLITE}(?:send|forward|email|give)\\s(?!(?:me|us|${ARTICLE}|${NO_NAME})\\s)(?=\\S{1,40}(?:\\s(?!${NO_NAME}\\s)\\S{1,40})?\\s(${ARTICLE}\\s.+)$)(\\S{1,40}(?:\\s(?!${ARTICLE}\\s)\\S{1,40})?)\\s`,
    'iu',
  ),
  /^(?:gửi|gởi|chuyển|gui|goi|chuyen)\s(.+)\s(?:cho|tới|đến|sang|den)\s(.+)$/iu,
  // Behind an English verb, "den" belongs to a name: "Emil van den Rossi".
  /^(?:share|send)\s(.+)\s(?:cho|tới|đến)\s(.+)$/iu,
  /^(?:envía|envia|enviar|manda|mandar|comparte|invia|inviare|mandare)\s(.+)\sa\s(.+)$/iu,
  /^(?:envoie|envoyer|partage|partager|transfère)\s(.+)\s[àa]\s(.+)$/iu,
  /^teile\s(.+)\s(?:an|mit)\s(.+)$/iu,
  /^(?:sende|schick|schicke|maile|leite)\s(.+)\san\s(.+)$/iu,
  /^(?:envia|envie|manda|mande|enviar|mandar)\s(.+)\s(?:para|pra|pro)\s(.+)$/iu,
  /^deel\s(.+)\s(?:naar|aan|met)\s(.+)$/iu,
  /^(?:stuur|mail)\s(.+)\s(?:naar|aan)\s(.+)$/iu,
  /^(?:wyślij|wyslij|prześlij|przeslij)\s(.+)\sdo\s(.+)$/iu,
  /^(?:kirim|kirimkan|bagikan|hantar|hantarkan)\s(.+)\s(?:ke|kepada|buat)\s(.+)$/iu,
  /^(?:send|sende|skicka|sendu|senda)\s(.+)\still?\s(.+)$/iu,
  /^(?:trimite|trimite-i)\s(.+)\s(?:lui|către|la)\s(.+)$/iu,
  /^(?:изпрати|прати)\s(.+)\sна\s(.+)$/iu,
  /^(?:στείλε|στείλτε)\s(.+)\s(?:στον|στην|στη|στο)\s(.+)$/iu,
  /^tuma\s(.+)\skwa\s(.+)$/iu,
  /^(?:أرسل|ارسل|أرسلي|ابعث)\s(.+)\s(?:إلى\s|الى\s|ل)(.+)$/u,
  /^(?:שלח|שלחי|שלחו)\s(?:את\s)?(.+)\s(?:אל\s|ל-?)(.+)$/u,
  // Where the name itself says that it gets something.
  /^lähetä\s(.+)\s(\S+?)i?lle$/iu,
  /^saada\s(.+)\s(\S+?)i?le$/iu,
  /^küldd?(?:\sel)?\s(.+)\s(\S+?)n[ae]k$/iu,
  // Only a capital tells the name from the last word of the thing: "отправь договор аренды" names nobody.
  /^[Pp](?:ošli|ošlete|ošlite)\s(.+)\s(\p{Lu}\S*?)(?:ovi)?$/u,
  /^[Pp](?:ošalji|ošlji)\s(.+)\s(\p{Lu}\S*?)u?$/u,
  /^(?:[Оо]тправь|[Оо]тправьте|[Пп]ошли)\s(.+)\s(\p{Lu}\S*?)у?$/u,
  /^(?:[Ss]iųsk|[Nn]usiųsk|[Ii]šsiųsk|[Nn]osūti|[Ss]ūti)\s(.+)\s(\p{Lu}\S*)$/u,
  /^(.+)\s(\S+?)['’]y?[ae]\s(?:gönder|yolla)\S{0,9}$/iu,
  /^(.+)\s(\S+)\s(?:को\sभेज|کو\sبھیج)\S{0,9}$/u,
  /^(.+)\s(\S+?)(?:ला\sपाठव|কে\sপাঠা|కి\sపంప|కు\sపంప)\S{0,9}$/u,
  /^(.+)\s(\S+?)(?:வு|யு|ு)?க்கு\sஅனுப்ப\S{0,9}$/u,
  /^(?:请|請|帮我|幫我)?[把将將]?(.+?)(?:发送给|发给|發送給|發給|传给|傳給|寄给|寄給|(?:send|[傳传发發寄])[俾畀])(.+)$/u,
  /^([^を]+)を([^にへ]+?)(?:さん|様)?[にへ]送.{0,12}$/u,
  /^(.+?)[을를]\s?(.+?)(?:님|씨)?(?:에게|한테|께)\s?보내.{0,12}$/u,
  // The same with the person first.
  new RegExp(
    `^(?:sende|schick|schicke|maile)\\s(?!(?:mir|uns|bitte|${GERMAN_NO_NAME})\\s)(?=\\S{1,40}(?:\\s(?!${GERMAN_NO_NAME}\\s)\\S{1,40})?\\s(${GERMAN_ARTICLE}\\s.+)$)(\\S{1,40}(?:\\s(?!${GERMAN_ARTICLE}\\s)\\S{1,40})?)\\s`,
    'iu',
  ),
  new RegExp(
    `^(?:[Gg](?:ửi|ởi|ui|oi)|[Cc]huy(?:ển|en))\\scho\\s(?:(?:anh|chị|em|cô|chú|bác|ông|bà|thầy)\\s)?(?=${VI_NAME}\\s(.+)$)(${VI_NAME})\\s`,
    'u',
  ),
  // An invoice and a fax are written with the same signs, and "给妈妈寄的信" has gone.
  /^(?:请|請)?[给給](?!我|俺)(?=[^发發寄传傳]{1,20}(?:[发發]送|[发發](?!送)|寄|传|傳)(?![票货貨真的了过過])(.+)$)([^发發寄传傳]{1,20})/u,
  /^(?!私|僕|俺|自分)(?=[^にへを]{1,40}[にへ]([^を]{1,200})を送.{0,12}$)([^にへを]{1,40}?)(?:さん|様)?[にへ]/u,
  /^(?!나|저|제|내)(?=\S{1,40}(?:에게|한테|께)\s(.{1,200}?)[을를]\s?보내.{0,12}$)(\S{1,40}?)(?:님|씨)?(?:에게|한테|께)\s/u,
];
export const LEADING =
  /^(?:(?:the|my|our|a|an|this|that|these|those|some|el|la|los|las|mi|mis|le|les|mon|ma|mes|der|die|das|den|meine?n?|o|os|as|meu|minha|il|de|het|mijn)\s)+(?=\S)/iu;
const CLOSING = /(?:\s(?:please|pls|thanks|thank you|nhé|nha|với|por favor|bitte))$/iu;
/** "To Anna today". Behind a thing, such a word may tell which one it is: "the plan for today". */
const BEHIND_NAME = new RegExp(
  `(?:,?\\s(?:${AT_ONCE}|today|ngay|luôn|hôm nay|hoy|ahora|heute|jetzt|sofort|gleich|nochmal|aujourd['’]hui|maintenant|oggi|adesso|subito|vandaag|hoje|agora))+$`,
  'iu',
);

export function parseSendTo<P extends SendPerson>(
  text: string | null | undefined,
  people: readonly P[],
): SendToReading<P> {
  const typed = (text ?? '').replace(/\s+/g, ' ').trim();
  const command = typed.length > MOST_TYPED ? '' : withoutSigns(withoutSigns(typed).replace(CLOSING, ''));
  for (const pattern of SEND_PATTERNS) {
    const match = pattern.exec(command);
    const query = (match?.[1] ?? '').trim().replace(LEADING, '').trim();
    const said = (match?.[2] ?? '').trim();
    if (!query || !said || said.split(' ').length > MOST_NAME_WORDS) continue;
    const name = said.replace(BEHIND_NAME, '');
    const found = peopleNamed(foldName(name), people);
    const matches = found.length > 0 ? found : peopleNamed(foldName(name).replace(TITLE, ''), people);
    return { query, typed: name, person: matches.length === 1 ? matches[0]! : null, matches };
  }
  return { query: typed, typed: null, person: null, matches: [] };
}

/** "Chị Hoa", "Mr. Okafor" */
const TITLE = /^(?:anh|chi|em|co|chu|bac|ong|ba|thay|mr|mrs|ms|dr|herr|frau|sr|sra|mme|m)\.?\s+/;

function peopleNamed<P extends SendPerson>(wanted: string, people: readonly P[]): P[] {
  const whole = people.filter(({ displayName }) => foldName(displayName) === wanted);
  if (whole.length > 0) return whole;
  const first = people.filter(({ displayName }) => foldName(displayName).split(' ')[0] === wanted);
  if (first.length > 0) return first;
  const last = people.filter(({ displayName }) => calledLast(foldName(displayName).split(' ')) === wanted);
  // "Anna" is Anna-Maria where nobody else is called so, and "Ben" is Dr. Ben Okafor.
  return last.length > 0 ? last : people.filter(({ displayName }) => isCalled(wanted, namesOf(displayName)));
}

function isCalled(wanted: string, names: readonly string[]): boolean {
  return names[0] === wanted || names.join(' ') === wanted.replaceAll('-', ' ');
}

/** Each of somebody's names, without a title. */
export function namesOf(name: string): string[] {
  return foldName(name)
    .replace(TITLE, '')
    .split(/[\s-]+/);
}

/** Vietnamese names often begin with the family's, and end with the one that people go by: "Nguyễn Thị Hoa" is Hoa. */
export function calledLast(parts: readonly string[]): string | undefined {
  return parts.length > 1 && VN_FAMILY.has(parts[0]!) ? parts.at(-1) : undefined;
}

/** A person's name as names are compared. */
export function foldName(name: string): string {
  return fold(name.normalize('NFC')).replace(/\s+/g, ' ').trim();
}

function withoutSigns(text: string): string {
  let end = text.length;
  while (end > 0 && ' .,!?。！？'.includes(text[end - 1]!)) end--;
  return text.slice(0, end);
}
