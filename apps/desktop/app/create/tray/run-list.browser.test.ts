import { expect, onTestFinished, test, vi } from 'vitest';
import { createStore } from '../../core/store.ts';
import { keepRequest, placesWithRequest } from '../composer/panel-requests.ts';
import { keepStreamRequest, recallStreamRequest } from '../composer/request-recall.ts';
import { followRuns, trayRuns } from './run-list.ts';

test('a request that is built while nobody watches leaves the composer, and Vyr’s panel', async () => {
  const run = { id: 'a', originalPrompt: 'A poster', state: 'generating' };
  vi.stubGlobal('fetch', async () => Response.json({ runs: [run] }));
  onTestFinished(() => void vi.unstubAllGlobals());
  onTestFinished(followRuns(createStore({ active: false })));
  keepStreamRequest({ text: 'A poster' });
  keepRequest('new:w', 'A poster');
  keepRequest('new:w/fair', 'A poster, too');
  await expect.poll(() => trayRuns.get().length).toBe(1);
  expect(recallStreamRequest()).toBe('A poster');
  run.state = 'done';
  window.dispatchEvent(new Event('focus'));
  await expect.poll(() => recallStreamRequest()).toBeNull();
  expect(placesWithRequest()).toEqual(['new:w/fair']);
  keepRequest('new:w/fair', '');
});
