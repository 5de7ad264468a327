// What happened to a file at the time that an ask names: "edited in March", "the photos I added yesterday".

import type { AskToken } from '../records/ask-token.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { wordSet } from './ask-words.ts';
import { talksAbout } from './time-mentions.ts';

export type DateSense = 'modified' | 'added' | 'copied' | 'created' | 'taken' | 'sent' | 'signed';

export interface DateAct {
  sense: DateSense;
  /** The token of the verb, and how many it takes. */
  at: number;
  len: 1 | 2;
}

/** The first that fits counts. */
export const VERBS: readonly [DateSense, RegExp][] = [
  ['modified', /^(?:edited|modified|changed|updated|revised|editing|sửa|chỉnh)$/u],
  ['added', /^(?:added|uploaded|saved|imported|downloaded|tải|lưu)$/u],
  ['copied', /^(?:copied|duplicated|chép)$/u],
  ['created', /^(?:created|made|wrote|written|drafted|generated|tạo|viết)$/u],
  ['taken', /^(?:took|taken|shot|filmed|recorded|photographed|chụp|quay)$/u],
  ['sent', /^(?:sent|received|got|emailed|shared|gửi|nhận)$/u],
  ['signed', /^(?:signed|ký)$/u],
];
export const WORKED_ON = /^(?:worked|working|work) on$/;
export const SUBJECT = /^(?:i|we|you|he|she|they|i've|we've|you've|i’ve|we’ve|tôi|mình|em|anh|chị)$/u;
/** What changes by itself, and not as a file. */
export const NOUN_BEFORE = wordSet(
  'date dates law laws rule rules price prices rate rates salary address name policy',
);

/** The act on a file to which the date of an ask belongs. */
export function askDateAct(tokens: readonly AskToken[], readings: readonly TimeReading[]): DateAct | null {
  if (readings.length === 0) return null;
  const start = Math.min(...readings.map(({ span }) => span[0]));
  const low = (at: number): string => (tokens[at]?.raw ?? '').toLowerCase();
  for (let at = 0; at < tokens.length; at++) {
    const isWorkedOn = WORKED_ON.test(`${low(at)} ${low(at + 1)}`);
    const sense = isWorkedOn ? 'modified' : VERBS.find(([, word]) => word.test(low(at)))?.[0];
    if (!sense) continue;
    const reach = sense === 'added' || sense === 'copied' ? 3 : 2;
    const isNear = at < start && start - at <= reach && !NOUN_BEFORE.has(tokens[at - 1]?.f ?? '');
    if (isNear || SUBJECT.test(low(at - 1))) return { sense, at, len: isWorkedOn ? 2 : 1 };
  }
  return null;
}

/** What the date of an ask is that of: an act on the file, what the document says, or whatever fits. */
export function askDateSense(
  tokens: readonly AskToken[],
  readings: readonly TimeReading[],
): DateSense | 'content' | 'auto' {
  const act = askDateAct(tokens, readings);
  if (act) return act.sense;
  return readings.some(({ span }) => talksAbout(tokens, span[0])) ? 'content' : 'auto';
}
