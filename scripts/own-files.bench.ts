// 100,000 files of a person's own in the running program: how long it takes from the last letter to the painted row, by name
// and by a word that stands only in the file, while the files are being read. And how long the main process did nothing else
// meanwhile.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright-core';
import { startProgram } from '../e2e/program.ts';
import { ROOT } from './folders.ts';

const FILES = 100_000;
const FOLDERS = 500;
const WORDS = ['Letter', 'Report', 'Plan', 'Minutes', 'Budget', 'Trip', 'Lease', 'Offer'];
/** Enough to be read for as long as is measured. */
const TEXTS = 30_000;
const ROUNDS = 9;

interface Played {
  names: number;
  byName: number;
  byWords: number;
  held: number;
}

let played: Promise<Played> | undefined;
const measure = (name: string, of: keyof Played, under: number) => ({
  name: `100,000 own files, ${name}, ms`,
  async run() {
    played ??= play();
    return { ours: (await played)[of], reference: under, aim: { under } };
  },
});

export const measures = [
  measure('until the names of a new folder are found', 'names', 10_000),
  measure('from the key to rows found by name', 'byName', 100),
  measure('from the key to rows found by words', 'byWords', 200),
  measure('longest stretch in the main process', 'held', 50),
];

async function play(): Promise<Played> {
  const home = mkdtempSync(join(tmpdir(), 'lx-home-'));
  fill(join(home, 'Documents'));
  const preload = `--import=${pathToFileURL(join(ROOT, 'scripts/loop-holds.ts')).href}`;
  const program = await startProgram('', { HOME: home, NODE_OPTIONS: preload });
  try {
    const page = await program.open();
    await page.getByRole('button', { name: 'Tiravel' }).first().click();
    await page.getByTestId('teammate').waitFor();
    await page.keyboard.press('Control+k');
    const added = performance.now();
    await page
      .getByTestId('summon')
      .getByTestId('summon-folders')
      .getByRole('button', { name: 'Documents' })
      .click();
    await found(page, 'zanzibar', FILES - 1);
    const names = Math.round(performance.now() - added);
    // The texts of the newest are read by then.
    await found(page, 'wombat2', FILES - 101);
    const byName: number[] = [];
    const byWords: number[] = [];
    const before = program.printed().length;
    for (let round = 0; round < ROUNDS; round++) {
      byName.push(await timeOf(page, `budget 1${round}4`));
      byWords.push(await timeOf(page, `wombat${round % 3}`));
    }
    const holds = [
      ...program
        .printed()
        .slice(before)
        .matchAll(/\[held\] (\d+)/g),
    ].map(([, ms]) => Number(ms));
    return { names, byName: middle(byName), byWords: middle(byWords), held: Math.max(0, ...holds) };
  } finally {
    await program.end();
    rmSync(home, { recursive: true, force: true });
  }
}

function fill(documents: string): void {
  for (let folder = 0; folder < FOLDERS; folder++)
    mkdirSync(join(documents, `Folder ${folder}`), { recursive: true });
  for (let n = 0; n < FILES; n++) {
    const name =
      n === FILES - 1
        ? `zanzibar${n}.txt`
        : `${WORDS[n % WORDS.length]} ${n}.${n < FILES - TEXTS ? 'jpg' : 'txt'}`;
    const text = n < FILES - TEXTS ? '' : textOf(n);
    writeFileSync(join(documents, `Folder ${n % FOLDERS}`, name), text);
  }
}

/** 1,100 words, and a rare one now and then. */
function textOf(n: number): string {
  const words = Array.from({ length: 1100 }, (_, at) => `${WORDS[(n + at) % WORDS.length]}${(n * at) % 4000}`);
  return `${words.join(' ')}${n % 50 === 49 ? ` wombat${n % 3}` : ''}`;
}

async function found(page: Page, text: string, number: number): Promise<void> {
  const input = page.getByTestId('summon-input');
  await input.fill(text);
  await page.getByRole('option', { name: String(number) }).waitFor({ timeout: 300_000 });
}

/** Of the last letter, with which the rows change: the others have been answered by then. */
async function timeOf(page: Page, text: string): Promise<number> {
  await page.getByTestId('summon-input').fill('');
  await page.keyboard.type(text.slice(0, -1));
  await page.waitForTimeout(700);
  // The key must not be there before whoever waits for it.
  await page.evaluate(`void (window.painted = new Promise((resolve, reject) => {
    setTimeout(() => reject(new Error('no other rows')), 10_000);
    addEventListener('keydown', ({ timeStamp }) => {
      const rows = () => [...document.querySelectorAll('.sm-found [role=option]')].map((row) => row.dataset.ref).join();
      const before = rows();
      const look = () => (rows() !== before ? setTimeout(() => resolve(performance.now() - timeStamp)) : requestAnimationFrame(look));
      requestAnimationFrame(look);
    }, { once: true, capture: true });
  }))`);
  await page.keyboard.press(text.at(-1)!);
  return page.evaluate('painted') as Promise<number>;
}

function middle(times: number[]): number {
  return Math.round(times.sort((a, b) => a - b)[times.length >> 1]!);
}
