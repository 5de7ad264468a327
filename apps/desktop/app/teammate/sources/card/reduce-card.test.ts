/*
 * Checks the card's reducer as a plain function, without a host or a rendered card. Each row of
 * the table gives a state to start from, the actions that are applied to it in order, and the
 * fields that must hold afterwards. Small builders fill in the actions and states, so a row names
 * only what matters to it.
 */
import { expect, test } from 'vitest';
import type { LookHit, LookView } from '#shared/teammate/records/elsewhere.ts';
import { type CardAction, type CardPhase, type CardState, cardReducer, initialCard } from './reduce-card.ts';

const hit = (ref: string, more: Partial<LookHit> = {}): LookHit => ({
  ref,
  name: `${ref}.pdf`,
  folder: 'Documents',
  size: 1,
  mtimeMs: 0,
  kind: 'pdf',
  ...more,
});
const [LEASE, BILL] = [hit('lease', { isSure: true }), hit('bill')];
/**
 * The sure hit stands second, so a pick of `lease` shows that the flag decides and not the order.
 */
const FOUND: LookView = { state: 'done', hits: [BILL, LEASE] };
/**
 * `rent` must win: the computer is never preselected though it comes first, and 3 likely files
 * beat the 0.5 that stands for the uncounted `docs`.
 */
const OFFER = {
  state: 'offer',
  suggestions: [
    { id: 'all', kind: 'computer', name: '' },
    { id: 'docs', kind: 'folder', name: 'Documents' },
    { id: 'rent', kind: 'folder', name: 'Rent', likely: 3 },
    { id: 'any', kind: 'pick', name: '' },
  ],
} as const;
/**
 * The suggestions are the same for every state, so a selection of null comes from the state alone.
 * The copy turns the readonly list into one the type accepts.
 */
const offer = (state: string): CardAction => ({
  type: 'offer',
  offer: { state, suggestions: [...OFFER.suggestions] },
});
/**
 * Without anything given, a finished look that found nothing.
 */
const view = (given: Partial<LookView>): CardAction => ({
  type: 'view',
  view: { state: 'done', hits: [], ...given },
});
const ended = (why: LookView['ended'], more = {}) => view({ state: 'ended', ended: why, ...more });
/**
 * Sets the phase without the actions that lead there. `view` stays null unless given, which is why
 * a failure while sending ends in `found` in one row and in `nothing` in another.
 */
const at = (phase: CardPhase, more: Partial<CardState> = {}): CardState => ({ ...initialCard, phase, ...more });

// The empty pick is the subtle case. With `bill` picked and only `lease` left, `picked` becomes an
// empty string: not null, so no sure hit replaces it, and falsy, so `sending` changes nothing. A
// new offer sets it back to null, and then `lease` is picked.
test.each<[what: string, before: CardState, actions: CardAction[], after: Partial<CardState>]>([
  ['a folder is chosen first', at('counting'), [offer('offer')], { phase: 'offer', selected: 'rent' }],
  ['only a pick', at('counting', { error: 'x' }), [offer('pick')], { phase: 'pick', error: null }],
  ['too often', at('nothing'), [offer('rate-limited')], { phase: 'limited', selected: null }],
  ['another word hides it', at('found'), [offer('none')], { phase: 'hidden', selected: null }],
  [
    'a place that was offered',
    at('hidden'),
    [offer('offer'), { type: 'select', id: 'all' }],
    { selected: 'all' },
  ],
  ['and no other', at('hidden'), [offer('offer'), { type: 'select', id: 'x' }], { selected: 'rent' }],
  [
    'nor while only a pick is possible',
    at('hidden'),
    [offer('pick'), { type: 'select', id: 'all' }],
    { selected: 'rent' },
  ],
  [
    'what is surely meant is picked',
    at('looking'),
    [{ type: 'view', view: FOUND }],
    { phase: 'found', picked: 'lease' },
  ],
  ['nothing else is', at('looking'), [view({ hits: [BILL] })], { phase: 'found', picked: null }],
  ['a pick stays', at('looking', { picked: 'bill' }), [{ type: 'view', view: FOUND }], { picked: 'bill' }],
  [
    'nothing takes its place by itself',
    at('looking', { picked: 'bill' }),
    [view({ hits: [LEASE] }), { type: 'sending' }],
    { phase: 'found', picked: '' },
  ],
  [
    'until another look begins',
    at('nothing', { picked: '' }),
    [offer('offer'), { type: 'view', view: FOUND }],
    { picked: 'lease' },
  ],
  ['nothing', at('looking'), [view({})], { phase: 'nothing' }],
  ['a view while it goes', at('sending'), [view({ state: 'looking' })], { phase: 'sending' }],
  [
    'a failure while it goes',
    at('sending', { view: FOUND }),
    [{ type: 'error', code: 'gone' }],
    { phase: 'found', error: 'gone' },
  ],
  ['without hits', at('sending'), [{ type: 'error', code: 'gone' }], { phase: 'nothing' }],
  ['elsewhere', at('offer'), [{ type: 'error', code: 'x' }], { phase: 'offer', error: 'x' }],
  ['nothing goes unpicked', at('found', { view: FOUND }), [{ type: 'sending' }], { phase: 'found' }],
  [
    'a pick goes',
    at('found', { view: FOUND }),
    [{ type: 'pick', ref: 'bill' }, { type: 'sending' }],
    { phase: 'sending', sentName: 'bill.pdf' },
  ],
  [
    'it is gone, and the folder can be shared',
    at('sending'),
    [ended('sent', { shareOffer: true })],
    { phase: 'share-offer', sent: true },
  ],
  ['an end forgets all', at('found'), [ended('timeout')], { phase: 'wiped', sent: false, nothing: false }],
  [
    'without a file',
    at('nothing'),
    [ended('closed'), ended('sent')],
    { phase: 'wiped', nothing: true, sent: true },
  ],
  ['a shared folder stays shared', at('shared'), [ended('sent', { shareOffer: true })], { phase: 'shared' }],
  ['no view', at('looking'), [{ type: 'view' }], at('looking')],
  ['dismissed', at('found', { view: FOUND, sent: true }), [{ type: 'dismiss' }], initialCard],
])('%s', (_, before, actions, after) => {
  // Only the fields a row names are compared. The rows that expect a whole state, such as the
  // dismissed one, check every field.
  expect(actions.reduce(cardReducer, before)).toMatchObject(after);
});
