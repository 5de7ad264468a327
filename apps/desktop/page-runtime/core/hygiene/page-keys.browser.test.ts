/*
 * Types real keys into a page with a paragraph being edited, a plain `div` and an input, and
 * collects in `heard` what the page's listeners are told.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { provideTextEditing } from '../neighbours/text-editing.ts';
import { installPageKeys } from './page-keys.ts';

test('the page hears the keys that use it, and none of those with which somebody writes in it', async () => {
  installPageKeys();
  document.body.innerHTML = '<p contenteditable="true"></p><div tabindex="0"></div><input>';
  const [text, div, field] = [...document.body.children] as [HTMLElement, HTMLElement, HTMLInputElement];
  provideTextEditing({ editingElement: () => text });
  const heard: string[] = [];
  const turnSlide = (event: KeyboardEvent) => {
    heard.push(`${event.key} in ${(event.target as Element).localName}`);
    event.preventDefault();
  };
  document.addEventListener('keydown', turnSlide);
  document.onkeydown = turnSlide;
  document.body.addEventListener('keypress', { handleEvent: turnSlide as EventListener });
  text.focus();
  await userEvent.keyboard('a /b');
  // `turnSlide` cancels what it hears, so a key that got through would also be missing from the
  // text.
  expect([text.textContent?.replace('\u00a0', ' '), heard]).toEqual(['a /b', []]);
  div.focus();
  await userEvent.keyboard('x');
  field.focus();
  await userEvent.keyboard('y');
  // Twice for each key, from the `keydown` listener and from `onkeydown`. They cancel it, so no
  // `keypress` follows.
  expect(heard).toEqual(['x in div', 'x in div', 'y in input', 'y in input']);
  expect(document.onkeydown).toBe(turnSlide);

  document.removeEventListener('keydown', turnSlide);
  document.onkeydown = null;
  await userEvent.keyboard('z');
  // With both gone nothing cancels the key, and `keypress` reaches the `handleEvent` object once.
  expect(heard.slice(4)).toEqual(['z in input']);
});
