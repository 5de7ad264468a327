// Reads questions about what was sent before, "what did I send Ann last week", and finds it among the records of sent
// files.

import { fold } from '#shared/text/fold.ts';
import type { TimeReading, WhenOptions } from '../records/time-reading.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { whenScore } from '../time/when-score.ts';
import { askLocales } from '../words/ask-locales.ts';
import { genericStop, stopFold } from '../words/stop-words.ts';
import { cuts, SPACELESS_CH } from './cuts.ts';
import { calledLast, foldName } from './send-to.ts';

export interface SentAskReading {
  /** Places in the list of recipients. */
  people: number[];
  when: TimeReading[];
  /** Folded words of what was sent. */
  words: string[];
}

/** The record of a file that was sent. */
export interface SentPrint {
  toUserId: string;
  at: string;
  name: string;
}

export interface PrintMatch<P extends SentPrint = SentPrint> {
  print: P;
  /** The share of the ask's words that its name has. */
  wordScore: number;
}

interface WordToken {
  raw: string;
  f: string;
}

/** The most that is read of an ask. */
const READ = 300;
/** The least that a time must fit. */
export const WHEN_MIN = 0.5;
const MINUTE = 60_000;

const WHOLE =
  'sent|emailed|mailed|forwarded|shared|delivered|gave|da gui|da goi|vua gui|moi gui|tung gui|gui gi|da chuyen|da dua|' +
  'envie|mande|enviado|mandado|envoye|envoyee|envoyes|partage|geschickt|gesendet|gemailt|verschickt|inviato|inviata|' +
  'mandato|mandata|enviei|mandei|gestuurd|verstuurd|verzonden|terkirim|dikirim|mengirim|ارسلت|بعثت|भेजा|भेजी|भेजे';
const PREFIXES = 'wysla|przesla|отправил|отправля|послал|скинул|gonderdi|yolladi|보냈|보낸';

/** Folded words for having sent something; a prefix also counts with an ending. */
export const VERBS: readonly { word: string; isPrefix: boolean }[] = [
  ...WHOLE.split('|').map((word) => ({ word: fold(word), isPrefix: false })),
  ...PREFIXES.split('|').map((word) => ({ word: fold(word), isPrefix: true })),
];
/** The same inside text without spaces. */
export const RUN_VERBS: readonly string[] = [
  '送った',
  '送りました',
  '送信した',
  '送信しました',
  '共有した',
  '发给',
  '发过',
  '发了',
  '發給',
  '發過',
  '傳給',
  '傳咗',
  '寄給',
  '寄给',
  'ส่งให้',
].map(fold);

const VIETNAMESE_PAIR =
  /(?<!\p{L})(?:đã|vừa|mới|từng|da|vua)\s(?:gửi|gởi|chuyển|đưa|gui|goi|chuyen)(?!\p{L})|(?<!\p{L})(?:gửi|gui)\s(?:gì|gi)(?!\p{L})/giu;
