// Every rail, menu and dialog around an open page has names, roles and contrast, by day and by night, and the keyboard
// finds its way into it and out again.
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * The checker's source as text, to be evaluated inside the page. An ES module has no require of
 * its own, so one is made to find the package.
 */
const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');
const FAIR = '/app/harbour/Spring fair';
const PATIENT = { timeout: 20_000 };

let service: SampleService;
let page: Page;

beforeAll(async () => {
  service = await startSampleService();
}, 90_000);
afterAll(() => service?.end());

/**
 * Replaces the page that the helpers below work on, so a test calls this before any of them.
 */
async function open(address: string, person = 'ada'): Promise<void> {
  page = await service.open(person, address, { reducedMotion: 'reduce' });
}

/** What stands in frames is the page's own. A colour that is still changing is looked at again. */
async function expectReadable(selector: string): Promise<void> {
  await page.locator(selector).first().waitFor();
  // The source is evaluated only if the page does not have the checker yet; a newly loaded page
  // has lost it.
  await page.evaluate(`window.axe || ${AXE}`);
  // An expression for the page, as text. The selector goes in through JSON.stringify because it
  // may hold quotes itself. Findings become short lines with the rule, the element and the
  // message, so that a failed comparison with the empty list shows what is wrong.
  const faults = `axe.run(${JSON.stringify(selector)}, {
    iframes: false, preload: false, runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
    // A slide's thumbnail is a picture, whose words are no label.
    rules: { 'label-content-name-mismatch': { enabled: false } },
  }).then(({ violations }) => violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, any }) => id + ': ' + html.slice(0, 140) + ' ' + (any[0]?.message.slice(0, 140) ?? ''))))`;
  for (const colorScheme of ['dark', 'light'] as const) {
    await page.emulateMedia({ colorScheme });
    await expect
      .poll(() => page.evaluate(faults), { ...PATIENT, message: `${selector}, ${colorScheme}` })
      .toEqual([]);
  }
}

/**
 * focus-within holds for the element itself and for anything inside it, so a dialog counts as soon
 * as one of its fields has the keyboard.
 */
const hasKeyboard = (selector: string) => page.locator(`:is(${selector}):focus-within`).waitFor();

/** It has taken the keyboard, can be read, and goes with Escape. */
async function visit(selector: string): Promise<void> {
  await hasKeyboard(selector);
  await expectReadable(selector);
  await page.keyboard.press('Escape');
  await page.locator(selector).waitFor({ state: 'detached' });
  // When a focused element is removed, the browser falls back to the body. That would leave
  // someone at the keyboard nowhere, so a closed dialog has to hand the focus on.
  const isKeyboardSomewhere = () => page.evaluate('document.activeElement !== document.body');
  await expect.poll(isKeyboardSomewhere, { ...PATIENT, message: `after ${selector}` }).toBe(true);
  // Without this wait, a late message could give the keyboard back to the frame when the next menu
  // is already open.
  await frameHasHeardAll();
}

/** The frame takes the keyboard back when it is told to; messages arrive in their order. */
async function frameHasHeardAll(): Promise<void> {
  const shown = (await page.locator('iframe[src*="mode=edit"]').elementHandle())!;
  const frame = (await shown.contentFrame())!;
  // The promise is wrapped in an object on purpose. Returned bare, it would be awaited right here,
  // before the message that fulfils it has been sent.
  const heard = await frame.evaluateHandle(() => {
    const last = new Promise<void>((resolve) =>
      addEventListener('message', ({ data }) => data === 'last' && requestAnimationFrame(() => resolve())),
    );
    return { last };
  });
  // Sent from the surrounding page, as its other messages to the frame are, so it arrives after
  // those already on their way. The listener then lets one animation frame begin before it
  // answers.
  await shown.evaluate((element) => (element as HTMLIFrameElement).contentWindow!.postMessage('last', '*'));
  await heard.evaluate(({ last }) => last);
}

async function press(name: string | RegExp): Promise<void> {
  // Enter on the focused button and not a click, so these ways in are tried by keyboard.
  await page.getByRole('button', { name }).first().press('Enter');
}

async function runCommand(name: string): Promise<void> {
  await press('All commands');
  await hasKeyboard('[data-testid="menu-search"]');
  await page.keyboard.type(name);
  // Enter runs whatever is selected, so the wanted command has to be the selected one before the
  // key is pressed.
  await page.getByRole('option', { name, selected: true }).waitFor();
  await page.keyboard.press('Enter');
}

test('around a document', async () => {
  await open(`${FAIR}/Plan/index.html`);
  const frame = await documentFrame(page);
  await expectReadable('.lx-desk');
  await press('All commands');
  await visit('[data-testid="menu-search"]');
  await press('Look');
  await visit('.dp-menu');
  await page.locator('.tr-tab [aria-haspopup]').first().press('Enter');
  await visit('[role="menu"]');
  await page.getByTestId('zoom-level').press('Enter');
  await visit('.zm-menu');
  await frame.locator('h2').first().click({ button: 'right' });
  await visit('[data-testid="element-menu"]');
  // Two of the commands open the same panel. That works because visit waits until the panel is
  // gone before the next command is run.
  for (const [command, selector] of [
    ['Design and cover', '.dp-side'],
    ['Colours', '.dp-side'],
    ['File chip', '[data-testid="file-chip"]'],
    ['Place chip', '[data-testid="place-chip"]'],
    ['Placeholder chip', '[data-testid="placeholder-chip"]'],
    ['Find and replace', '[data-testid="find-bar"]'],
    ['Open a file', '[data-testid="quick-open"]'],
    ['Keyboard shortcuts', '[role="dialog"]'],
    ['Show the page’s source', '[data-testid="source-view"]'],
  ] as const) {
    await runCommand(command);
    await visit(selector);
  }
}, 300_000);

test('around a deck', async () => {
  await open(`${FAIR}/Pitch/index.html`);
  await page.frameLocator('iframe[src*="mode=edit"]').locator('[data-lxp-on-stage]').waitFor();
  await expectReadable('.lx-desk');
  // Shift+F10 is the keyboard's way to a context menu.
  await page.locator('[data-slide="0"]').press('Shift+F10');
  await visit('[role="menu"]');
  await press('New slide');
  await visit('[data-testid="layout-picker"]');
  await press('Slides from another presentation');
  await visit('[data-testid="deck-import"]');
  await page.getByTitle('Present from this slide').press('Enter');
  // Not a visit, because Escape here does not simply close something: the first one leads from
  // presenting to the preview, the second from there back to the slides.
  await expectReadable('.pd-bar');
  await page.keyboard.press('Escape');
  await expectReadable('[data-testid="preview-bar"]');
  await page.keyboard.press('Escape');
  await page.locator('[data-slide="1"]').waitFor();
}, 180_000);

test('in the place of a page', async () => {
  // Another person asks for a page in ada's folder and is shown a notice in its place, which has
  // to be as readable as the rest.
  await open('/app/ada/Reading list/index.html', 'ben');
  await expectReadable('[data-kind="noaccess"]');
});
