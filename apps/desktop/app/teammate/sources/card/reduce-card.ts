// What the card that looks elsewhere shows, from the question where to look to the file that goes.
import type { LookHit, LookOffer, LookView } from '#shared/teammate/records/elsewhere.ts';

export type CardPhase =
  | 'hidden'
  /** It is asked where could be looked. */
  | 'counting'
  | 'offer'
  /** The person can only pick a folder. */
  | 'pick'
  | 'limited'
  | 'looking'
  | 'found'
  | 'nothing'
  | 'sending'
  | 'share-offer'
  /** The look has ended, and nothing of it is left. */
  | 'wiped'
  | 'shared';

export interface CardState {
  phase: CardPhase;
  offer: LookOffer | null;
  /** A suggestion's id. */
  selected: string | null;
  view: LookView | null;
  /** A hit's ref. Empty once it isn't among the hits any more: nothing takes its place under the person's press. */
  picked: string | null;
  sent: boolean;
  /** The look has ended without a file. */
  nothing: boolean;
  /** Of the hit that goes. */
  sentName: string | null;
  /** A code. */
  error: string | null;
}

export type CardAction =
  | { type: 'counting' }
  | { type: 'offer'; offer: LookOffer }
  | { type: 'select'; id: string }
  | { type: 'view'; view?: LookView | null | undefined }
  | { type: 'pick'; ref: string }
  | { type: 'sending' }
  | { type: 'sent' }
  | { type: 'error'; code: string }
  | { type: 'shared' }
  | { type: 'dismiss' };

export const initialCard: CardState = {
  phase: 'hidden',
  offer: null,
  selected: null,
  view: null,
  picked: null,
  sent: false,
  nothing: false,
  sentName: null,
  error: null,
};

/** What doesn't fit the phase changes nothing. */
export function cardReducer(state: CardState, action: CardAction): CardState {
  const { phase, view } = state;
  switch (action.type) {
    case 'counting':
      return phase === 'hidden' ? { ...state, phase: 'counting', error: null } : state;
    case 'offer':
      return offered(state, action.offer);
    case 'select': {
      const isThere = state.offer?.suggestions.some(({ id }) => id === action.id);
      return phase === 'offer' && isThere ? { ...state, selected: action.id } : state;
    }
    case 'view':
      return action.view ? viewed(state, action.view) : state;
    case 'pick': {
      const isOpen = phase === 'found' || phase === 'looking';
      return isOpen && hitOf(view, action.ref) ? { ...state, picked: action.ref } : state;
    }
    case 'sending': {
      if (!state.picked) return state;
      const sentName = hitOf(view, state.picked)?.name ?? null;
      return { ...state, phase: 'sending', error: null, sentName };
    }
    case 'sent':
      return { ...state, sent: true };
    case 'error':
      return { ...state, phase: phase === 'sending' ? resultOf(view) : phase, error: action.code };
    case 'shared':
      return { ...state, phase: 'shared' };
    case 'dismiss':
      return initialCard;
  }
}

function offered(state: CardState, offer: LookOffer): CardState {
  const phase = Object.hasOwn(PHASES, offer.state) ? PHASES[offer.state]! : 'hidden';
  const selected = phase === 'offer' || phase === 'pick' ? preselected(offer) : null;
  return { ...state, phase, offer, selected, picked: null, error: null };
}

const PHASES: Readonly<Record<string, CardPhase>> = { offer: 'offer', pick: 'pick', 'rate-limited': 'limited' };

function viewed(state: CardState, view: LookView): CardState {
  const { phase } = state;
  if (view.state === 'ended') {
    const wasSent = view.ended === 'sent';
    const after = phase === 'shared' ? 'shared' : view.shareOffer ? 'share-offer' : 'wiped';
    return {
      ...state,
      phase: after,
      view,
      sent: state.sent || wasSent,
      nothing: state.nothing || (phase === 'nothing' && !wasSent),
    };
  }
  if (phase === 'sending') return { ...state, view };
  const picked = state.picked === null ? bestRef(view.hits) : hitOf(view, state.picked) ? state.picked : '';
  return { ...state, phase: view.state === 'looking' ? 'looking' : resultOf(view), view, picked, error: null };
}

const resultOf = (view: LookView | null) => (view?.hits.length ? 'found' : 'nothing');

const hitOf = (view: LookView | null, ref: string | null) => view?.hits.find((hit) => hit.ref === ref);

/** The folder with the most likely files; what wasn't counted comes before one without any. Never the whole computer. */
export function preselected({ suggestions }: LookOffer): string | null {
  const folders = suggestions.filter(({ kind }) => kind === 'folder');
  const [best] = folders.toSorted((a, b) => (b.likely ?? 0.5) - (a.likely ?? 0.5));
  return (best ?? suggestions.find(({ kind }) => kind === 'pick'))?.id ?? null;
}

/** Nobody has shared these files: one that isn't surely meant is picked by the person alone. */
export function bestRef(hits: readonly LookHit[]): string | null {
  return hits.find(({ isSure }) => isSure)?.ref ?? null;
}
