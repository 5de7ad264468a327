/*
 * Plays short scripts on a real `ResultActs` and compares, as short strings, what it sends and
 * what its listener hears. Each script starts with files a, b and c shown by search 4, at ranks 0
 * to 2, and with the clock at 0. The last test puts a mocked `invoke` under the bridge and checks
 * the channel names, the arguments and what a rejected call turns into.
 */
import { expect, test, vi } from 'vitest';
import type { SearchLearnEvent } from '#shared/teammate/learning/search-events.ts';
import { electronSearchLearnBridge } from './learn-bridge.ts';
import { ResultActs } from './result-acts.ts';

/**
 * Read by `ResultActs` through a closure, so a script moves time on by setting it. `played` puts
 * it back to 0, or one case would leak into the next.
 */
let now = 0;

/** What is sent, in few words: "act send 4 a@0". Acts that the listener hears stand in brackets. */
function played(play: (acts: ResultActs) => void): string[] {
  const said: string[] = [];
  now = 0;
  const acts = new ResultActs(
    (event) => said.push(inWords(event)),
    () => now,
  );
  acts.onAct = (act) => said.push(`(${act})`);
  acts.shown(4, ['a', 'b', 'c']);
  play(acts);
  return said;
}

function inWords(event: SearchLearnEvent): string {
  if (event.type === 'end') return `end ${event.how}`;
  if (event.type === 'preview-end') return `looked ${event.seq} ${event.ref} ${event.dwellMs}`;
  // Brings a single act and a set to one shape: "send 4 a@0 b@1" is one event with two files.
  const items = event.type === 'act' ? [event] : event.items;
  return `${event.act} ${event.seq} ${items.map(({ ref, rank }) => `${ref}@${rank}`).join(' ')}`;
}

test.each<[what: string, play: (acts: ResultActs) => void, said: string[]]>([
  [
    'two looks, one after the other',
    (acts) => {
      acts.preview('a');
      now = 1200;
      // The second look closes the first, which lasted 1200 - 0 ms.
      acts.preview('b');
      // The given measure wins over the clock, which stands still since b came up and would give
      // 0; 1234.6 is rounded to 1235.
      acts.settle({ lookedMs: 1234.6 });
    },
    ['preview 4 a@0', 'looked 4 a 1200', 'preview 4 b@1', 'looked 4 b 1235'],
  ],
  [
    'a look of which nothing came up',
    (acts) => {
      acts.preview('a');
      now = 900;
      // Counts as 0 although 900 ms have passed. The second `settle` finds no look and sends
      // nothing.
      acts.settle({ neverShown: true });
      acts.settle();
    },
    ['preview 4 a@0', 'looked 4 a 0'],
  ],
  [
    'a search that ends without an act, and one that ends twice',
    (acts) => {
      // Nothing was done yet, so no end is sent, but the shown files are forgotten all the same.
      acts.end('cleared');
      acts.shown(5, ['a']);
      acts.act('open', 'a');
      acts.end('cleared');
      acts.end('closed');
      acts.preview('a');
    },
    ['(open)', 'open 5 a@0', 'end cleared'],
  ],
  [
    'a file that a newer search has found, too',
    (acts) => {
      acts.shown(9, ['c', 'd']);
      // Search 9 has taken over c, at rank 0. The repeated c counts once and the unknown file is
      // left out.
      acts.acts('send', ['a', 'b', 'c', 'c', 'unknown']);
      acts.acts('undo', ['a', 'b']);
    },
    ['(send)', 'send 4 a@0 b@1', 'send 9 c@0', '(undo)', 'undo 4 a@0', '(undo)', 'undo 4 b@1'],
  ],
  [
    'what was dragged out of sight, and nowhere',
    (acts) => {
      acts.dragEnded('none', ['a']);
      acts.dragEnded('unseen', ['a']);
    },
    ['(drag)', '(unseen)', 'unseen 4 a@0'],
  ],
  [
    'of many shown files, the newest',
    (acts) => {
      // 3 + 498 files make 501, one above the limit, so a, the oldest, is dropped while b stays.
      acts.shown(
        5,
        Array.from({ length: 498 }, (_, at) => `more ${at}`),
      );
      acts.act('open', 'a');
      acts.act('open', 'b');
    },
    ['(open)', '(open)', 'open 4 b@1'],
  ],
])('it is told: %s', (_, play, said) => {
  expect(played(play)).toEqual(said);
});

test('the computer’s program hears each event; what it doesn’t answer counts as no', async () => {
  expect(electronSearchLearnBridge({})).toBeNull();
  const invoke = vi.fn().mockResolvedValueOnce(true).mockRejectedValueOnce(new Error('gone'));
  const bridge = electronSearchLearnBridge({ teammateW3: { invoke, on: () => () => {} } })!;
  const event = { type: 'end', how: 'closed' } as const;
  expect([await bridge.event(event), await bridge.contribute(true)]).toEqual([true, false]);
  expect(invoke.mock.calls).toEqual([
    ['w3:learn:search-event', { event }],
    ['w3:learn:search-contribute', { on: true }],
  ]);
});
