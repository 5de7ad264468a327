// Vyr in the workspace on this computer, with an engine and a model of the person's own. A scripted engine stands in for one
// where LX_DEVICE_ENGINE names none.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { completeDrawMarkup } from '../shared/draw/complete-markup.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { CLOSE, MID, OPEN } from '../shared/page/patch/patch-reply.ts';
import { documentFrame, keepDevice, type Program, startProgram } from './program.ts';

const ISSUE = { p: 2, original: 'recieved', suggestion: 'received', reason: 'i before e', kind: 'spelling' };
const MEANING = {
  partOfSpeech: 'noun',
  meaning: 'A wall beside the water.',
  example: 'The ferry tied up at the quay.',
};
const ANSWERS = [
  { in: 'Propose the one shape', answer: '{"none":false,"label":"Ship it","shape":"ellipse"}' },
  { in: 'You translate', answer: '[]'.padEnd(4000), msPerToken: 50 },
  { in: '<word>', answer: JSON.stringify({ word: 'quay', entries: [MEANING], synonyms: ['pier'] }) },
  { in: 'You proofread', answer: JSON.stringify({ issues: [ISSUE] }) },
  { in: 'Never mind', answer: patch('long', 'short').padEnd(4000), msPerToken: 50 },
  { in: 'Make the quay wide', answer: patch('quay is long', 'quay is wide') },
];

function patch(before: string, after: string): string {
  return [OPEN, before, MID, after, CLOSE].join('\n');
}

let folder: string;
let program: Program;
let page: Page;
let frame: Frame;
const asked: string[] = [];

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  const file = (name: string, text: string) => {
    writeFileSync(join(folder, name), text);
    return join(folder, name);
  };
  program = await startProgram('', {
    LX_DEVICE_ENGINE: fileURLToPath(
      new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
    ),
    LX_DEVICE_MODEL: file('model.gguf', 'GGUF'),
    LX_SCRIPTED_ANSWERS: file('answers.json', JSON.stringify(ANSWERS)),
  });
  const words = 'We recieved your letter. The quay is long.';
  writeFileSync(
    join(program.workspace, 'Letter.html'),
    blankDocumentHtml('Letter').replace(/<h1.*\n.*<\/p>/, `<h1>Harbour</h1>\n<p>${words}</p>`),
  );
  page = await program.open();
  await page.addInitScript(keepDevice);
  page.on('request', (request) => asked.push(new URL(request.url()).hostname));
  await page.goto(new URL('/app/~local/Letter.html', page.url()).href);
  frame = await documentFrame(page);
});
afterAll(async () => {
  await program?.end();
  rmSync(folder, { recursive: true, force: true });
});

const saved = () => readFileSync(join(program.workspace, 'Letter.html'), 'utf8');

async function choose(name: string): Promise<void> {
  await page.getByTestId('bar-menu-tools').click();
  await page.getByTestId(`menu-tools.${name}`).click();
}

async function lookUp(word: string): Promise<void> {
  await frame.evaluate((wanted) => {
    const text = document.querySelector('p')!.firstChild!;
    const at = text.textContent!.indexOf(wanted);
    getSelection()!.setBaseAndExtent(text, at, text, at + wanted.length);
  }, word);
  await choose('define');
}

test('mistakes are found and mended, a word is explained, and nothing leaves this computer', async () => {
  await frame.getByText('recieved').click();
  await choose('proofread');
  await page.getByTestId('proof-agree').click();
  await page.getByTestId('proof-accept').click();
  await expect.poll(saved).toContain('We received your letter');
  await page.getByTestId('proof-panel').getByTitle('Close').click();
  await lookUp('quay');
  await page.getByTestId('definition-panel').getByText('A wall beside the water.').waitFor();
  expect(asked.filter((host) => !/\.localhost$/.test(host))).toEqual([]);
});

test('a page is changed in its file, and stays as it is when the person presses Stop', async () => {
  const edit = (prompt: string) =>
    page.evaluate(async (wanted) => {
      const options = { stream: false, requestId: crypto.randomUUID() };
      const body = { pagePath: '~local/Letter.html', prompt: wanted };
      const { body: answer } = await window.device.request('/ai/page-edit-inline', body, options);
      return JSON.parse(answer!).jobId as string;
    }, prompt);
  const ask = (path: string, method = 'GET') =>
    page.evaluate(
      async (request) => (await fetch(`/api/v1/ai/page-edit-inline/${request.path}`, request)).json(),
      { path, method },
    );
  await edit('Make the quay wide');
  await expect.poll(saved).toContain('The quay is wide');
  const before = saved();
  const job = await edit('Never mind');
  await expect.poll(async () => (await ask(job)).status).toBe('running');
  await ask(`${job}/stop`, 'POST');
  await expect.poll(async () => (await ask(job)).status).toBe('stopped');
  expect(saved()).toBe(before);
});

test('in a drawing, the shape that could come next is shown beside the picked one', async () => {
  const shape = (name: string, left: number) =>
    `<div data-lx-shape="pill" style="left:${left}%;top:36%;width:18%;height:26%"><div data-lx-shape-text>${name}</div></div>`;
  const drawing = completeDrawMarkup(
    `<div data-lx-draw data-lx-visual="draw@v1">${shape('Build it', 6)}${shape('Test it', 36)}</div>`,
  );
  writeFileSync(
    join(program.workspace, 'Plan.html'),
    blankDocumentHtml('Plan').replace(
      /<h1.*\n.*<\/p>/,
      `<figure data-lx-object>${drawing}</figure><p>Below</p>`,
    ),
  );
  await page.goto(new URL('/app/~local/Plan.html', page.url()).href);
  frame = await documentFrame(page);
  await frame.getByText('Test it').dblclick();
  await frame.locator('#lx-draw-strip').waitFor();
  await frame.getByText('Test it').click();
  await frame.getByText('Ship it').waitFor();
});

test('what a page has asked ends when the person leaves it', async () => {
  const sessions = () =>
    [...program.printed().matchAll(/"event":"open","session":"([^"]+)"/g)].map(([, session]) => session);
  const before = sessions().length;
  await page.evaluate(() => {
    const options = { stream: false, requestId: crypto.randomUUID() };
    const body = { segments: [{ key: 'a', html: 'Salt' }], to: 'de' };
    void window.device.request('/ai/doc-tools/translate', body, options);
  });
  await expect.poll(() => sessions().length).toBe(before + 1);
  const own = sessions().at(-1);
  await page.reload();
  // What was stopped earlier may end only now.
  await expect.poll(program.printed).toContain(`"session":"${own}","status":"cancelled"`);
});

test('a killed program leaves no engine', async () => {
  const engine = enginePid();
  await program.kill();
  await expect.poll(() => isAlive(engine)).toBe(false);
});

function enginePid(): number {
  return JSON.parse(readFileSync(join(program.home, 'settings/ai-device/engine.pid'), 'utf8')).pid;
}

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return !readFileSync(`/proc/${pid}/stat`, 'utf8').includes(') Z ');
  } catch {
    return false;
  }
}
