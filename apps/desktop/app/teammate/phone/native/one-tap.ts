// Whether an offer can be answered by one tap, without its person having chosen anything.
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';

export type OneTapVerdict =
  | { ok: true; candidate: OfferCandidate }
  | {
      ok: false;
      reason: 'nothing' | 'value' | 'set' | 'reading' | 'close-call' | 'held' | 'partial' | 'checks';
    };

/** Why the computer has held a list back: it hasn't read the file yet. */
const LOOK_READING: ReadonlySet<string | undefined> = new Set(['unread']);
/** Why it has held one back: it isn't sure enough which file is meant, or wants its owner to see it first. */
const LOOK_HELD: ReadonlySet<string | undefined> = new Set(['close-call', 'unsure', 'sensitive', 'look']);

export function oneTapPick(offer: OfferPlaintext): OneTapVerdict {
  const { candidates, fieldAsk, answers, held } = offer;
  const no = (reason: Extract<OneTapVerdict, { ok: false }>['reason']): OneTapVerdict => ({
    ok: false,
    reason,
  });
  if (candidates.length === 0) return no('nothing');
  if (fieldAsk || answers?.length) return no('value');
  if (candidates.some(({ role }) => role === 'item' || role === 'option')) return no('set');
  if (LOOK_READING.has(held)) return no('reading');
  if (LOOK_HELD.has(held)) return no(held === 'close-call' ? 'close-call' : 'held');
  const candidate = candidates.find(({ preselect }) => preselect);
  if (!candidate) return no('held');
  if (candidate.partial) return no('partial');
  if (candidate.checks?.length) return no('checks');
  return { ok: true, candidate };
}
