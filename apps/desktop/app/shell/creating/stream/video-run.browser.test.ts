import { afterEach, expect, test, vi } from 'vitest';
import { hearNotices } from '../../ai-runs/test-service.ts';
import { createFlow, NO_FLOW } from '../flow/flow-state.ts';
import { runVideoOnStream } from './video-run.ts';

afterEach(() => {
  createFlow.get().videoRun?.cancelLanding();
  createFlow.set(NO_FLOW);
  vi.unstubAllGlobals();
});

test('whoever does something else while an explainer is made hears that it is there', async () => {
  const openPath = 'ws/Fair/Volcanoes.html';
  vi.stubGlobal('veskarune', { importFolder: async () => ({ success: true, tree: [] }) });
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(
      address.includes('/explainers') ? { id: 'v1' } : { runs: [{ id: 'v1', state: 'done', openPath }] },
    ),
  );
  const told = hearNotices();
  expect(await runVideoOnStream({ request: 'Volcanoes', folderPath: 'ws/Fair' })).toBe(true);
  expect(told).toEqual([expect.stringContaining('Volcanoes')]);
});
