// The words of a document: they are checked, looked up, translated and dictated.
import { readFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * The function exists on a window only after a recognition has been started there, so a scenario
 * has to begin the dictation before it calls this.
 */
declare global {
  interface Window {
    say(transcript: string, isFinal: boolean): void;
  }
}

const ESSAY = 'ada/Essays/Salt/index.html';

/**
 * One page serves all the scenarios of this file, and they build on each other: the sentence typed
 * at the end of the first is the one that the second writes on from. Their order matters, and none
 * can be run alone without its text.
 */
let service: SampleService;
let page: Page;
let frame: Frame;

beforeAll(async () => {
  service = await startSampleService();
  page = await service.open('ada', `/app/${ESSAY}`);
  // No speech can be had here: the scenario speaks in the browser's place.
  await page.addInitScript(() => {
    class Recognition {
      onresult?: (event: unknown) => void;
      start() {
        // An arrow function keeps the recognition as its "this", and the handler is looked up at
        // the moment of speaking. It may therefore be set after the start. A later start puts its
        // own function in place of this one.
        window.say = (transcript, isFinal) =>
          this.onresult?.({ resultIndex: 0, results: [Object.assign([{ transcript }], { isFinal })] });
      }
      stop() {}
      abort() {}
    }
    Object.assign(window, { SpeechRecognition: Recognition });
  });
  await page.reload();
  frame = await documentFrame(page);
});
afterAll(() => service?.end());

const saved = () => readFileSync(service.fileOf(ESSAY), 'utf8');
/**
 * Highlights made with the CSS API leave no elements in the page, so the underlined words are read
 * from the registry. A range turned into a string gives its text, and a highlight that is not
 * registered counts as an empty list.
 */
const underlined = (name = 'spell') =>
  frame.evaluate((mark) => [...(CSS.highlights.get(mark) ?? [])].map(String), `lx-proof-${name}`);

async function choose(name: string): Promise<void> {
  await page.getByTestId('bar-menu-tools').click();
  await page.getByTestId(`menu-tools.${name}`).click();
}

test('mistakes are gone through one by one, and writing goes on where the caret stood', async () => {
  await frame.getByText('Salt was once').click();
  // The caret is put at the very end here and not set again by the scenario, so the words typed
  // later prove that the check gave it back.
  await page.keyboard.press('Control+End');
  await choose('proofread');
  const panel = page.getByTestId('proof-panel');
  await page.getByTestId('proof-agree').click();
  await panel.getByText('1 of 9').waitFor();
  await expect.poll(() => underlined('current')).toEqual(['untill']);
  await page.getByTestId('proof-accept').click();
  await expect.poll(saved).toContain('poor until the barges');
  await page.getByTestId('proof-add-word').click();
  // Of nine mistakes one has been accepted and one added as a word, which leaves seven. The count
  // starts at one again.
  await panel.getByText('1 of 7').waitFor();
  await expect.poll(() => underlined()).toEqual(['wich', 'definately', 'wich']);
  await page.getByTestId('proof-ignore-all').click();
  // Nothing is clicked in the text first. The words have to arrive at the old caret while the
  // panel is still open, and again once it has been closed.
  await page.keyboard.type(' Yes');
  await panel.getByRole('button', { name: 'Close' }).click();
  await page.keyboard.type(' and no.');
  await expect.poll(saved).toContain('went to war. Yes and no.');
  await expect.poll(() => underlined()).toEqual([]);
});

test('by key alone, a check is begun, gone through and left', async () => {
  await page.keyboard.press('Alt+/');
  // Without this wait the first letters could land in the document instead of the search field.
  await page.locator('[data-testid="menu-search"]:focus-within').waitFor();
  await page.keyboard.type('proofread');
  await page.keyboard.press('Enter');
  // Enter works on whatever has the focus, so the presses below count as corrections only once the
  // button has it. The button must also keep it from one mistake to the next.
  await page.locator('[data-testid="proof-accept"]:focus').waitFor();
  for (let left = 5; left > 0; left--) await page.keyboard.press('Enter');
  await page.getByText('5 mistakes are corrected').waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('proof-panel').waitFor({ state: 'detached' });
  await page.keyboard.type(' So.');
  await expect.poll(saved).toContain('and no. So.');
});

test('what is typed is checked by itself once the person wants that, and mended at the place', async () => {
  await choose('spellcheck');
  await page.keyboard.type(' Tommorow we bake.');
  await expect.poll(() => underlined()).toEqual(['Tommorow']);
  // The click has to hit the word, but the text locator finds the block around it and a click
  // position counts from that element's corner. So the word's offset within the block is worked
  // out, plus a little to get inside: a word 300 to the right and 40 down is clicked at 320 and
  // 48.
  const position = await frame.evaluate(() => {
    const [word] = CSS.highlights.get('lx-proof-spell') as unknown as Set<Range>;
    const block = word!.startContainer.parentElement!.getBoundingClientRect();
    const { x, y } = word!.getBoundingClientRect();
    return { x: x - block.x + 20, y: y - block.y + 8 };
  });
  await frame.getByText('Tommorow').click({ position });
  await frame.getByRole('button', { name: 'Tomorrow' }).click();
  // The comma is typed without another click, so the caret must stand directly behind the mended
  // word.
  await page.keyboard.type(',');
  await expect.poll(saved).toContain('Tomorrow, we bake.');
  await page.keyboard.type(' teh');
  await expect.poll(() => underlined()).toEqual(['teh']);
  // The same menu entry switches the checking off again, and the underline of a word that is still
  // wrong has to go with it.
  await choose('spellcheck');
  await expect.poll(() => underlined()).toEqual([]);
});

test('a word is looked up, and the whole document is translated into a new one', async () => {
  await frame.getByText('Salt was once').dblclick({ position: { x: 10, y: 10 } });
  await choose('define');
  await page.getByTestId('definition-panel').getByText('White crystals').waitFor();
  // The original is kept as text so that it can be compared at the end: translating must not touch
  // it.
  const before = saved();
  await choose('translate');
  await page.getByTestId('translate-to').selectOption('fr');
  await page.getByTestId('translate').click();
  await page.getByRole('heading', { name: 'Salt (Français)' }).waitFor();
  const made = service.fileOf('ada/Essays/Salt (Français).html');
  const french = readFileSync(made, 'utf8');
  expect(french).toMatch(/<html[^>]* lang="fr"/);
  // The emphasis has to survive as an element, with the translated sentence going on behind it.
  expect(french).toMatch(/<em[^>]*>strong<\/em> et even/);
  expect(saved()).toBe(before);
});

test('what somebody says is written at the caret', async () => {
  frame = await documentFrame(page);
  await frame.locator('h1').click();
  await page.keyboard.press('End');
  await choose('dictate');
  await page.getByTestId('dictate').click();
  // This speaks in the main window, not in the document's frame, as each has a window object of
  // its own. A result that is not final has to show up in the bar.
  await page.evaluate(() => window.say('bonjour', false));
  await page.getByTestId('dictation-bar').getByText('bonjour').waitFor();
  // The spoken commands are French: "virgule" becomes a comma right behind the word, and "nouveau
  // paragraphe" starts a paragraph, whose first word then gets its capital.
  await page.evaluate(() => window.say('bonjour virgule Ada nouveau paragraphe tout va bien', true));
  await frame.getByText('Tout va bien').waitFor();
  await page.keyboard.type('!');
  await frame.getByText('Tout va bien!').waitFor();
  expect(await frame.locator('h1').innerText()).toMatch(/ bonjour, Ada$/);
});
