// An ask to the person's own computers, made on this device, takes its answer by itself when it is clear which file is meant.
import { defaultTicks, preselect, unsafeTick } from '#shared/teammate/lifecycle/preselect.ts';
import { isUndecided, type ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { createStore } from '../../../core/store.ts';
import type { OfferSlot } from '../../model/model-state.ts';
import { ownerAnswerView } from '../answers/owner-answer-view.ts';
import { type DockShape, dockShape } from '../view-model/dock.ts';
import { dockRows, dockVerdict } from '../view-model/verdict.ts';

/**
 * Why nothing is taken by itself. selfTake gives the first reason that applies, in the order of
 * its checks, so an ask that is both decided and marked by hand reads "decided".
 */
export type HoldReason =
  | 'not-self'
  | 'not-asked-here'
  | 'decided'
  | 'failed-send'
  | 'by-hand'
  | 'no-list'
  | 'no-value'
  | 'shape'
  | 'not-found'
  | 'no-default'
  | 'sensitive';

/**
 * A file carries its whole row along with the ref, because computerOf needs the row to tell which
 * computer it lies on.
 */
export type SelfTake =
  | { kind: 'hold'; why: HoldReason }
  | { kind: 'value'; ref: string; aref: string }
  | { kind: 'file'; ref: string; row: OfferCandidate };

export interface SelfTakeInput {
  r: ReceivedAsk;
  deviceId: string | null;
  shape: DockShape | null;
  /** The opened one. */
  offer: OfferPlaintext | null;
  /** The value that is chosen in advance. */
  value: { ref: string; aref: string } | null;
}

/** "by-hand": the person chooses. Otherwise it is being taken from that computer. */
export type TakeRecord = 'by-hand' | { computer: string | null };

/** By target, for as long as the page lives. */
export const takes = createStore<Readonly<Record<string, TakeRecord>>>({});

/**
 * Puts a fresh record in the store, and a later note on the same target replaces the earlier one.
 * "by-hand" makes selfTake hold; a record with a computer doesn't, and only turns selfSearchedLine
 * to "taking".
 */
export function noteTake(targetId: string, record: TakeRecord): void {
  takes.update((all) => ({ ...all, [targetId]: record }));
}

/**
 * Goes from the ask itself to what the opened offer holds, and stops at the first reason to hold.
 * Past the check for a missing offer, the rows can be read without asking again.
 */
export function selfTake({ r, deviceId, shape, offer, value }: SelfTakeInput): SelfTake {
  const { target } = r;
  if (r.scope !== 'self') return held('not-self');
  if (r.requesterDeviceId !== deviceId) return held('not-asked-here');
  if (!isUndecided(target)) return held('decided');
  if (target.status === 'OFFERED' && target.sendFailed) return held('failed-send');
  if (takes.get()[target.id] === 'by-hand') return held('by-hand');
  if (!offer) return held('no-list');
  // A number is settled by its value alone, so it leaves before any row is looked at.
  if (shape === 'number') return value ? { kind: 'value', ref: value.ref, aref: value.aref } : held('no-value');
  if (shape !== 'choose' && shape !== 'options') return held('shape');
  const rows = dockRows(offer);
  if (dockVerdict(rows, r.parsed, { forPick: true }) !== 'found') return held('not-found');
  // Once the offer carries a decision, defaultRow doesn't fall back on preselect. A list with the
  // decision "single" and nothing else suggested therefore ends in "no-default".
  const row = defaultRow(rows, offer.decision !== undefined);
  if (!row) return held('no-default');
  // The row is held only after it was picked, so that selfSearchedLine can say "locked" instead of
  // a plain "looked".
  return unsafeTick(row) ? held('sensitive') : { kind: 'file', ref: row.ref, row };
}

export type SearchedLine = 'looked' | 'taking' | 'none' | 'locked' | 'few' | 'one';

/**
 * After these reasons the rows are counted to find the line, provided the shape is "choose" or
 * "options". Other holds, apart from "sensitive", read as "looked".
 */
const TELLING: readonly HoldReason[] = ['not-found', 'no-default', 'by-hand', 'failed-send'];

/** What one's own computer has found, and from which one it comes. */
export function selfSearchedLine(
  r: ReceivedAsk | null,
  deviceId: string | null,
  slot: OfferSlot | undefined,
): { line: SearchedLine; computer: string | null } {
  const say = (line: SearchedLine, computer: string | null = null) => ({ line, computer });
  if (r?.scope !== 'self') return say('looked');
  const taken = takes.get()[r.target.id];
  // A take that was noted goes before the slot, so the line stays "taking" even while the offer
  // isn't opened.
  if (taken && taken !== 'by-hand') return say('taking', taken.computer);
  if (slot?.state !== 'opened') return say('looked');
  const { offer } = slot;
  const shape = dockShape(slot, { noAgent: false, canAnswerHere: false, ask: r });
  if (shape === 'notfound') return say('none');
  const take = selfTake({ r, deviceId, shape, offer, value: shape === 'number' ? firstValue(offer) : null });
  if (take.kind === 'value') return say('taking');
  if (take.kind === 'file') return say('taking', computerOf(r, take.row, offer));
  if (take.why === 'sensitive') return say('locked');
  if ((shape !== 'choose' && shape !== 'options') || !TELLING.includes(take.why)) return say('looked');
  const rows = dockRows(offer);
  // `every` is true of an empty list: without the check of the length, no rows at all would read
  // "locked" instead of "none".
  if (rows.length > 0 && rows.every(unsafeTick)) return say('locked');
  return say(rows.length > 1 ? 'few' : rows.length === 1 ? 'one' : 'none');
}

/** The name of the computer that a row lies on. */
export function computerOf(r: ReceivedAsk, row: OfferCandidate, offer: OfferPlaintext): string | null {
  // The row's own device goes before that of the offer. An empty name becomes null as well, so
  // that the `??` in statusWords falls back on the general words.
  const id = row.agentDeviceId ?? offer.agentDeviceId;
  return r.target.offers.find(({ agentDeviceId }) => agentDeviceId === id)?.agentName || null;
}

/** The value that is chosen in advance. */
export function firstValue(offer: OfferPlaintext): SelfTakeInput['value'] {
  const state = ownerAnswerView(offer)?.state;
  if (state?.kind !== 'answers') return null;
  // Null when no answer bears the preselected aref, which selfTake then holds as "no-value".
  return state.answers.find(({ aref }) => aref === state.preselect) ?? null;
}

function held(why: HoldReason): SelfTake {
  return { kind: 'hold', why };
}

/** A private one is told of, and never taken. */
function defaultRow(rows: readonly OfferCandidate[], decided: boolean): OfferCandidate | undefined {
  const suggested = rows.find((row) => row.preselect);
  // Once there is a decision, or any row has a role, preselect has no say.
  const best = decided || rows.some(({ role }) => role) ? null : preselect(rows);
  // The default ticks go first, then a row that is marked, then the best guess. If none gives a
  // ref, no row matches and the result is undefined.
  const ref = defaultTicks(rows, { decided })[0] ?? suggested?.ref ?? best;
  return rows.find((row) => row.ref === ref);
}
