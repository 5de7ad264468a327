// How long a person waits for something made on this computer, beside what the model itself takes.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deviceReady, documentFrame, keepDevice, startProgram } from '../e2e/program.ts';
import { ROOT } from './folders.ts';

export const measures = [
  { name: 'from the request to the opened document, without the model’s own time, ms', run: toDocument },
];

async function toDocument() {
  const folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  const program = await startProgram('', {
    LX_DEVICE_ENGINE: join(ROOT, 'apps/desktop/main/device-ai/engine/scripted-engine.ts'),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
  });
  try {
    mkdirSync(join(program.workspace, 'Harbour'));
    const page = await program.open();
    await page.addInitScript(keepDevice);
    await page.goto(new URL('/app/~local/?view=files&at=Harbour', page.url()).href);
    await deviceReady(page);
    await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
    await page.getByLabel('What should Vyr make?').fill('how to keep a lighthouse');
    const began = performance.now();
    await page.getByRole('button', { name: 'Create', exact: true }).click();
    await page.locator('iframe[src*="mode=edit"]').waitFor();
    await documentFrame(page);
    const whole = performance.now() - began;
    const jobs = program.printed().matchAll(/\[create-device\] .* ms=(\d+)/g);
    const reference = [...jobs].reduce((sum, [, ms]) => sum + Number(ms), 0);
    return { ours: whole - reference, reference, aim: { under: 1000 } };
  } finally {
    await program.end();
    rmSync(folder, { recursive: true, force: true });
  }
}
