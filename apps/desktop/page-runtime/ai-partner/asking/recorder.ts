/** Tells how often suggestions are of use: in counts and closed words, never with a word of the page. */
import { blockFor } from '#shared/telemetry/editor-ai.ts';
import type { Autocomplete, Offer, Recorder, Surface } from './state.ts';

const TALLY_EVERY_MS = 60_000;

interface KnownOffer extends Offer {
  /**
   * Sent again with each later event about the offer, so that all of them carry the same id and
   * kind.
   */
  readonly props: Record<string, unknown>;
  readonly shownAt: number;
}

/**
 * Follows each offer from shown to settled and sends an event at each step. Local words are only
 * counted and go out as sums.
 */
export function createRecorder(
  { state, asking }: Pick<Autocomplete, 'state' | 'asking'>,
  send: (event: Record<string, unknown>) => void,
): Recorder {
  // Eight hex digits that start each id of this frame. With "0009f3c2", offer 26 becomes
  // "0009f3c2001a".
  const frame = Math.floor(Math.random() * 2 ** 32)
    .toString(16)
    .padStart(8, '0');
  const open = new Map<number, KnownOffer>();
  let count = 0;
  /** What was taken last, as long as an undo would take it back. */
  let taken: KnownOffer | null = null;
  const words = { shown: 0, accepted: 0 };
  let tally = 0;

  const tell = (action: string, props: Record<string, unknown> = {}) =>
    send({ feature: 'autocomplete', action, ...props });
  const tellWords = () => {
    clearTimeout(tally);
    tally = 0;
    // Sends a copy, because the counts go back to zero right after. Nothing is sent when both are
    // zero.
    if (words.shown || words.accepted) tell('local_tally', { ...words });
    words.shown = words.accepted = 0;
  };
  const countWord = (what: keyof typeof words) => {
    words[what]++;
    // Only the first word starts the timer; later ones join its tally without putting it off.
    tally ||= window.setTimeout(tellWords, TALLY_EVERY_MS);
  };
  const end = (offer: Offer, action: string, details: Record<string, unknown> = {}) => {
    const known = open.get(offer.id);
    // An offer that is already settled, or unknown, is passed over, so it ends only once.
    if (!known) return;
    // The rest of a suggestion stays on offer when a word of it is taken.
    if (action !== 'accepted_word') open.delete(offer.id);
    // Holds for a single accepted word too, as "accepted_word" begins the same way.
    if (action.startsWith('accepted')) taken = known;
    tell(action, { ...known.props, ...details, ms: Date.now() - known.shownAt });
  };
  addEventListener('pagehide', tellWords);

  return {
    offer({ boxes, ...flags }, surface, askedAt) {
      // Read from the ghost on screen, so offer has to be called once state.ghost is set.
      const kinds = boxes ? [] : asking.offeredKinds(state.ghost?.text ?? '');
      const kind = flags.rewrite ? 'rewrite' : boxes ? 'box' : kinds.length ? 'element' : kindOf(flags);
      const block = blockFor(kinds[0]);
      const id = ++count;
      const props = {
        ...flags,
        id: frame + id.toString(16).padStart(4, '0'),
        kind,
        surface: surfaceLabel(surface),
        ...(block && { block }),
      };
      const known = { id, props, shownAt: Date.now() };
      open.set(id, known);
      // Here ms runs from the ask to the showing; in later events it runs from the showing.
      tell('shown', { ...props, ms: known.shownAt - askedAt });
      return known;
    },
    settle: (offer, outcome, details) => end(offer, outcome, details),
    settleOtherwise: (offer, caretMoved) => end(offer, 'left', { how: caretMoved ? 'caret' : 'close' }),
    localShown: () => countWord('shown'),
    localAccepted: () => countWord('accepted'),
    offOffered: (surface) => tell('off_offered', surface ? { surface: surfaceLabel(surface) } : {}),
    turnedOff: (surface) => tell('turned_off', surface ? { surface: surfaceLabel(surface) } : {}),
    undo() {
      // Told once for each taking, since taken is cleared right after.
      if (taken) tell('undone', taken.props);
      taken = null;
    },
    disarmUndo() {
      taken = null;
    },
  };
}

function kindOf({ gapAsk, forced }: { gapAsk?: boolean; forced?: boolean }): string {
  // An ask that was forced counts as asked even when it is also a gap.
  if (forced) return 'asked';
  return gapAsk ? 'gap' : 'text';
}

function surfaceLabel(surface: Surface): string {
  return surface === 'deck' ? 'slides' : surface;
}
