/*
 * Starts an agent on a temporary folder of six small papers and follows what the box is told as
 * they are read, matched with a typed word, rewritten and deleted. The steps build on each other:
 * the cursor and the card's id from the first answer are what the later ones are measured against.
 * Files are read in the background, so those steps ask again until the answer fits.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { FeedAnswer, FeedMatch } from '#shared/teammate/records/understood.ts';
import { type Agent, createAgent } from '../agent.ts';
import { createFileAddresses } from '../file-addresses.ts';

let folder: string;
let agent: Agent;

beforeAll(async () => {
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'lx-box-')));
  write(
    'Flat/Lease.txt',
    'LEASE\n\nMarina Street 14\n\nThe tenant may keep one cat in the flat on the second floor.',
  );
  write(
    'Flat/Deposit.txt',
    'The deposit for the flat lies in the account DE89 3704 0044 0532 0130 00 at the bank.',
  );
  write('Flat/Payslip May.txt', 'The cat is paid nothing, and so is its person in May.');
  write('Work/tides.ts', '// The tide comes twice a day in the harbour.\nexport const TIDES = 2;');
  write('Work/Certificate.txt', 'The studio is insured against claims of third parties this year.');
  write('Work/Minutes.txt', 'The new timetable begins in September, and Ben asks the drivers.');
  agent = await createAgent({
    folder: join(folder, 'agent'),
    secrets: { available: async () => false, seal: async () => new Uint8Array(), open: async () => '' },
    person: { userId: 'local', displayName: 'Ada Lindqvist' },
    service: null,
    deviceName: 'Ada’s computer',
    platform: 'linux',
    desk: {
      home: folder,
      downloads: join(folder, 'Downloads'),
      drives: async () => [],
      pickFolder: async () => null,
      open: async () => {},
      showInFolder: async () => {},
    },
    log: { debug: () => {}, info: () => {}, warn: (message, fields) => console.warn(message, fields ?? '') },
    files: createFileAddresses(),
    tell: () => {},
  });
  await ask('add', join(folder, 'Papers'));
});
afterAll(async () => {
  // The agent's own folder lies inside this one, so it has to end before the files go.
  await agent.end();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 });
});

/**
 * Stands below `beforeAll`, yet is set in time: hooks run once the module has loaded.
 */
let minute = 0;
/** Each one newer than the last. */
function write(path: string, text: string): string {
  const full = join(folder, 'Papers', path);
  mkdirSync(dirname(full), { recursive: true });
  writeFileSync(full, text);
  // The first argument raises `minute` and the second reuses it: Lease.txt gets 1_760_000_060,
  // Deposit.txt 1_760_000_120. A rewritten paper thus gets a new time too, by which
  // `forgetChanged` notices it.
  utimesSync(full, 1_760_000_000 + ++minute * 60, 1_760_000_000 + minute * 60);
  return full;
}

const ask = <Answer>(verb: string, ...given: unknown[]) =>
  agent.call(`w3:mine:${verb}`, given) as Promise<Answer>;

test('the box is told a line of each paper that was read, and nothing of a private one', async () => {
  const { cards, reading, cursor } = await vi.waitFor(async () => {
    const answer = await ask<FeedAnswer>('understood.since', 0);
    // `phase` is null also while no file is known, since 0 of 0 counts as read; `named: 6` rules
    // that out.
    expect(answer.reading).toMatchObject({ named: 6, phase: null });
    return answer;
  });
  expect(reading!.doc).toEqual({ read: 6, total: 6 });
  const shown = cards.flatMap((card) => (card.private ? [] : `${card.folder}/${card.name}: ${card.seen}`));
  expect(shown.sort()).toEqual([
    'Papers/Flat/Lease.txt: The tenant may keep one cat in the flat on the second floor.',
    'Papers/Work/Certificate.txt: The studio is insured against claims of third parties this year.',
    'Papers/Work/Minutes.txt: The new timetable begins in September, and Ben asks the drivers.',
  ]);
  // Three shown and two private make five cards, so one of the six papers has none.
  expect(cards.filter((card) => card.private)).toHaveLength(2);

  // Typed words lead to what may be shown, though a private file has them, too.
  const match = await ask<FeedMatch>('understood.match', 'cat', 7);
  // "Certificate" has the letters "cat" as well, but in the middle of a word, which `rowsFor`
  // counts only when nothing better is found.
  expect(match).toMatchObject({ seq: 7, found: 1, top: { card: { name: 'Lease.txt' }, why: ['content'] } });
  const { snippet, spans } = match.top!;
  expect(spans.map((span) => snippet.slice(...span))).toEqual(['cat']);

  // Whoever writes a secret into a paper has its card taken back.
  const minutes = cards.find((card) => !card.private && card.name === 'Minutes.txt')!;
  write('Work/Minutes.txt', 'The password of the router is: hunter2-Boathouse, says Ben to the drivers.');
  await vi.waitFor(async () => {
    const news = await ask<FeedAnswer>('understood.since', cursor);
    // The exact match matters: the card keeps its id but carries no name, folder or line of text.
    expect(news.cards).toEqual([{ id: minutes.id, kind: 'doc', private: true }]);
  });
  rmSync(join(folder, 'Papers/Work'), { recursive: true });
  await vi.waitFor(async () => {
    // Certificate.txt is deleted along with it, so `gone` may hold more than this id.
    expect((await ask<FeedAnswer>('understood.since', cursor)).gone).toContain(minutes.id);
  });
});