const TOKEN = /[\p{L}\p{N}][\p{L}\p{N}\p{M}\u00a0'’_-]*/gu;

/** A question about something that was sent; null for every other text. */
export function readSentAsk(
  text: string,
  recipients: readonly { name: string }[],
  options: WhenOptions,
): SentAskReading | null {
  const ask = text.slice(0, READ).normalize('NFC');
  if (ask.trim() === '') return null;
  const tokens = wordTokens(ask);
  const used = new Set<number>();
  tokens.forEach((_, at) => {
    if (saysSent(tokens, at) && !isToOneself(tokens, at)) used.add(at);
  });
  if (used.size === 0) return null;
  const people = recipients.flatMap(({ name }, index) => (findRecipient(tokens, name, used) ? [index] : []));
  const asked = askTokens(ask);
  const { when } = readWhen(asked, options);
  const timeWords = new Set(
    when.flatMap((reading) => whenTokenIndexes(reading).map((at) => fold(asked[at]?.raw ?? ''))),
  );
  const stops = genericStop([...new Set(['en', ...askLocales(ask)])]);
  const words = tokens
    .filter(({ f }, at) => !used.has(at) && !timeWords.has(f) && !STOP.has(f) && !stops.has(stopFold(f)))
    .map(({ f }) => f)
    .filter((word) => word.length >= 2);
  return { people, when, words };
}

/** Said in such questions, and never of a file. */
export const STOP: ReadonlySet<string> = new Set(
  'file files document documents thing things did send anything something gi nhung tep cho toi minh'.split(' '),
);

function saysSent(tokens: readonly WordToken[], at: number): boolean {
  const { f } = tokens[at]!;
  if (f === 'send') {
    const before = tokens[at - 1]?.f;
    return before === 'i' || before === 'we' || tokens.slice(0, at).some((token) => token.f === 'did');
  }
  return (
    VERBS.some(({ word, isPrefix }) => f === word || (isPrefix && word.length >= 2 && f.startsWith(word))) ||
    RUN_VERBS.some((verb) => f.includes(verb))
  );
}

const wordsOf = (words: string): ReadonlySet<string> => new Set(words.split(' '));
/** As they are written: "tới" and "tối" are something else than "tôi", and Minh is somebody. */
const ONESELF = wordsOf('me us tôi mình');
const TO = wordsOf('to cho');
const TO_ONESELF = wordsOf("mir uns m'a m'ont");

/** "What Anna sent me" is about what has come. */
function isToOneself(tokens: readonly WordToken[], at: number): boolean {
  const word = (place: number): string => tokens[place]?.f ?? '';
  const to = tokens[TO.has(word(at + 1)) ? at + 2 : at + 1]?.raw ?? '';
  return ONESELF.has(to) || to.startsWith('我') || TO_ONESELF.has(word(at - 1).replaceAll('’', "'"));
}

/** Whether an ask names a recipient; the words of the name are used up. */
function findRecipient(tokens: readonly WordToken[], name: string, used: Set<number>): boolean {
  const { first, parts, whole } = nameParts(name);
  if (!first) return false;
  if (!SPACED(whole)) return tokens.some(({ f }) => f.includes(whole));
  let at = tokens.findIndex((token) => nameAt(token, first));
  if (at >= 0) {
    used.add(at);
    for (const part of parts.slice(1)) {
      if (!tokens[at + 1] || !nameAt(tokens[at + 1]!, part)) break;
      used.add(++at);
    }
    return true;
  }
  const called = calledLast(parts);
  at = tokens.findIndex(
    (token, place) =>
      token.f === `${first}s` || (called !== undefined && nameAt(token, called) && isSomebody(tokens, place)),
  );
  if (at >= 0) used.add(at);
  return at >= 0;
}

const BEFORE_PEOPLE = wordsOf('to cho toi anh chi em co chu bac ong ba thay');

/** "Hóa đơn" is no Hoa, and "an hour ago" no An. */
function isSomebody(tokens: readonly WordToken[], at: number): boolean {
  return at > 0 && (/^\p{Lu}/u.test(tokens[at]!.raw) || BEFORE_PEOPLE.has(tokens[at - 1]!.f));
}

/** Whether a token is a person's first name, alone or with what languages put to it: "Ann's", "Ann에게". */
export function nameAt({ raw, f }: WordToken, first: string): boolean {
  if (f === first) return true;
  if (!SPACED(f)) {
    for (let at = f.indexOf(first); at >= 0; at = f.indexOf(first, at + 1)) {
      if (!goesOn(f[at - 1]) && !goesOn(f[at + first.length])) return true;
    }
    return false;
  }
  return f.startsWith(first) && !goesOn(raw[first.length]);
}

/** A Latin letter or a digit belongs to the name. */
function goesOn(character: string | undefined): boolean {
  return character !== undefined && /[\p{Script=Latin}\p{N}]/u.test(character);
}

/** A person's name, folded: its first word, all its words, and the whole. */
export function nameParts(name: string): { first: string; parts: string[]; whole: string } {
  const whole = foldName(name);
  const parts = whole.split(' ');
  return { first: parts[0]!, parts, whole };
}

/** Whether folded text is of a script that is written with spaces. */
export function SPACED(folded: string): boolean {
  return !SPACELESS_CH.test(folded);
}

/** The tokens that a time was read from. */
export function whenTokenIndexes({ span: [start, end] }: TimeReading): number[] {
  return Array.from({ length: end - start }, (_, at) => start + at);
}

/** The words of an ask; verbs of sending stand by themselves, also where no spaces are written. */
export function wordTokens(ask: string): WordToken[] {
  let text = ask.replace(VIETNAMESE_PAIR, (pair) => pair.replace(' ', '\u00a0'));
  for (const verb of RUN_VERBS) text = text.replaceAll(verb, ` ${verb} `);
  return [...text.matchAll(TOKEN)].map(([token]) => {
    const raw = token.replace(/['’_-]+$/, '');
    return { raw, f: fold(raw).replaceAll('\u00a0', ' ') };
  });
}

/** The sent files that a question is about, the best and newest first. */
export function matchPrints<P extends SentPrint>(
  prints: readonly P[],
  { people, when, words }: SentAskReading,
  recipients: readonly { userId?: string | null }[],
  { tzMin, max }: { tzMin: number; max: number },
): PrintMatch<P>[] {
  const wanted = new Set(people.flatMap((index) => recipients[index]?.userId ?? []));
  const kept = prints
    .filter(({ toUserId, at }) => {
      if (people.length > 0 && !wanted.has(toUserId)) return false;
      return when.length === 0 || (whenScore(wallMs(Date.parse(at), tzMin), when) ?? 0) >= WHEN_MIN;
    })
    .map((print): PrintMatch<P> => {
      const name = tokenize(print.name);
      const hits = words.filter((word) => wordHit(name, word)).length;
      return { print, wordScore: words.length === 0 ? 1 : hits / words.length };
    });
  const least = people.length > 0 ? Number.MIN_VALUE : 1;
  let found = kept.filter(({ wordScore }) => wordScore >= least);
  if (found.length === 0 && (people.length > 0 || when.length > 0)) found = kept;
  return found
    .sort((a, b) => b.wordScore - a.wordScore || Date.parse(b.print.at) - Date.parse(a.print.at))
    .slice(0, max);
}

/** An instant as the clock on the wall shows it. */
export function wallMs(instant: number, tzMin: number): number {
  return instant + tzMin * MINUTE;
}

interface FileName {
  folded: string;
  words: string[];
}

export function tokenize(name: string): FileName {
  const folded = fold(name.normalize('NFC'));
  return { folded, words: folded.match(/\p{L}[\p{L}\p{M}]*|\p{N}+/gu) ?? [] };
}

/** Whether a file's name has a word, in one or in several; of text without spaces, one piece of it. */
export function wordHit({ folded, words }: FileName, word: string): boolean {
  if (!SPACED(word)) {
    let isHit = false;
    cuts(word, (start, end) => {
      isHit ||= end - start >= 2 && folded.includes(word.slice(start, end));
    });
    return isHit;
  }
  const stem = word.replace(/['’]s$/, '').replace(/(?<=\p{L}{3})s$/u, '');
  return words.some((other) => other === word || (stem.length >= 3 && other.startsWith(stem)));
}
