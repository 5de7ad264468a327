/*
 * Walks one page through each condition of showArrived in turn: a mounted view, no kept request,
 * and an HTML name. The order matters, since each step changes what the one before left behind.
 */
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { forgetStreamRequest, keepStreamRequest } from '../../create/composer/request-recall.ts';
import { showArrived, useArrivedPage } from './arrived-page.ts';

function View(): ReactNode {
  return <p>{useArrivedPage()?.path ?? 'nothing'}</p>;
}

// Unmounting also takes back the setter that the hook left in its module, so that no view seems to
// wait afterwards.
afterEach(async () => {
  await cleanup();
  forgetStreamRequest();
  vi.unstubAllGlobals();
});

test('a page that was made arrives where its maker waits for it, and nowhere else', async () => {
  vi.stubGlobal('veskarune', { readFile: async () => ({ success: true, content: '<p>Fair</p>' }) });
  expect(await showArrived('ws/Fair.html')).toBe(false);
  const page = await render(<View />);
  keepStreamRequest({ text: 'Another one' });
  expect(await showArrived('ws/Fair.html')).toBe(false);
  forgetStreamRequest();
  expect(await showArrived('ws/media/fair.png')).toBe(false);
  expect(await showArrived('ws/Fair.html')).toBe(true);
  await expect.element(page.getByText('ws/Fair.html')).toBeVisible();
});
