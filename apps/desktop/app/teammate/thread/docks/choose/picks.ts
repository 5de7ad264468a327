// What is picked in the list of an offer. The offer may change while its person looks at it: what they have picked stays
// theirs as long as that very file is offered, and a new one never takes its place.

import { defaultTicks } from '#shared/teammate/lifecycle/preselect.ts';
import type { ReceivedTarget } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { splitPickRef } from '#shared/teammate/sealed/opening/pick-ref.ts';
import { type AskWords, dockVerdict, initialTicks } from '../../view-model/verdict.ts';

export interface Picks {
  /** A row's id, where one is picked. */
  choice: string | null;
  /** The ids of the rows that are ticked, where several can be. */
  ticks: readonly string[];
  /** By the person. */
  isTouched: boolean;
  /** The answer to a look again that was taken in last. */
  answered: string | null;
}

export interface PickRules {
  shape: 'choose' | 'options' | 'set';
  isMulti: boolean;
  /** A ref that the person has brought along. */
  startPick?: string | null;
  /** The person came to tick several. */
  startMulti?: boolean;
  ask: AskWords;
  target: Pick<ReceivedTarget, 'offers' | 'sendFailed'>;
  /** When the last look again was asked for. */
  since: number | null;
}

export const NO_PICKS: Picks = { choice: null, ticks: [], isTouched: false, answered: null };

/** Names a file, whatever else is offered beside it: the ref alone may lead to another computer's after a change. */
export function rowId({ ref, agentDeviceId, name }: OfferCandidate, offer: OfferPlaintext): string {
  const { agentDeviceId: named, ref: own } = splitPickRef(ref);
  return JSON.stringify([named ?? agentDeviceId ?? offer.agentDeviceId ?? '', own, name]);
}

/** Whenever the offer is another one. */
export function picksFor(
  before: Picks,
  offer: OfferPlaintext,
  rows: readonly OfferCandidate[],
  rules: PickRules,
): Picks {
  const { isMulti, shape, startPick, startMulti, target } = rules;
  const byRef = new Map(rows.map((row) => [row.ref, rowId(row, offer)]));
  const ids = new Set(byRef.values());
  const answer = lookAnswered(target.offers, rules.since, before.answered);
  const answered = answer ?? before.answered;
  const started = startPick && !before.choice && !answer && !isMulti ? byRef.get(startPick) : undefined;
  const keeps = !answer && before.isTouched;
  const keptTicks = keeps ? before.ticks.filter((id) => ids.has(id)) : [];
  const keptChoice = keeps && before.choice && ids.has(before.choice) ? before.choice : null;

  const defaults = target.sendFailed ? [] : defaultTicks(rows, { decided: offer.decision !== undefined });
  // Of files that fit alike, none is chosen for the person, unless their computer has suggested it.
  const clear = initialTicks(rows);
  const leading = defaults.filter((ref) => clear.includes(ref));
  const suggested = rows.some(({ preselect }) => preselect) ? defaults : leading;
  const isFound = dockVerdict(rows, rules.ask, { forPick: true }) === 'found';
  const firstChoice = isFound ? byRef.get(suggested[0]!) : undefined;
  const firstTicks = startMulti ? [] : shape === 'set' ? defaults : leading;
  const choice = started ?? keptChoice ?? firstChoice ?? null;
  const severalGo = isMulti || shape === 'set';
  // Whoever has left out all of them isn't offered to send them all.
  const keepsTicks = keptTicks.length > 0 || (keeps && severalGo && before.ticks.length === 0);
  const ticks = keepsTicks ? keptTicks : firstTicks.map((ref) => byRef.get(ref)!);
  const isTouched = started !== undefined || (severalGo ? keepsTicks : keptChoice !== null);
  return { choice, ticks, isTouched, answered };
}

/** The person presses a row. `group`: the rows of which one can go. */
export function withPick(
  { choice, ticks, answered }: Picks,
  id: string,
  { isMulti, group }: { isMulti: boolean; group: readonly string[] | null },
): Picks {
  const isTicked = ticks.includes(id);
  const others = ticks.filter((one) => one !== id && !group?.includes(one));
  const staysOff = isTicked && (!group || group.length === 1);
  if (!group && !isMulti) return { choice: id, ticks, isTouched: true, answered };
  return { choice, ticks: staysOff ? others : [...others, id], isTouched: true, answered };
}

/** When the newest answer to a look again came, if it wasn't taken in yet. */
export function lookAnswered(
  offers: ReceivedTarget['offers'],
  since: number | null,
  answered: string | null,
): string | null {
  if (since === null) return null;
  const times = offers.map(({ searchedAt }) => searchedAt).filter((at) => Date.parse(at) > since);
  const newest = times.toSorted((a, b) => Date.parse(a) - Date.parse(b)).at(-1);
  return newest && newest !== answered ? newest : null;
}
