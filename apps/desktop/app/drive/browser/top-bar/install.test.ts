import { expect, test } from 'vitest';
import type { SetupRun } from '#shared/device-ai/device-states.ts';
import { installOf } from './background-install.ts';

const packs = [
  { id: 'text', state: { state: 'installed', bytes: 100 } },
  { id: 'speech', state: { state: 'downloading', bytes: 200, received: 101 } },
  { id: 'pictures', state: { state: 'absent', bytes: 5000 } },
];
const chosen = ['text', 'speech'];

test.each([
  ['idle', null],
  ['done', null],
  ['running', { percentage: 67, failed: false }],
  ['waiting', { percentage: 67, failed: false }],
  ['failed', { percentage: 67, failed: true }],
])('in phase %s the ring shows %j', (phase, expected) => {
  expect(installOf({ packs, run: { phase, chosen } as SetupRun, freeBytes: null })).toEqual(expected);
});
