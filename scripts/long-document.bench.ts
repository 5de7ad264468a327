// What a person waits for in a document of 10,000 paragraphs: from a key to the picture with its letter, in the built
// program, against the same paragraphs as a plain editable page.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { documentFrame, startProgram } from '../e2e/program.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';

const PARAGRAPHS = 10_000;
const KEYS = 31;
/** One clock for the frames and this process. */
const NOW = '(performance.timeOrigin + performance.now())';

export const measures = [
  { name: 'a key in a document of 10,000 paragraphs, to its painted letter, ms', run: keyToPicture },
];

async function keyToPicture() {
  const program = await startProgram();
  try {
    const words =
      'The quick brown fox jumps over the lazy dog and runs on through the long grass by the river. ';
    const text = Array.from({ length: PARAGRAPHS }, (_, i) => `<p>${i} ${words.repeat(2)}</p>`).join('\n');
    const html = blankDocumentHtml('Long').replace(/<h1.*\n.*<\/p>/, text);
    mkdirSync(join(program.workspace, 'Notes'), { recursive: true });
    writeFileSync(join(program.workspace, 'Notes', 'Long.html'), html);
    const page = await program.open();
    await page.goto(`${new URL(page.url()).origin}/app/~local/Notes/Long.html`);
    const frame = await documentFrame(page);
    const ours = await waitForLetters(page, frame);

    const styles = await frame.locator('link[href*="/doc/"]').evaluate((link: HTMLLinkElement) => link.href);
    await page.close();
    const plain = await program.open();
    await plain.goto(styles);
    await plain.setContent(html);
    await plain.locator('[data-lx-doc-tab]').evaluate((tab: HTMLElement) => {
      tab.contentEditable = 'true';
    });
    return { ours, reference: await waitForLetters(plain, plain.mainFrame()), aim: { times: 2 / 3 } };
  } finally {
    await program.end();
  }
}

/** Types in the middle of the text. */
async function waitForLetters(page: Page, frame: Frame): Promise<number> {
  const line = frame.locator('[data-lx-doc-tab] > p').nth(PARAGRAPHS / 2);
  await line.scrollIntoViewIfNeeded();
  await line.click();
  await page.waitForTimeout(2000);
  await frame.evaluate(`shown = []; new MutationObserver(() => requestAnimationFrame(() => {
    const painted = new MessageChannel();
    painted.port1.onmessage = () => shown.push(${NOW});
    painted.port2.postMessage(0);
  })).observe(document.querySelector('[data-lx-doc-tab]'), { subtree: true, characterData: true })`);
  const waits: number[] = [];
  for (let key = 0; key < KEYS; key++) {
    const pressed = performance.timeOrigin + performance.now();
    await page.keyboard.type('x');
    await frame.waitForFunction(`shown.length > ${key}`, undefined, { polling: 5 });
    waits.push(Number(await frame.evaluate(`shown[${key}]`)) - pressed);
    await page.waitForTimeout(60);
  }
  return waits.toSorted((a, b) => a - b)[KEYS >> 1]!;
}
