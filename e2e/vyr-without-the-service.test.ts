// Ada writes in the main window while the service is out of reach: the model of her own computer answers in its place.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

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
  writeFileSync(answers, JSON.stringify([{ in: 'You proofread', answer: JSON.stringify({ issues: ISSUES }) }]));
  service = await startSampleService();
  program = await startProgram(service.origin, {
    LX_DEVICE_ENGINE: fileURLToPath(
      new URL('../apps/desktop/main/device-ai/engine/scripted-engine.ts', import.meta.url),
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

test('proofreading goes on without the service', async () => {
  const page = await program.open();
  await page.getByLabel('Email address').fill('ada@lumivex.test');
  await page.getByLabel('Password').fill('any');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.getByTestId('workspace-switcher').waitFor();
  await page.goto(new URL('/app/ada/Essays/Salt/index.html', page.url()).href);
  const frame = await documentFrame(page);
  await frame.getByText('Salt was once').click();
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
  expect(await panel.getByText('1 of 1').isVisible()).toBe(true);
});
