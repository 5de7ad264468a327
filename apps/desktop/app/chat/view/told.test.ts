// What the chat says of limits, failures and of what is being made.
import { expect, test } from 'vitest';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import type { PrivateMakeProgress } from '../../generation/making/extension.ts';
import { lastHandoffOf, offeredHandoff, type ResumeFacts, resumable } from '../store/handoffs.ts';
import type { ChatHandoff } from '../store/turn.ts';
import { cowritingLine } from './cowriting-line.tsx';
import { resetWhen } from './limit-notice.tsx';
import { chatErrorView } from './turn-error.tsx';

/**
 * Months count from 0, so this is the 5th of March. Both this and `at` are built in local time,
 * which keeps the expected hours the same in any time zone; `at(5, 17)` is 17:05 on that day.
 */
const NOON = new Date(2026, 2, 5, 12, 0);
const at = (day: number, hour: number) => new Date(2026, 2, day, hour, 5).toISOString();

// There are just two words for the day: a time already past is still told as today, and one two
// days away as tomorrow. A date that can't be read gives null.
test.each([
  ['later today', at(5, 17), 'en', { day: 'today', time: '5:05 PM' }],
  ['earlier today', at(5, 9), 'en', { day: 'today', time: '9:05 AM' }],
  ['in the past', at(1, 9), 'de', { day: 'today', time: '9:05' }],
  ['tomorrow', at(6, 0), 'de', { day: 'tomorrow', time: '0:05' }],
  ['two days away', at(7, 9), 'de', { day: 'tomorrow', time: '9:05' }],
  ['without meaning', 'soon', 'en', null],
])('a limit that ends %s', (_, resetsAt, locale, told) => {
  const when = resetWhen(resetsAt, NOON, locale);
  // Some formatters put a narrow no-break space before PM. Any white space becomes a plain one
  // here, so the comparison doesn't hang on that.
  expect(when && { ...when, time: when.time.replace(/\s/g, ' ') }).toEqual(told);
});

// The name isn't a well-formed language tag, and Intl throws a RangeError for those, so
// `resetWhen` has to get by without it.
test('a language that the browser doesn’t know still gets a time', () => {
  expect(resetWhen(at(5, 17), NOON, 'no such language')?.time).toMatch(/0?5:05/);
});

test('two failures have words of their own', () => {
  // The last two have no words of their own and get the general ones. The empty code is what
  // Message passes on when a failed answer carries none.
  const codes = ['ai_daily_cap_exceeded', 'too_large', 'device', ''];
  expect(codes.map(chatErrorView)).toEqual([
    ...['chat.error.dailyCap', 'chat.error.tooLargePrivate', 'chat.error.generic', 'chat.error.generic'],
  ]);
});

// The numbers told are those already done, as strings. Recording with 0 of 2 done has a sentence
// without numbers, and with 1 of 2 the count appears. Saving is told like no progress at all.
test.each<[PrivateMakeProgress | undefined, string]>([
  [undefined, 'chat.cowrite.making {"name":"Tides"}'],
  [{ step: 'saving' }, 'chat.cowrite.making {"name":"Tides"}'],
  [{ step: 'outline' }, 'chat.private.planning {"name":"Tides"}'],
  [
    { step: 'writing', section: 'Moon', done: 1, total: 3 },
    'chat.private.writing {"section":"Moon","n":"1","total":"3"}',
  ],
  [{ step: 'recording', done: 0, total: 2 }, 'chat.private.voicing'],
  [{ step: 'recording', done: 1, total: 2 }, 'chat.private.recording {"n":"1","total":"2"}'],
])('of %j is said %s', (last, told) => {
  // Stands in for the translation and shows the key with its values. JSON keeps the order in which
  // they were given, so that order counts in the comparison too.
  const t = (key: string, given?: object) => (given ? `${key} ${JSON.stringify(given)}` : key);
  expect(cowritingLine({ title: 'Tides', last }, t)).toBe(told);
});

const HANDOFF = { request: 'Tides', outputType: 'doc', source: 'new', title: 'Tides' } as ChatHandoff;
/**
 * Just 'b' hands something over, with one message before and one after it, so the rows below can
 * place an artifact on either side.
 */
const messages = [
  { id: 'a', createFlow: null },
  { id: 'b', createFlow: HANDOFF },
  { id: 'c', createFlow: null },
] as unknown as Parameters<typeof lastHandoffOf>[0];
const made = (kind: 'page' | 'upload', messageId: string | null) => ({ artifacts: [{ kind, messageId }] });

// Each row names just what differs from a plain case in which resuming is offered. Uploads don't
// count as a result, nor does a page from before the handoff, but a page without a message does.
test.each<[string, Partial<ResumeFacts>, boolean]>([
  ['nothing has come of it', {}, true],
  ['only files were attached since', made('upload', 'c'), true],
  ['something was made before', made('page', 'a'), true],
  ['a page has come of it', made('page', 'b'), false],
  ['a page belongs to no message', made('page', null), false],
  ['something else is under way', { isBusy: true }, false],
  ['it was a film', { last: { messageId: 'b', handoff: { ...HANDOFF, videoFromAsk: true } } }, false],
  ['there was none', { last: null }, false],
])('when %s, it can be taken up again: %s', (_, facts, isOffered) => {
  const last = lastHandoffOf(messages);
  // The row's facts are spread last, so they replace the defaults, `last` included when a row sets
  // it to null.
  expect(resumable({ last, messages, artifacts: [], isBusy: false, ...facts })).toBe(isOffered);
});

test('what had to wait for something else is offered until it is begun, whatever has been made since', () => {
  const letters = ['baker', 'butcher', 'grocer'].map((to) => ({
    ...HANDOFF,
    request: `Write to the ${to}`,
    title: to,
  }));
  // The messages get the ids '0', '1' and '2' from their places. The page hangs on '2', the
  // grocer's message, although it is the baker's letter, so an artifact there mustn't end the
  // offer for those still waiting.
  const open = {
    id: 't',
    messages: letters.map((createFlow, at) => ({ id: `${at}`, createFlow })) as unknown as typeof messages,
    // The baker's letter, which was finished when the others had been asked for.
    artifacts: [{ kind: 'page', messageId: '2' }] as ChatArtifact[],
  };
  // The baker's letter is left out because it has been begun; the butcher and the grocer still
  // wait, in that order.
  const waiting = letters.slice(1).map((letter) => ({ threadId: 't', ...letter }));
  const offered = (now = waiting, isBusy = false) => offeredHandoff(open, isBusy, now)?.handoff.title;
  // The first in the queue is offered. Once the butcher's letter is taken out the grocer's
  // follows, and an empty queue offers nothing.
  expect([offered(), offered(waiting.slice(1)), offered([])]).toEqual(['butcher', 'grocer', undefined]);
  // Nothing is offered while something is being made, nor when what waits belongs to another
  // conversation than the open one.
  expect([offered(waiting, true), offered([{ ...waiting[0]!, threadId: 'u' }])]).toEqual([
    undefined,
    undefined,
  ]);
});
