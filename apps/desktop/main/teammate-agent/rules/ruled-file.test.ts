import { expect, test } from 'vitest';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { ruledFile } from './ruled-file.ts';

test.each([
  { score: 0.907, p: 0.90675, close: false },
  { score: 0.907, p: 0.45338, close: true },
])('a file with a score of $score and $p of it fits as well as another one: $close', ({ close, ...fits }) => {
  const core = { receiving: { hasCome: () => false } } as unknown as AgentCore;
  const file = { path: '/Lease.txt', name: 'Lease.txt', ...fits } as FoundFile;
  expect(ruledFile(core, file).detail).toMatchObject({ close });
});
