// Reads one ask whole, for those who search by it.

import type { AskReading, ConstraintReading } from '../records/ask-reading.ts';
import { Lru } from '../text/lru.ts';
import { askSprintOn } from './ask-sprint.ts';
import { MAX_ASK } from './ask-words.ts';
import { EMPTY, readConstraints } from './constraints.ts';
import { docWindows } from './doc-windows.ts';
import { genreOf } from './kinds/head-kind.ts';
import { lastReading } from './last-reading.ts';
import { orderRead } from './order/read-order.ts';
import { peopleAsk } from './people/people-ask.ts';
import { asksForValue, saysMany } from './wanted.ts';

/** `now` is the present instant, `tzMin` the asker's offset from UTC in minutes; this device's own where it is left out. */
export function readAsk(typed: string, now: number, tzMin?: number): AskReading {
  const ask = typed.slice(0, MAX_ASK);
  const constraints = readConstraintsOf(ask, now, tzMin);
  const content = constraints.any ? constraints.keywords : ask;
  return {
    order: orderRead(ask).order,
    constraints,
    content,
    genre: genreOf(content || ask),
    people: peopleAsk(content),
    last: lastReading(ask),
    many: saysMany(ask),
    value: asksForValue(ask),
    softWindows: docWindows(ask, now, tzMin),
  };
}

const CONSTRAINTS = new Lru<string, ConstraintReading>(500);
const MINUTE = 60_000;

/** What an ask narrows its search by. Readings of one minute are one; callers don't change them. */
export function readConstraintsOf(
  ask: string | null | undefined,
  now: number,
  tzMin?: number,
): ConstraintReading {
  const text = ask ?? '';
  const instant = askSprintOn() ? `m${Math.floor(now / MINUTE)}` : String(now);
  const key = [instant, tzMin ?? '', text].join('\0');
  let reading = CONSTRAINTS.get(key);
  if (!reading) {
    try {
      reading = readConstraints(text, now, tzMin);
    } catch {
      reading = { ...EMPTY, keywords: text };
    }
    CONSTRAINTS.set(key, reading);
  }
  return reading;
}
