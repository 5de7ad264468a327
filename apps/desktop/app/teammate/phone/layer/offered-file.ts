// Which of the offered files a phone's card shows, and what has to happen before it goes.

import { preselect } from '#shared/teammate/lifecycle/preselect.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { AUTO_SEND_MIN_CONFIDENCE } from '#shared/teammate/rules/decide.ts';
import { canBiometric } from '../native/biometric.ts';
import type { PhoneBridge } from '../native/capabilities.ts';
import { type OneTapVerdict, oneTapPick } from '../native/one-tap.ts';
import type { PhoneSend } from '../native/send-confirmed.ts';

/** Nobody sees the list before a single tap: a file that is hardly better than the next one isn't surely the one meant. */
const CLEARLY_BETTER = 0.15;

export interface OfferedFile {
  send: PhoneSend;
  /** Why it doesn't go by one tap; null when it may. "unconfirmed": the person's computer doesn't know this phone yet. */
  held: Extract<OneTapVerdict, { ok: false }>['reason'] | 'unconfirmed' | null;
}

export function offeredFile(ask: ReceivedAsk, given: OfferPlaintext, bridge: PhoneBridge): OfferedFile {
  const best = given.candidates.find(({ ref }) => ref === preselect(given.candidates));
  const offer = best && isClear(best, given.candidates) ? marked(given, best) : given;
  const verdict = oneTapPick(offer);
  if (verdict.ok) return { held: null, send: sendOf(ask, given, verdict.candidate, bridge) };
  // A value, or a set, takes more than a name to decide.
  const isOne = ['close-call', 'held', 'partial', 'checks'].includes(verdict.reason);
  return {
    held: verdict.reason,
    send: isOne && best ? sendOf(ask, given, best, bridge) : { ask, offer: given },
  };
}

function sendOf(
  ask: ReceivedAsk,
  offer: OfferPlaintext,
  candidate: OfferCandidate,
  bridge: PhoneBridge,
): PhoneSend {
  const isPrivate = Boolean(candidate.sensitive?.length);
  return { ask, offer, candidate, ...(isPrivate && { risk: 'high', bioCheck: canBiometric(bridge) }) };
}

/** What goes unseen must fit as well as what a rule sends. */
function isClear(best: OfferCandidate, rows: readonly OfferCandidate[]): boolean {
  if (rows.some(({ preselect: isSuggested }) => isSuggested)) return false;
  // The computer has learned to show another one first.
  if (rows[0] !== best) return false;
  const { score = 0 } = best;
  if (score < AUTO_SEND_MIN_CONFIDENCE) return false;
  return rows.every((row) => row === best || score - (row.score ?? 0) >= CLEARLY_BETTER);
}

function marked(offer: OfferPlaintext, best: OfferCandidate): OfferPlaintext {
  const candidates = offer.candidates.map((row) => (row === best ? { ...row, preselect: true } : row));
  return { ...offer, candidates };
}
