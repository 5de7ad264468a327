/*
 * Checks the plain decisions behind the version rows, without drawing them. The table lays a few
 * changed fields over an idle status and compares the whole action. The last test covers the
 * phone's store offer and the web page's reload.
 */
import { expect, test } from 'vitest';
import { phoneUpdate } from './phone-update.ts';
import { settledAction, type UpdateStatus } from './settled-action.ts';
import { webReloadDue } from './web-build.ts';

const idle: UpdateStatus = { state: 'idle', available: null, progress: null, error: null, checkedAt: null };

// Where two fields compete, a row fixes which one wins: an offered version over an error,
// `blocked` over 'ready', and `manual` over `blocked`. Progress is rounded and capped: 0.456 gives
// 46, and 1.2 gives 120, cut to 100.
test.each<[Partial<UpdateStatus>, asked: boolean, expected: object]>([
  [{}, false, { kind: 'check' }],
  [{ checkedAt: 1 }, false, { kind: 'check' }],
  [{}, true, { kind: 'check' }],
  [{ checkedAt: 1 }, true, { kind: 'up-to-date' }],
  [{ available: '2', error: 'download' }, false, { kind: 'update', version: '2' }],
  [{ error: 'download' }, true, { kind: 'retry' }],
  [{ state: 'downloading', progress: 0.456 }, false, { kind: 'downloading', version: '', pct: 46 }],
  [{ state: 'downloading', progress: 1.2 }, false, { kind: 'downloading', version: '', pct: 100 }],
  [{ state: 'verifying', progress: 1 }, false, { kind: 'downloading', version: '', pct: null }],
  [{ state: 'ready', available: '2', restartPending: true }, false, { kind: 'restart-waiting', version: '2' }],
  [{ state: 'ready', blocked: 'disk' }, false, { kind: 'none' }],
  [
    { manual: true, blocked: 'disk', available: '2', getAt: '/get' },
    false,
    { kind: 'get', version: '2', url: '/get' },
  ],
  [{ manual: true, state: 'checking', available: '2', getAt: '/get' }, false, { kind: 'checking' }],
])('%o, asked: %s', (news, asked, expected) =>
  expect(settledAction({ ...idle, ...news }, asked)).toEqual(expected),
);

test('a store is offered for a newer program alone, and a reload for another build', () => {
  const release = { latest: '1.10.0', storeUrl: '/store' };
  // The parts are compared as numbers: 10 is more than 9, though as text '1.10.0' would come
  // before '1.9.3'.
  expect(phoneUpdate('1.9.3', release)).toEqual({ newer: '1.10.0', storeUrl: '/store' });
  // '1.10' counts as equal to '1.10.0', '2.0' is ahead of it, and an empty release offers nothing.
  expect([phoneUpdate('1.10', release), phoneUpdate('2.0', release), phoneUpdate('1.0', {})]).toEqual([
    null,
    null,
    null,
  ]);
  // A build that is unknown on either side is no reason to reload.
  expect([
    webReloadDue('a', 'b'),
    webReloadDue('a', 'a'),
    webReloadDue(null, 'b'),
    webReloadDue('a', null),
  ]).toEqual([true, false, false, false]);
});
