/*
 * Checks how events build up a conversation and how cards are told apart. Lists of events are
 * folded through applyEvent, mostly from an empty conversation, and the outcome is compared. Where
 * it matters, a test also looks at the input afterwards, since nothing given may be changed.
 */
import { expect, test } from 'vitest';
import type { CorvaneCard, CorvaneEvent, CorvaneMessage } from '#shared/service/growth/corvane.ts';
import { applyEvent, type Conversation, LOCAL_USER, upsertCard, withLatestActions } from './conversation.ts';

/**
 * Shared by the tests, which works only as long as applyEvent returns new objects.
 */
const EMPTY: Conversation = { messages: [], streamingId: null, activity: null, error: null };
/**
 * The id doubles as the content, so the message is never empty unless a test says so.
 */
const said = (id: string, more: Partial<CorvaneMessage> = {}): CorvaneMessage => ({
  id,
  role: 'user',
  content: id,
  cards: [],
  status: 'done',
  kind: 'chat',
  createdAt: '2026-03-02T08:00:00.000Z',
  ...more,
});
/**
 * The cast allows cards without the other fields of their type; id and slug are absent unless
 * given.
 */
const card = (title: string, more: object = {}) => ({ type: 'page', title, ...more }) as CorvaneCard;
/**
 * reduce also passes an index and the array, which applyEvent ignores.
 */
const fold = (events: CorvaneEvent[], from = EMPTY) => events.reduce(applyEvent, from);
const start: CorvaneEvent = { type: 'start', messageId: 'a' };
const chunk: CorvaneEvent = { type: 'chunk', text: 'Hi' };
/**
 * ERROR_WORDS has no such code, so the general words are used.
 */
const error: CorvaneEvent = { type: 'error', code: 'unheard-of' };

test.each<[string, CorvaneEvent[], Partial<Conversation>]>([
  ['an answer thinks first', [start], { activity: 'Thinking…', streamingId: 'a' }],
  ['unless it has said what it does', [{ type: 'activity', text: 'Reading' }, start], { activity: 'Reading' }],
  ['its text takes the place of that', [start, chunk, chunk], { activity: null, streamingId: 'a' }],
  ['text without an answer only ends it', [{ type: 'activity', text: 'Reading' }, chunk], EMPTY],
  ['a card without an answer is nothing', [{ type: 'card', card: card('x') }], EMPTY],
  ['an empty answer that fails goes', [start, error], { messages: [], streamingId: null, activity: null }],
  ['what comes later than we know is left alone', [{ type: 'new' } as never], EMPTY],
])('%s', (_, events, expected) => {
  // Only the fields a row names are compared, but an array must match in length: a row that
  // expects EMPTY also proves that no message was added.
  expect(fold(events)).toMatchObject(expected);
});

// The content is empty, and the card alone keeps the answer from being filtered out.
test('an answer that fails with a card to show stays as it is, and the failure is told', () => {
  const before = fold([start, { type: 'card', card: card('x') }]);
  const after = applyEvent(before, error);
  expect(after.messages).toEqual(before.messages);
  expect(after.error).toMatch(/Ask again/);
});

test('the service’s copy of a message takes the place of the local one, or comes last', () => {
  const from = { ...EMPTY, messages: [said('old'), said(LOCAL_USER)] };
  const sent: CorvaneEvent = { type: 'user', message: said('m1') };
  // applyEvent sets fresh on what arrives, which tells the new copy from older messages.
  const ids = (now: Conversation) => now.messages.map(({ id, fresh }) => [id, fresh]);
  expect(ids(applyEvent(from, sent))).toEqual([
    ['old', undefined],
    ['m1', true],
  ]);
  // With no local message to replace, the copy is appended, even when its id is already there.
  expect(ids(fold([sent, sent], EMPTY))).toHaveLength(2);
  // The replacement was made in a copy of the list.
  expect(from.messages[1]!.id).toBe(LOCAL_USER);
});

// The stored message replaces the streamed one whole: 'Hi' is not joined to 'Hi there'.
test('a finished answer is the stored one', () => {
  const ended = fold([start, chunk, { type: 'end', message: said('a', { content: 'Hi there' }) }]);
  expect(ended).toMatchObject({ streamingId: null, messages: [{ content: 'Hi there', fresh: true }] });
});

test.each<[string, CorvaneCard, string[]]>([
  ['its id', card('new', { id: '1', slug: 'z' }), ['new', 'two', 'none']],
  ['its slug, without an id', card('new', { slug: 's' }), ['one', 'new', 'none']],
  ['neither', card('new'), ['one', 'two', 'new']],
  ['an id of its own', card('new', { id: '9' }), ['one', 'two', 'none', 'new']],
  ['another type', { type: 'connect', id: '1' }, ['one', 'two', 'none', 'connect']],
])('a card is known by %s', (_, news, titles) => {
  // A card with neither id nor slug replaces 'none', since both names are undefined and the types
  // agree. The connect card shares the id '1' but not the type, so it is added.
  const cards = [card('one', { id: '1' }), card('two', { slug: 's' }), card('none')];
  expect(upsertCard(cards, news).map((one) => ('title' in one ? one.title : one.type))).toEqual(titles);
});

test('an action that was done later stands as done where it was proposed', () => {
  const action = (status: string, id = 'pause') => ({ type: 'action', id, status }) as CorvaneCard;
  const messages = [said('a', { cards: [action('proposed')] }), said('b', { cards: [action('applied')] })];
  expect(withLatestActions(messages).map(({ cards }) => cards)).toEqual([
    [action('applied')],
    [action('applied')],
  ]);
  // The very same object is asked for: a message with no outdated action isn't copied.
  expect(withLatestActions(messages)[1]).toBe(messages[1]);
});
