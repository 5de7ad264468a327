import { beforeAll, beforeEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { startEditing } from '../../editing/start-editing.ts';
import { replaceHost } from '../frame/host-link.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { installNewContent } from './new-content.ts';

interface InputMethod {
  send(
    method: 'Input.imeSetComposition',
    at: { text: string; selectionStart: number; selectionEnd: number },
  ): Promise<void>;
  send(method: 'Input.insertText', at: { text: string }): Promise<void>;
}

let tell: (channel: string, args: unknown[]) => void;
let shown = '';
let seq = 0;

beforeAll(() => {
  beginFrame();
  startEditing();
  installNewContent();
  tell = replaceHost(() => {});
});

const page = (line: string, other: string) =>
  `<article data-lumivex-ele-id="doc" data-lx-doc><section data-lumivex-ele-id="tab" data-lx-doc-tab><p data-lumivex-ele-id="a">${line}</p><p data-lumivex-ele-id="b">${other}</p></section></article>`;
const lines = () => [...document.querySelectorAll('p')].map((p) => p.textContent);

/** Ben's page as it is now. Whatever Ada writes meanwhile, the shell drops, as it has sent a newer one. */
function arrive(line: string, other: string): void {
  const html = `<body>${page(line, other)}</body>`;
  tell('set-content', [html, { seq: ++seq, toBefore: computeMinimalEdit(html, shown) }]);
  shown = html;
}

async function compose(text: string): Promise<void> {
  const at = { text, selectionStart: text.length, selectionEnd: text.length };
  await (cdp() as unknown as InputMethod).send('Input.imeSetComposition', at);
}

beforeEach(() => {
  stopTextEditing();
  document.body.innerHTML = page('and the end', 'other');
  shown = `<body>${page('and the end', 'other')}</body>`;
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  startTextEditing(tab);
  tab.focus();
  getSelection()!.collapse(tab.querySelector('p')!.firstChild, 'and the '.length);
});

test('a colleague’s letters in the paragraph come once the word is chosen, and others at once', async () => {
  await compose('w');
  arrive('and the end', 'other one');
  expect(lines()).toEqual(['and the wend', 'other one']);
  await compose('wa');
  arrive('X and the end', 'other one');
  await compose('wat');
  arrive('X and the end', 'other one two');
  expect(lines()).toEqual(['and the watend', 'other one']);
  await compose('water');
  await (cdp() as unknown as InputMethod).send('Input.insertText', { text: 'water' });
  expect(lines()).toEqual(['X and the waterend', 'other one two']);
  await userEvent.keyboard(' ');
  expect(lines()).toEqual(['X and the water end', 'other one two']);
});

test('whoever asks for all that was typed gets the open word, and typing goes on behind it', async () => {
  await compose('wat');
  arrive('X and the end', 'other');
  tell('typing:flush', [{ id: '1' }]);
  expect(lines()).toEqual(['X and the watend', 'other']);
  await userEvent.keyboard('er ');
  expect(lines()).toEqual(['X and the water end', 'other']);
});
