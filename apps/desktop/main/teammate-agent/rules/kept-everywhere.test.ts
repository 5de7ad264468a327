import { expect, test } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import type { AgentCore } from '../agent-core.ts';
import { saidToOthers } from './between-computers.ts';
import { keptEverywhere } from './kept-everywhere.ts';
import { otherComputers } from './other-computers.ts';
import { makeRuleBook } from './rule-book.ts';

const HOME = '/home/ada';
const rule = (id: string, more: Partial<EngineRule> = {}): EngineRule => ({
  id,
  effect: 'lock',
  words: '',
  topics: [],
  families: [],
  folders: [`${HOME}/Clients`],
  fileTypes: [],
  keywords: [],
  people: [],
  scope: { kind: 'anyone' },
  source: 'said',
  enabled: true,
  createdAt: 7,
  ...more,
});

/** `post` takes a note to a computer. `look` asks the service whose that is. */
async function computerOf(
  others: string[],
  post: (to: string) => Promise<void>,
  look: () => Promise<void> = async () => {},
) {
  const { publicKey, secretKey } = newBoxKeys();
  const core = {
    device: { id: 'desk', boxSecretKey: secretKey },
    desk: { home: HOME },
    ended: new AbortController().signal,
    log: { warn() {} },
    store: async (_: string, value: object) => ({ value, keep: async () => {} }),
    devices: {
      mine: async () => others.map((id) => ({ id, kind: 'agent' })),
      mayDecide: () => look().then(() => publicKey),
    },
    service: { ask: (_: string, { device }: { device: string }) => post(device) },
    receiving: { came: { fromOthers: () => [] } },
  } as unknown as AgentCore;
  const book = await makeRuleBook(core);
  return { core, book, keeps: await keptEverywhere(core, book) };
}

test('neither a computer that takes no more notes nor a rule that fits in none keeps the others from being told', async () => {
  const told: string[] = [];
  const { book } = await computerOf(['old', 'laptop'], async (to) => {
    if (to === 'old') await new Promise(() => {});
    told.push(to);
  });
  const long = Array.from({ length: 100 }, (_, at) => `${HOME}/${'Clients '.repeat(20)}${at}`);
  await book.add([rule('long', { folders: long }), rule('short')]);
  // That it hears now, and the short one.
  await expect.poll(() => told).toEqual(['laptop', 'laptop']);
  await book.add([rule('later')]);
  await expect.poll(() => told).toEqual(['laptop', 'laptop', 'laptop']);
});

test('what is kept back is told to a computer also when the network is away for a moment', async () => {
  const told: string[] = [];
  const post = async (to: string) => void told.push(to);
  let looks = 0;
  const { book } = await computerOf(['laptop'], post, async () => {
    // It has been told by then that this one hears, and of no rule.
    if (++looks === 3) throw new TypeError('fetch failed');
  });
  await book.add([rule('r')]);
  await expect.poll(() => told).toEqual(['laptop', 'laptop']);
});

test('a rule that another computer puts back is for the folder that has another name here, as before', async () => {
  const { book, keeps } = await computerOf([], async () => {});
  const renamed = rule('r', {
    folders: [`${HOME}/Customers`],
    calledElsewhere: { [`${HOME}/Customers`]: '~/Clients' },
  });
  await book.add([renamed]);
  const says = { v: 1, from: 'laptop', kind: 'kept', id: 'r' } as const;
  const later = Date.now() + 1000;
  await keeps.hear({ ...says, seq: later, rule: null });
  expect(book.list()).toEqual([]);
  await keeps.hear({ ...says, seq: later + 1, rule: saidToOthers(renamed, HOME) });
  expect(book.list()).toEqual([renamed]);
});

test('what was said without a network is told as soon as there is one', async () => {
  const told: string[] = [];
  // This one asks for what it should hear, too.
  const { core, book } = await computerOf(['laptop'], async (to) => void (to !== 'desk' && told.push(to)));
  const { mine } = core.devices;
  let tries = 0;
  let isAway = true;
  core.devices.mine = async () => {
    tries++;
    if (isAway) throw new TypeError('fetch failed');
    return mine();
  };
  let hear = (_: { type: 'connection'; connected: boolean }): void => {};
  Object.assign(core.service!, { on: (heard: typeof hear) => void (hear = heard) });
  (await otherComputers(core, book)).start();
  await book.add([rule('r')]);
  // Both that keep this book have tried.
  await expect.poll(() => tries).toBe(2);
  isAway = false;
  hear({ type: 'connection', connected: true });
  await expect.poll(() => told).toEqual(['laptop', 'laptop']);
});

test('what was said at both computers stands once on each, and a folder of each stays back', async () => {
  const left = async (own: string, heard: string, more: Partial<EngineRule>) => {
    const { book, keeps } = await computerOf([], async () => {});
    await book.add([rule(own, more)]);
    const said = saidToOthers(rule(heard, more), HOME);
    await keeps.hear({ v: 1, from: 'laptop', kind: 'kept', id: heard, seq: Date.now() + 1000, rule: said });
    return book.list().map(({ id }) => id);
  };
  const health = { folders: [], topics: ['health'] };
  expect([await left('a', 'b', health), await left('b', 'a', health)]).toEqual([['a'], ['a']]);
  expect(await left('a', 'b', {})).toEqual(['b', 'a']);
  // A later word about the same one changes it.
  expect(await left('a', 'a', health)).toEqual(['a']);
});

test('what was changed in a rule stays back also where the same was said before and stands once', async () => {
  const { book, keeps } = await computerOf([], async () => {});
  await book.add([rule('a', { folders: [], topics: ['health'] })]);
  const then = Date.now() - 60_000;
  const hear = async (seq: number, topics: string[]) => {
    const said = saidToOthers(rule('b', { folders: [], topics }), HOME);
    await keeps.hear({ v: 1, from: 'laptop', kind: 'kept', id: 'b', seq, rule: said });
    return book.list().map(({ id }) => id);
  };
  expect(await hear(then, ['health'])).toEqual(['a']);
  // Both notes have waited for this computer.
  expect(await hear(then + 1000, ['health', 'salary-hr'])).toEqual(['b', 'a']);
});

test('at a computer that is off, the files that came from others wait in one note', async () => {
  const slots: unknown[] = [];
  const { core, keeps } = await computerOf(['laptop'], async () => {});
  const files: string[] = [];
  Object.assign(core.receiving, { came: { fromOthers: () => [...files] } });
  Object.assign(core.service!, {
    ask: async (_: string, __: object, { body }: { body: { slot?: string } }) => void slots.push(body.slot),
  });
  for (let count = 1; count <= 3; count++) {
    files.push(`${count}`.padStart(16, '0'));
    keeps.again();
    // That it hears now comes first.
    await expect.poll(() => slots).toHaveLength(count + 1);
  }
  expect(new Set(slots)).toEqual(new Set([undefined, 'came-0']));
});
