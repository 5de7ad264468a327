import { expect, test } from 'vitest';
import type { AgentCore } from '../agent-core.ts';
import { cameBefore } from './came-before.ts';
import type { KeptFile } from './into-downloads.ts';

test('what others have sent keeps its place also once the list of received files is shorter', async () => {
  let written = '{"files":[]}';
  const core = {
    person: { userId: 'ada' },
    store: async () => {
      const kept = {
        value: JSON.parse(written) as object,
        keep: async () => void (written = JSON.stringify(kept.value)),
      };
      return kept;
    },
  } as unknown as AgentCore;
  const file = (digit: string) => ({ from: 'ben', sha256: digit.repeat(64) }) as KeptFile;
  const first = (await cameBefore(core, ['3', '2', '1'].map(file))).fromOthers();
  const later = await cameBefore(core, [file('3')]);
  await later.note(file('4'));
  expect(later.fromOthers()).toEqual([...first, '4'.repeat(16)]);
});
