// What an ask leaves out: "videos of mom, not from 2023" covers any day but those of 2023, and "not the pdf" asks for none.

import { exceptRes } from '../reader/negation/except-words.ts';
import { leftOut } from '../reader/negation/left-out.ts';
import { negLead } from '../reader/negation/neg-lead.ts';
import type { AskToken } from '../records/ask-token.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import type { Span } from './generic-words.ts';

/** Words of English and Vietnamese without which nothing is left out. */
const SAYS_SO =
  /not|n['’]t|without|except|excl|minus|apart|aside|other than|không|khong|trừ|tru|(?<!\p{L})no(?!\p{L})/iu;
/** The last text that leaves nothing out. */
let innocent: string | undefined;

function mayLeaveOut(text: string): boolean {
  if (SAYS_SO.test(text)) return true;
  if (text === innocent) return false;
  const may = exceptRes().some(({ before, after }) =>
    [before, after].some((marker) => marker && text.search(marker) >= 0),
  );
  if (!may) innocent = text;
  return may;
}

/** Between "not" and the time. */
const GLUE = new Set(
  'from in of on the ones one those any year taken made tu cua nam thang hoi trong'.split(' '),
);
const MOST_GLUE = 4;

/** Where the words of an ask stand in its text; nothing for those that are written otherwise before they are read. */
export function tokenPlaces(text: string, tokens: readonly AskToken[]): (Span | undefined)[] {
  const lower = text.toLowerCase();
  let cursor = 0;
  return tokens.map(({ raw }) => {
    const at = lower.indexOf(raw.toLowerCase(), cursor);
    if (at < 0 || at > cursor + raw.length + 40) return undefined;
    cursor = at + raw.length;
    return [at, cursor];
  });
}

/** The text with the times that it leaves out blanked; all offsets stay. */
export function withoutLeftOutTimes(text: string, now: Date): string {
  if (!mayLeaveOut(text)) return text;
  const tokens = askTokens(text);
  const places = tokenPlaces(text, tokens);
  let rest = text;
  const parts = leftOut(text, tokens, new Uint8Array(tokens.length));
  for (const reading of readWhen(tokens, { now: now.getTime() }).when) {
    const [first, last] = reading.span;
    const from = leadOf(tokens, reading) ?? parts.find((part) => part.from <= first && last <= part.to)?.from;
    const start = from === undefined ? undefined : places[from]?.[0];
    const end = places[reading.span[1] - 1]?.[1];
    if (start === undefined || end === undefined) continue;
    rest = blanked(rest, [[start, end]]);
  }
  return rest;
}

/** The text with everything that it leaves out blanked; all offsets stay. */
export function withoutLeftOut(text: string): string {
  // Several readers look at the same ask.
  if (last?.text !== text) last = { text, wanted: wantedOf(text) };
  return last.wanted;
}

let last: { text: string; wanted: string } | undefined;

function wantedOf(text: string): string {
  if (!mayLeaveOut(text)) return text;
  const tokens = askTokens(text);
  const places = tokenPlaces(text, tokens);
  return leftOut(text, tokens, new Uint8Array(tokens.length)).reduce((rest, { from, to }) => {
    const start = places[from]?.[0];
    const end = places[to - 1]?.[1];
    return start === undefined || end === undefined ? rest : blanked(rest, [[start, end]]);
  }, text);
}

export function blanked(text: string, spans: readonly Span[]): string {
  return spans.reduce(
    (rest, [start, end]) => rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end),
    text,
  );
}

/** The token with which a time is left out, or nothing where it is wanted. */
function leadOf(tokens: readonly AskToken[], { span: [first] }: TimeReading): number | undefined {
  for (let at = first - 1; at >= Math.max(0, first - MOST_GLUE - 2); at--) {
    const lead = negLead(tokens, at);
    if (lead > 0 && at + lead <= first) {
      return tokens.slice(at + lead, first).every(({ f }) => GLUE.has(f)) ? at : undefined;
    }
  }
  return undefined;
}
