// How long a person waits for something made on this computer, beside what the model itself takes.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { deviceReady, keepDevice, startProgram } from '../e2e/program.ts';
import { AFTER_HANDING_OVER, makes } from '../e2e/scripted-chat.ts';
import { ROOT } from './folders.ts';
import { untilThere } from './until-there.ts';

export const measures = [
  { name: 'from the request to the opened document, without the model’s own time, ms', run: toDocument },
];

async function toDocument() {
  const folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  // The model hands the request over; what it writes then is up to the grammar.
  const answers = join(folder, 'answers.json');
  const make = makes({ type: 'doc', title: 'Lighthouses', request: 'how to keep a lighthouse' });
  writeFileSync(answers, JSON.stringify([AFTER_HANDING_OVER, { in: 'Write about lighthouses', answer: make }]));
  const program = await startProgram('', {
    LX_DEVICE_ENGINE: join(ROOT, 'apps/desktop/main/device-ai/engine/test-engine.ts'),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
    LX_SCRIPTED_ANSWERS: answers,
  });
  try {
    mkdirSync(join(program.workspace, 'Harbour'));
    const page = await program.open();
    await page.addInitScript(keepDevice);
    await page.goto(new URL('/app/~local/?view=files&at=Harbour', page.url()).href);
    await deviceReady(page);
    await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
    await page.getByTestId('chat-field').fill('Write about lighthouses');
    const began = performance.now();
    await page.keyboard.press('Enter');
    await untilThere('a document to type in', () => canBeTypedIn(page));
    const whole = performance.now() - began;
    const jobs = program.printed().matchAll(/\[create-device\] .* ms=(\d+)/g);
    const reference = [...jobs].reduce((sum, [, ms]) => sum + Number(ms), 0);
    return { ours: whole - reference, reference, aim: { under: 1000 } };
  } finally {
    await program.end();
    rmSync(folder, { recursive: true, force: true });
  }
}

/** The document's frame stands in sight, and takes letters. */
async function canBeTypedIn(page: Page): Promise<boolean> {
  const frame = page.frames().find((one) => one.url().includes('mode=edit'));
  const seen = [
    page.locator('iframe[src*="mode=edit"]').isVisible(),
    frame?.locator('[contenteditable="true"]').first().isVisible(),
  ];
  return (await Promise.all(seen).catch(() => [false])).every(Boolean);
}
