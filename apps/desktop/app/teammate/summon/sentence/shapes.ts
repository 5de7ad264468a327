// The sentences that send something. Each shape is tried on the whole text; names have few words, so that no text takes long.
import { AT_ONCE, NO_NAME, NO_TIME, POLITE } from '#shared/asks/results/send-to.ts';
import { CHANNEL_WORDS } from './channels.ts';

const THANKS = `(?:,?\\s(?:please|pls|thanks|thank you|${AT_ONCE})){0,2}[.!?]*`;
/** Behind a thing, "today" may tell which one it is: "the plan for today". */
const TODAY = '(?:,?\\stoday)?';
const NAME = '(?<name>@?\\S+(?:\\s\\S+){0,3}?)';
/** After these words, any word is taken for a channel; after the others, only one that is. */
const VIA = `(?:\\s(?:(?:via|through|using|over)\\s(?<via>${CHANNEL_WORDS}|\\S+)|(?:by|on|with|in)\\s(?<by>${CHANNEL_WORDS})))?`;
/** "Email from Anna to Ben" looks for one. */
const NO_NOUN = '(?!(?:from|about|of|to|with)\\s)';
export const IS_THING = new RegExp(`^${NO_NOUN}`, 'iu');
const ARTICLE = `(?:${NO_TIME}(?:the|my|our|a|an|this|that|these|those|his|her|their))`;
const SHORT_NAME = `(?!(?:me|us|${ARTICLE}|${NO_NAME})\\s)(?<name>@?\\S+(?:\\s(?!(?:${ARTICLE}|${NO_NAME})\\s)\\S+)?)`;

const QUA = `(?:\\s(?:qua|bằng|bang|via)\\s(?<via>${CHANNEL_WORDS}|\\S+))?`;
const NHE = '(?:\\s(?:nhé|nha|với|giúp|giùm|ngay))?[.!?]*';
const HAY = '(?:(?:hãy|vui lòng|làm ơn)\\s)?';

const SHAPES = [
  // send the lease to Ben via mail
  `${POLITE}(?<verb>send|forward|give|pass|hand|get|deliver|airdrop)\\s(?<what>.+)\\s(?:over\\s)?to\\s${NAME}${VIA}${TODAY}${THANKS}`,
  `${POLITE}(?<verb>e-?mail|mail|text|message)\\s${NO_NOUN}(?<what>.+)\\sto\\s${NAME}${VIA}${TODAY}${THANKS}`,
  `${POLITE}(?<verb>share)\\s(?<what>.+)\\s(?:with|to)\\s${NAME}${VIA}${TODAY}${THANKS}`,
  // send to Ben the lease
  `${POLITE}(?<verb>send|forward|e-?mail|mail)\\sto\\s${SHORT_NAME}\\s(?<what>${ARTICLE}\\s.+?)${VIA}${THANKS}`,
  `${POLITE}(?<verb>share)\\swith\\s${SHORT_NAME}\\s(?<what>${ARTICLE}\\s.+?)${VIA}${THANKS}`,
  // send Ben the lease
  `${POLITE}(?<verb>send|forward|give|pass|hand|e-?mail|mail|text|message)\\s${SHORT_NAME}\\s(?<what>${ARTICLE}\\s.+?)${VIA}${THANKS}`,
  `${POLITE}let\\s${SHORT_NAME}\\shave\\s(?<what>.+?)${VIA}${THANKS}`,
  // gửi hợp đồng cho Lan qua thư
  `${HAY}(?<verb>gửi|gởi|chuyển|đưa|gui|goi|chuyen|dua)\\s(?<what>(?!cho\\s).+)\\s(?:cho|tới|đến|sang|toi|den)\\s${NAME}${QUA}${NHE}`,
  // Behind an English verb, "den" belongs to a name: "Emil van den Rossi".
  `${HAY}(?<verb>send)\\s(?<what>(?!cho\\s).+)\\s(?:cho|tới|đến)\\s${NAME}${QUA}${NHE}`,
  `${HAY}(?<verb>chia sẻ|chia se|share)\\s(?<what>.+)\\s(?:với|cho|voi)\\s${NAME}${QUA}${NHE}`,
  // gửi cho Lan bản hợp đồng
  `${HAY}(?<verb>gửi|gởi|chuyển|đưa|gui|chuyen)\\scho\\s(?<name>\\S+)\\s(?<what>(?:bản|tờ|cái|các|những|file|tấm|bức|ban|cai|cac|nhung)\\s.+?)${QUA}${NHE}`,
];

export const SENTENCE_SHAPES: readonly RegExp[] = SHAPES.map((shape) => new RegExp(`^${shape}$`, 'diu'));

/** What stands before the words that say which file it is. */
export const LEADING_ARTICLE =
  /^(?:the|my|our|an?|this|that|these|those|some|his|her|their|các|những|cái)(?=\s)/iu;

const KINDS: readonly [kind: string, words: string][] = [
  ['pdf', 'pdfs?'],
  ['image', 'photos?|pictures?|images?|pics?|screenshots?|ảnh|hình'],
  ['video', 'videos?|films?|clips?|phim'],
  ['audio', 'recordings?|songs?|bài hát'],
  ['sheet', 'spreadsheets?|excel|bảng tính'],
  ['slides', 'presentations?|slides?|decks?|bài thuyết trình'],
  ['doc', 'word documents?|documents?|docs?|tài liệu'],
];
const ALL_KINDS = KINDS.map(([, words]) => words).join('|');

export const KIND_FIRST = new RegExp(`^(${ALL_KINDS})(?=\\s|$)`, 'iu');
export const KIND_LAST = new RegExp(`(?<=\\s)(${ALL_KINDS})$`, 'iu');

export function kindOfWord(word: string): string | null {
  const known = KINDS.find(([, words]) => new RegExp(`^(?:${words})$`, 'iu').test(word));
  return known?.[0] ?? null;
}

/** A sign before it and the full stop after it are no part of a name. */
export function cleanName(name: string): string {
  return name
    .trim()
    .replace(/^@/, '')
    .replace(/[\s,.;:!?]+$/, '');
}
