// Ada writes in the main window while the service is out of reach: the model of her own computer answers in its place.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { CLOSE, MID, OPEN } from '../shared/page/patch/patch-reply.ts';
import { documentFrame, keepDevice, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

const ISSUES = [
  { p: 2, original: 'Salt', suggestion: 'Pepper', reason: 'asked on this computer', kind: 'spelling' },
];
let folder: string;
let service: SampleService;
let program: Program;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  const [model, answers] = [join(folder, 'model.gguf'), join(folder, 'answers.json')];
  writeFileSync(model, 'GGUF');
  const change = [OPEN, 'as dear as silver', MID, 'as dear as gold', CLOSE].join('\n');
  const lines = [
    { in: 'You proofread', answer: JSON.stringify({ issues: ISSUES }) },
    { in: 'Make it gold', answer: change },
  ];
  writeFileSync(answers, JSON.stringify(lines));
  service = await startSampleService();
  program = await startProgram(service.origin, {
    LX_DEVICE_ENGINE: fileURLToPath(
      new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
    ),
    LX_DEVICE_MODEL: model,
    LX_SCRIPTED_ANSWERS: answers,
  });
});
afterAll(async () => {
  await program?.end();
  await service?.end();
  rmSync(folder, { recursive: true, force: true });
});

test('the model changes pages at the service, and proofreads when that is gone', async () => {
  const page = await program.open();
  await page.addInitScript(keepDevice);
  await page.reload();
  await signInWithPassword(page, 'ada');
  await page.getByTestId('workspace-switcher').waitFor();
  await page.goto(new URL('/app/ada/Essays/Salt/index.html', page.url()).href);
  const frame = await documentFrame(page);
  await frame.getByText('Salt was once').click();
  await page.evaluate(async () => {
    const options = { stream: false, requestId: crypto.randomUUID() };
    const body = { pagePath: 'ada/Essays/Salt/index.html', prompt: 'Make it gold' };
    await window.device.request('/ai/page-edit-inline', body, options);
  });
  const essay = () => readFileSync(service.fileOf('ada/Essays/Salt/index.html'), 'utf8');
  await expect.poll(essay).toContain('as dear as gold');
  await frame.getByText('as dear as gold').waitFor();

  const proofread = async () => {
    await page.getByTestId('bar-menu-tools').click();
    await page.getByTestId('menu-tools.proofread').click();
  };
  const panel = page.getByTestId('proof-panel');
  await proofread();
  await page.getByTestId('proof-agree').click();
  await panel.getByText('1 of 9').waitFor();
  await panel.getByTitle('Close').click();
  await service.end();
  await proofread();
  await panel.getByText('asked on this computer').waitFor();
  await expect.poll(() => panel.getByText('1 of 1').isVisible()).toBe(true);
});
