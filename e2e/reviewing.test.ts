// A document is gone over by several people: words are found and replaced, changes suggested and accepted, and it is signed.

import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { buildSignatureBlockWith } from '../shared/documents/signature-line.ts';
import type { DocUiMessage, SignatureSheetRequest } from '../shared/frame/doc-ui-message.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

let program: Program;
let page: Page;
/**
 * The tests share this state and run in order, each going on with the text that the last one left.
 * A reload gives the window a new frame, so this must be set again after each one, or later steps
 * would act on a frame that is gone.
 */
let frame: Frame;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  await page.getByTestId('first-page').click();
  frame = await documentFrame(page);
  // Each line break is typed as Enter, which gives a heading and two paragraphs.
  await page.keyboard.type('Agreement\nThe tenant pays the rent.\nThe tenant cleans.');
}, 60_000);
afterAll(() => program.end());

const savedPath = () => join(program.workspace, globSync('*/*.html', { cwd: program.workspace })[0]!);
const saved = (): string => readFileSync(savedPath(), 'utf8');

/** Sends what the shell's bars and panels send, until those panels are there. */
function command(name: string, value: unknown): Promise<void> {
  // A string goes as it is, such as the markup of a signature line, and anything else as JSON,
  // such as the signature itself.
  const action = { command: name, value: typeof value === 'string' ? value : JSON.stringify(value) };
  return page.evaluate((args) => {
    const shown = document.querySelector<HTMLIFrameElement>('iframe[src*="mode=edit"]')!;
    shown.contentWindow!.postMessage({ type: 'veskarune-ipc', channel: 'toolbar:action', args: [args] }, '*');
  }, action);
}

async function fromMenus(words: string): Promise<void> {
  await page.keyboard.press('Alt+/');
  const search = page.getByTestId('menu-search');
  // Keys typed before the search has the focus would end up in the document.
  await page.locator('[data-testid="menu-search"]:focus-within').waitFor();
  await page.keyboard.type(words);
  await page.keyboard.press('Enter');
  // The next keys are meant for the document again, so the menu must be gone first.
  await search.waitFor({ state: 'detached' });
}

/** The next message of the document's tools that has this field, with the words in it. */
function heard(field: keyof DocUiMessage, words = ''): Promise<DocUiMessage> {
  // Begin this before the act that causes the message and await it afterwards, since messages that
  // came earlier aren't kept. The listener stays, but once the promise is resolved, further
  // messages change nothing.
  return page.evaluate(
    ([name, told]) =>
      new Promise<DocUiMessage>((resolve) =>
        addEventListener('message', ({ data }) => {
          // Messages of other channels, and those where the field is missing or null, are passed
          // over. With no words given, the first one that has the field will do.
          const found = data?.channel === 'doc:ui' && data.args[0][name];
          if (found && JSON.stringify(found).includes(told)) resolve(data.args[0]);
        }),
      ),
    [field, words] as const,
  );
}

test('words are replaced and come back with one undo, and the file never holds a mark', async () => {
  await frame.getByText('pays the rent').click();
  await page.keyboard.press('Control+f');
  const bar = page.getByTestId('find-bar');
  await bar.getByLabel('Find in the page').last().fill('tenant');
  await expect.poll(() => bar.getByRole('status').textContent()).toBe('1 of 2');
  // The marks are in the live document while the search is open, which is why the file is checked
  // for them after the next edit.
  expect(await frame.locator('mark').count()).toBe(2);
  await frame.getByText('cleans').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Always.');
  await expect.poll(saved).toContain('The tenant cleans. Always.');
  expect(saved()).not.toContain('<mark');

  // The search is widened by "The", so that replacing gives "Ann pays the rent." and not "The Ann
  // pays the rent."
  await bar.getByLabel('Find in the page').last().fill('The tenant');
  await bar.getByRole('button', { name: 'Replace', exact: true }).click();
  await bar.getByLabel('Replace with').fill('Ann');
  await bar.getByRole('button', { name: 'Replace all' }).click();
  await expect.poll(saved).toMatch(/Ann pays the rent\.[\s\S]*Ann cleans\./);
  await page.keyboard.press('Escape');
  // Two places were replaced, and a single undo must bring back both.
  await page.keyboard.press('Control+z');
  await expect.poll(saved).toMatch(/The tenant pays the rent\.[\s\S]*The tenant cleans\./);
  expect(saved()).not.toContain('<mark');
});

