// The words around a send.
import { expect, test } from 'vitest';
import type { PlaceStatus } from '#shared/teammate/records/own-folders.ts';
import { shareWays } from '#shared/teammate/words/share-ways.ts';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { newProgress, onStatus, viewOf } from './flow/send-progress.ts';
import { roomWords, sendLimitWords } from './send-room.ts';
import { linkFailureWord, placeWords, progressWords } from './send-words.ts';
import { setTopic } from './set-topic.ts';
import { followUnseen } from './unseen-sends.ts';

const t = (key: string, more: Record<string, unknown> = {}) =>
  [
    key.replace(/^teammate\.(?:all|w3\.send)\./, ''),
    ...Object.entries(more).map(
      ([name, value]) => `${name}=${typeof value === 'function' ? value('en-GB') : value}`,
    ),
  ].join(' ');

test.each([
  [2, 0, null],
  [1, 9000, null],
  [501, 1, 'limit.press max=500'],
  [400, 3, 'limit.hourPeople total=1,200 max=1,000 now=333'],
])('%i files to %i people', (files, people, words) => {
  expect(sendLimitWords(t, 'en', files, people)).toBe(words);
});

test('whoever has the least room is named, with the time from which there is more', () => {
  const room = (files: number, resetsAt: string | null) => ({
    files,
    hour: 9,
    day: 9,
    people: [],
    resetsAt,
    limits: { perPersonHour: 200, perPersonDay: 1000, hour: 1000, day: 5000, batch: 500 },
  });
  const now = new Date(2026, 4, 5, 9).getTime();
  const at = new Date(2026, 4, 5, 10, 5).toISOString();
  const say = (files: number, ...rooms: ReturnType<typeof room>[]) =>
    roomWords(
      t,
      'en',
      files,
      rooms.map((one, index) => ({ name: 'BC'[index]!, room: one })),
      now,
    );
  expect(say(4, room(9, at), room(4, at))).toBeNull();
  expect(say(4, room(9, at), room(3, at))).toMatch(/^room\.some name=C now=3 rest=1 total=4 .*time=10:05/);
  expect(say(4, room(0, null))).toMatch(/^room\.noneLater name=B/);
  expect(say(1, room(0, null))).toBeNull();
});

test.each<[Partial<PlaceStatus>, string]>([
  [{ stage: 'full', done: 3 }, 'place.copyFull folder=Tax done=3 n=10 left=7'],
  [{ op: 'move', stage: 'undone', undone: 4 }, 'place.putBack folder=Tax done=0 n=4'],
  [{ stage: 'undone', undone: 4, keptHere: 1 }, 'place.inTrash folder=Tax done=0 n=4. place.keptHere n=1'],
  [{ stage: 'stopped', done: 10 }, 'place.copyDone folder=Tax done=10 n=10'],
  [
    { stage: 'done', done: 9, failed: 1, renamed: 2 },
    'place.copySome folder=Tax done=9 n=10 failed=1. place.apart n=2',
  ],
  [{ stage: 'refused', needBytes: 5 }, 'place.noRoom folder=Tax free=0 B need=5 B'],
])('%o is told', (status, words) => {
  const whole: PlaceStatus = {
    id: '1',
    op: 'copy',
    folder: 'Tax',
    stage: 'running',
    done: 0,
    total: 10,
    ...status,
  };
  expect(placeWords(t, 'en', whole, (bytes) => `${bytes} B`)).toBe(words);
});

test('what didn’t go is told with the reason', () => {
  const ids = new Map([...'1234'].map((id) => [id, id]));
  const progress = [...'1234'].reduce(
    (now, clientRequestId) =>
      onStatus(
        now,
        clientRequestId === '4'
          ? { clientRequestId, stage: 'failed', reason: 'rate-limited' }
          : { clientRequestId, stage: 'sent' },
      ),
    newProgress('Ben', ids),
  );
  expect(progressWords(viewOf(progress), t, 'en')).toBe(
    'progress.to name=Ben said=progress.some sent=3 n=4 failed=1 progress.why.rateLimited name=Ben',
  );
});

test('of a team, those are named whom the file hasn’t reached', () => {
  const sent = { clientRequestId: '1', stage: 'sent', missed: ['Chiara', 'Dana'] } as const;
  const progress = onStatus(newProgress('Harbour', new Map([['1', 'plan']])), sent);
  expect(progressWords(viewOf(progress), t, 'en')).toBe(
    'progress.to name=Harbour said=progress.all_one n=1. progress.missed names=Chiara and Dana',
  );
});

test('whoever has closed the panel hears whom of a team a file hasn’t reached', () => {
  const host = { subscribe: () => () => {} } as unknown as TeammateHost;
  const files = new Map([
    ['1', 'Plan.pdf'],
    ['2', 'Lease.pdf'],
  ]);
  const hear = followUnseen(host, t, { to: 'Harbour', files, held: [] });
  hear({ clientRequestId: '1', stage: 'sent', missed: ['Chiara'] });
  hear({ clientRequestId: '2', stage: 'sent' });
  expect(currentNotices().toasts.map(({ message }) => message)).toEqual([
    'unseen.lost_one n=2 count=1 file=Plan.pdf name=Chiara',
  ]);
});

test.each([
  ['HTTP_503', '.server'],
  ['HTTP_413', '.tooBig'],
  ['HTTP_404', ''],
  [undefined, ''],
])('a link that fails with %s', (code, why) => {
  expect(linkFailureWord(code)).toBe(`teammate.w3.send.link.failed${why}`);
});

test.each([
  ['photos of the harbour from last summer', 'harbour', false],
  ['all invoices 2024', 'invoices', false],
  ['the latest contract with Anna', 'contract anna', true],
  ['  ', '', false],
])('“%s” is about %s', (words, topic, newest) => {
  expect(setTopic(words)).toEqual({ topic, newest });
});

test.each([
  ['mac', { link: true }, 'link emailLink'],
  ['mac', { airdrop: true, mail: true, copyFile: true, link: true, more: true }, 'airdrop mail copy link more'],
  ['win', { copyFile: true, link: true }, 'copy link emailLink'],
  ['linux', { emailAttach: true, link: true }, 'email link'],
  ['browser', { webShareFiles: 1, download: true }, 'download'],
  ['phone', { phoneSheet: true, link: true }, 'share link'],
  ['toString', { link: true }, ''],
])('on %s with %j a file can leave by: %s', (surface, caps, ways) => {
  expect(shareWays(surface, caps).join(' ')).toBe(ways);
});
