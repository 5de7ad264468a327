/*
 * Checks the rules behind the face without rendering anything. Each case hands a turn, a message,
 * text samples or a remembered mood to one function, with the times it needs written in, so no
 * case has to wait for a clock. The mood cases alone chain their calls: the memory that one call
 * returns goes into the next.
 */
import { describe, expect, test } from 'vitest';
import { type ChatTurn, newTurn } from '../store/turn.ts';
import { turnActivity } from './activity.ts';
import { AGENT_DONE_MS, type MoodMemory, moodAfter, NO_MOOD } from './agent-mood.ts';
import { streamRate } from './stream-rate.ts';
import { toneOf } from './tone.ts';

/**
 * The id equals that of the answer's message in the mood cases below. `change` is spread last, so
 * a case can override any field.
 */
const turn = (change: Partial<ChatTurn> = {}): ChatTurn => ({
  ...newTurn({ content: 'Hi', replyTo: null, at: '' }, []),
  turnId: 'answer',
  ...change,
});
const file = (name: string, kind: string) => ({ id: name, name, kind, mimeType: '', sizeBytes: 1 });
const search = { kind: 'search', at: 500 } as const;
const picture = file('a.png', 'image');
const flow = { request: '', outputType: 'doc', source: 'none', title: '' } as unknown as ChatTurn['createFlow'];

describe('what Vyr does', () => {
  // The third value is when the text last changed, to be held against the activity's time of 500.
  // Text from 400 is older than the search, so the face searches; text from 600 is newer, so it
  // writes. An image in the making outranks both, even behind a page in the list.
  test.each<[string, Partial<ChatTurn>, textAt?: number]>([
    ['thinking', {}],
    ['thinking', { attachments: [picture] }],
    ['reading', { attachments: [picture, file('b.pdf', 'pdf')] }],
    ['drawing', { making: [{ kind: 'page' }, { kind: 'image' }], text: 'x', activity: search }, 100],
    ['making', { making: [{ kind: 'page' }] }],
    ['searching', { activity: search, text: 'Let me look.' }, 400],
    ['recalling', { activity: { kind: 'read', at: 500 } }],
    ['writing', { activity: search, text: 'Here it is.' }, 600],
    ['error', { done: true, error: 'busy', text: 'x' }],
    ['proud', { done: true, createFlow: flow }],
    ['done', { done: true, text: 'x' }],
  ])('%s', (activity, change, textAt) => {
    expect(turnActivity(turn(change), textAt)).toBe(activity);
  });
});

describe('the tone of a message', () => {
  // 86 characters, eleven times: 946. The question that follows lies far beyond the first 280
  // characters and is found only because the last 200 are tested too.
  const long = 'The budget has seven sheets and each of them lists what a class has spent in a month. '.repeat(
    11,
  );
  // The long thanks has 207 characters, over the limit of 160, so the request at its end decides.
  // "What is wrong" stays a question because "wrong" alone isn't a sign of frustration.
  test.each([
    ['', 'neutral'],
    ['Thanks, that is perfect!', 'thanks'],
    [`Thanks! ${'The fair went well. '.repeat(9)}Now make it shorter`, 'request'],
    ['This still doesn’t work, I told you the date twice', 'frustrated'],
    ['What is wrong in this letter?', 'question'],
    ['Make a quiz about the water cycle', 'request'],
    ['ok, now shorten the second part', 'request'],
    ['Could you look at my table?', 'request'],
    ['How many pupils passed', 'question'],
    [`${long} Is that too much?`, 'question'],
    ['今日の予定は？', 'question'],
    ['Wow, the fair is on Friday!!', 'excited'],
    ['The fair is on Friday.', 'neutral'],
  ])('%j', (message, tone) => {
    expect(toneOf(message)).toBe(tone);
  });
});

// Samples are pairs of time and length, measured at 1000. 50 characters in half a second make 100
// a second; a span of 100 ms is under the least of 120 and gives 0. With a window of 1500 ms the
// sample at -5000 drops out, which leaves 60 characters in one second.
test.each([
  ['one sample', [[1000, 5]], 0],
  [
    'a short span',
    [
      [900, 5],
      [1000, 90],
    ],
    0,
  ],
  [
    'half a second',
    [
      [500, 0],
      [1000, 50],
    ],
    100,
  ],
  [
    'a stall',
    [
      [50, 0],
      [99, 50],
    ],
    0,
  ],
  [
    'only the last moments count',
    [
      [-5000, 0],
      [0, 1000],
      [1000, 1060],
    ],
    60,
  ],
  [
    'a text that was taken back',
    [
      [500, 80],
      [1000, 0],
    ],
    0,
  ],
])('the speed of an answer: %s', (_, samples, rate) => {
  expect(
    streamRate(
      samples.map(([t, len]) => ({ t: t!, len: len! })),
      1000,
    ),
  ).toBe(rate);
});

describe('after a turn', () => {
  const asked = [{ id: 'question', role: 'user' as const }];
  const answered = [...asked, { id: 'answer', role: 'assistant' as const }];
  const running = moodAfter(NO_MOOD, turn(), asked, 0);
  const landed = (memory: MoodMemory) => memory.landing?.id ?? null;

  test('the answer that takes over goes on being done', () => {
    const done = moodAfter(running, turn({ done: true }), asked, 100);
    expect(done.doneAt).toBe(100);
    const after = moodAfter(done, turn({ done: true }), answered, 300);
    // The time stays 100, when the turn was done, and not 300, when the message came; otherwise
    // the smile would start anew.
    expect(after.landing).toEqual({ id: 'answer', doneAt: 100 });
    // `toBe` compares identity: when nothing changes, the same memory has to come back.
    expect(moodAfter(after, turn({ done: true }), answered, 400)).toBe(after);
    // The end is exclusive: at exactly `AGENT_DONE_MS` after 100 the landing is already over.
    expect(landed(moodAfter(done, undefined, answered, 100 + AGENT_DONE_MS))).toBe(null);
  });

  test('so it does when turn and message change at once', () => {
    expect(landed(moodAfter(running, turn({ done: true }), answered, 100))).toBe('answer');
  });

  // An answer lands only if its turn was seen running, ended without an error and has its message
  // in the open conversation. Each row breaks one of these.
  test.each([
    ['a failed one', running, turn({ done: true, error: 'busy' }), answered],
    ['one of yesterday', NO_MOOD, turn({ done: true }), answered],
    ['one of another conversation', running, undefined, [{ id: 'other', role: 'assistant' as const }]],
  ])('%s leaves no smile', (_, before, now, messages) => {
    expect(landed(moodAfter(before, now, messages, 100))).toBe(null);
  });
});