test('a word typed over while suggesting is one suggestion, and accepting it is one step', async () => {
  await fromMenus('suggest changes');
  // The frame loads anew, and must be told again.
  await frame.goto(frame.url());
  frame = await documentFrame(page);
  // So near the left edge, the double click selects the first word, "The", which the typing then
  // replaces.
  await frame.getByText('pays the rent').dblclick({ position: { x: 2, y: 6 } });
  // On a busy machine, the first letters are told of by themselves.
  const listed = heard('suggestions', 'Our');
  await page.keyboard.type('Our');
  const { suggestions } = await listed;
  // The list must have exactly this one entry: three typed letters and a removed word may not
  // count as several suggestions.
  expect(suggestions).toMatchObject([{ kind: 'replace', text: 'Our', replaced: 'The' }]);
  // Until somebody decides, the file keeps both the old word and the new one.
  await expect.poll(saved).toMatch(/<del [^>]*>The<\/del><ins [^>]*>Our<\/ins>/);

  await page.getByRole('button', { name: 'Suggesting', pressed: true }).click();
  await page.getByTestId('suggesting').waitFor({ state: 'detached' });
  await fromMenus('accept all');
  await expect.poll(() => frame.getByText('Our tenant pays').count()).toBe(1);
  // The click brings the keyboard back from the menu into the text, so that undo reaches the
  // document.
  await frame.getByText('Our tenant pays').click();
  await page.keyboard.press('Control+z');
  // The undo must bring back the suggestion itself, not the text from before it.
  await expect.poll(() => frame.locator('ins').count()).toBe(1);
  await page.keyboard.press('Control+Shift+z');
  await expect.poll(saved).toContain('Our tenant pays the rent.');
});

test('a signed line is still the one that was signed when the page is opened again', async () => {
  await frame.getByText('cleans').click();
  await command('insertGeneratedBlock', signatureLine('Tenant'));
  // Opens the sheet by a click on the line, returns the request that the document sent for it, and
  // closes the sheet without signing. It serves as a probe: its fingerprint tells how the document
  // stands at that moment.
  const ask = async (): Promise<SignatureSheetRequest> => {
    const asked = heard('signature');
    await frame.locator('figure[data-lx-signature]').click();
    const { signature } = await asked;
    const sheet = page.getByRole('dialog');
    await sheet.waitFor();
    // The keyboard follows into the sheet with the next picture.
    await expect.poll(() => sheet.evaluate((el) => el.contains(document.activeElement))).toBe(true);
    await page.keyboard.press('Escape');
    await sheet.waitFor({ state: 'detached' });
    return signature!;
  };
  const { selector, fingerprint } = await ask();
  // Signs without drawing, by sending the command directly with the fingerprint just heard, so the
  // signature is tied to exactly this text.
  await command('applySignature', {
    selector,
    id: 'record-1',
    signedAt: '2026-05-04T10:00:00.000Z',
    method: 'draw',
    documentSha256: fingerprint,
    name: 'Ann Lee',
    paths: ['M10 80 Q60 10 110 60 L200 30'],
  });
  await expect.poll(saved).toContain('Ann Lee');
  await page.reload();
  frame = await documentFrame(page);
  const opened = await ask();
  // The fingerprint kept with the signature and the one worked out anew must both equal the first,
  // so saving and reloading alone may not make the page look changed.
  expect(opened).toMatchObject({ id: 'record-1', name: 'Ann Lee', savedFingerprint: fingerprint, fingerprint });
  // Somebody writes a clause into the file, as if the editor had drawn it there, or where no script reads it.
  const signed = saved();
  for (const clause of [
    '<p data-veskarune-overlay="x">He also pays 50.</p>',
    '<div><template shadowrootmode="closed">He also pays 50.</template></div>',
  ]) {
    // The "$&" puts the matched text back, so the clause lands just before the signature. Each
    // round starts from the signed file, so the clauses are tried one at a time.
    writeFileSync(savedPath(), signed.replace('<figure', `${clause}$&`));
    await page.reload();
    frame = await documentFrame(page);
    expect((await ask()).fingerprint).not.toBe(fingerprint);
  }
  // With the signed file back in place the old fingerprint must return: it depends on what the
  // page holds, not on how often it was written.
  writeFileSync(savedPath(), signed);
  await page.reload();
  frame = await documentFrame(page);
  expect((await ask()).fingerprint).toBe(fingerprint);
  await frame.getByText('cleans').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Never.');
  // An edit in the open window must count too, without a reload.
  expect((await ask()).fingerprint).not.toBe(fingerprint);
});

/** The markup of a line, as a panel of the shell sends it. */
function signatureLine(role: string): string {
  // The builder makes its elements only through the functions passed in. Here they work on plain
  // objects that gather text, so no DOM is needed in the test's process.
  const line = buildSignatureBlockWith(
    {
      createElement: (tag) => ({ tag, attributes: '', inside: '' }),
      setAttribute: (el, name, value) => {
        // Each attribute brings its own leading space, which is why "markup" puts none after the
        // tag name.
        el.attributes += ` ${name}="${value}"`;
      },
      setText: (el, text) => {
        el.inside = text;
      },
      append: (parent, ...children) => {
        // Children become text at this moment, so a child must be finished before it is appended:
        // what is set on it later wouldn't show up in the parent.
        parent.inside += children.map(markup).join('');
      },
    },
    role,
    'Signature',
  );
  return markup(line);
}

function markup({ tag, attributes, inside }: { tag: string; attributes: string; inside: string }): string {
  return `<${tag}${attributes}>${inside}</${tag}>`;
}
