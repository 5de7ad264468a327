import { expect, test, vi } from 'vitest';
import { onIntakeBuild } from './after-asking.ts';
import { setIntake } from './flow/intake.ts';
import { sendRequest } from './panel/send-request.ts';

vi.mock('./panel/send-request.ts', () => ({ sendRequest: vi.fn() }));

test('pages that are made of an analysis get to know what it has found', async () => {
  const agentContext = { kind: 'folder-edit', path: 'ws/Class', aiPrompt: 'Make pages' } as const;
  setIntake({
    prompt: 'Make pages',
    agentContext: { ...agentContext, responsesInsightsGrounding: '## Hard: q2' },
  });
  await onIntakeBuild({ aiPrompt: 'Make pages, short ones' } as Parameters<typeof onIntakeBuild>[0]);
  expect(sendRequest).toHaveBeenCalledWith(
    ...[expect.objectContaining({ folderPath: 'ws/Class', changesFolder: true }), 'Make pages'],
    expect.objectContaining({ aiPrompt: 'Make pages, short ones\n\n## Hard: q2' }),
  );
});

test('a page that is made of collected data gets to know it', async () => {
  setIntake({
    prompt: 'A poster',
    agentContext: null,
    dataGrounding: { publicId: 'd1', liveData: 'Monday, 3' },
  });
  await onIntakeBuild({ aiPrompt: 'A poster, large' } as Parameters<typeof onIntakeBuild>[0]);
  expect(vi.mocked(sendRequest).mock.lastCall![2]!.aiPrompt).toBe(
    'A poster, large\n\nCollected data (d1):\nMonday, 3',
  );
});
