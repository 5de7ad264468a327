// A bare month or season whose word may be something else: "may", "march", "fall". Its neighbours tell.

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { roughAfter } from '../rough.ts';
import { month } from './months.ts';
import { season } from './periods.ts';
import { capitalAt, endsAsk, isThing, monthAtEdge, wordAt } from './placement.ts';
import {
  ASKING,
  DAY_WORDS,
  JOINS,
  MONTH_CUE,
  NOT_AFTER_MONTH,
  NOT_BEFORE_MONTH,
  PERIOD_PARTS,
} from './time-words.ts';
import { yearAt } from './years.ts';

const PRONOUNS = new Set(['i', 'you', 'we']);
const FIRST_NAMES = new Set(['May', 'April', 'June', 'August']);

/** The meaning of such a word: without its doubts, with them, or nothing. */
export function placed(
  context: TimeContext,
  at: number,
  { w, len }: TimeAnswer,
  isLoose: boolean,
): TimeAnswer['w'] | undefined {
  const { soft: _, ...firm } = w;
  const before = wordAt(context, at - 1) ?? '';
  const isOfPerson =
    (before === 'of' || before === 'with') &&
    FIRST_NAMES.has(context.t[at]!.raw) &&
    !PERIOD_PARTS.has(wordAt(context, at - 2) ?? '');
  if (isOfPerson) return undefined;
  if (MONTH_CUE.has(before) || isBesideOther(context, at, { w, len })) return firm;
  const next = at + len;
  // "Can you send May rent"
  const isAskedFor = isThing(wordAt(context, next)) && context.t.slice(0, at).every(({ f }) => ASKING.has(f));
  if (isAskedFor && !PRONOUNS.has(before)) return firm;
  const isWhole = at === 0 && (endsAsk(context, next) || DAY_WORDS.has(wordAt(context, next) ?? ''));
  if (isWhole || roughAfter(context, next, w.kind) > 0) return w;
  const edge = monthAtEdge(context, at);
  if (edge) return edge === 'firm' ? firm : w;
  // A surname follows, or a verb.
  const isOther =
    capitalAt(context, next) ||
    NOT_BEFORE_MONTH.has(before) ||
    NOT_AFTER_MONTH.has(wordAt(context, next) ?? '');
  return isLoose && !isOther ? w : undefined;
}

/** "March and May", "jan feb mar", "spring and summer" */
function isBesideOther(context: TimeContext, at: number, { w, len }: TimeAnswer): boolean {
  const read = w.kind === 'season' ? season : month;
  const isOther = (place: number): boolean => read(context, place)?.w.kind === w.kind;
  const after = at + len + (JOINS.has(wordAt(context, at + len) ?? '') ? 1 : 0);
  const before = at - (JOINS.has(wordAt(context, at - 1) ?? '') ? 2 : 1);
  return isOther(after) || isOther(before) || yearAt(context, at - 1) !== undefined;
}
