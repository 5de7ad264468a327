/*
 * Sends form requests through the real frame reports, with only the service mocked, and compares
 * the datasets made with the answers the frame gets. The requests share one page text that grows
 * midway, so a form can be missing at first and found by a later look. The clock is real, hence
 * the long timeouts.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { ask } from '../core/service/ask.ts';
import { type FrameTarget, setEditorFrame } from '../editor/frame/frame-target.ts';
import { setOpenedPage } from '../editor/frame/page-opening.ts';
import { takeFrameReport } from '../editor/reports/frame-reports.ts';
import { installFormKeys } from './form-keys.ts';

vi.mock('../core/service/ask.ts', () => ({ ask: vi.fn() }));

const FORM = (alias: string) => `<form data-lx-form-alias="${alias}"><input name="a"></form>`;

test('each form of the page gets one dataset, however often a script asks, and what isn’t in the page none', async () => {
  let made = 0;
  // `made` rises only for a request that names no dataset made here. Asking again with the known
  // ids gives the same dataset back, so `made` counts datasets, not calls.
  vi.mocked(ask).mockImplementation(async (_route, _values, options) => {
    const { datasetId, writeKeyId } = (options as unknown as { body: Record<string, string> }).body;
    if (datasetId?.startsWith('made')) return { writeKey: 'w', datasetId, writeKeyId };
    return { writeKey: 'w', datasetId: `made${++made}`, writeKeyId: 'k' };
  });
  let text = FORM('signup');
  setOpenedPage({ filePath: 'w/page.html', text: () => text });
  const told: [string, unknown][] = [];
  const frame = document.createElement('iframe') as FrameTarget;
  frame.send = (channel, ...[answer]) => void told.push([channel, (answer as { formId: string }).formId]);
  document.body.append(frame);
  setEditorFrame(frame);
  onTestFinished(
    installFormKeys(
      () => 'w/page.html',
      (key) => key,
    ),
  );
  onTestFinished(() => {
    setEditorFrame(null);
    setOpenedPage(null);
    frame.remove();
  });
  const request = (formId: string) => takeFrameReport('form:mint-request', { formId, fields: [], title: 'Us' });

  for (let times = 0; times < 20; times++) request('signup');
  for (let times = 0; times < 20; times++) request(`none${times}`);
  request('late');
  // Only `signup` is found at the first look; the other 21 requests are still waiting for their
  // next one.
  await expect.poll(() => told.length).toBe(20);
  expect(made).toBe(1);
  // What was just put in is in the copy a moment later.
  text += FORM('late');
  await expect.poll(() => told.at(-1), { timeout: 3000 }).toEqual(['form:wire', 'late']);
  // 20 for `signup`, 1 for `late` and 20 failures, which come after the last look, about four
  // seconds in.
  await expect.poll(() => told.length, { timeout: 8000 }).toBe(41);
  expect(told.filter(([channel]) => channel === 'form:wire-failed')).toHaveLength(20);
  expect(made).toBe(2);
}, 20_000);
