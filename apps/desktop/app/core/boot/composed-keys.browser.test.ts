/*
 * Sends made-up keydowns to an input and notes which ones get past the capturing listener on the
 * window.
 */
import { expect, onTestFinished, test } from 'vitest';
import { installComposedKeys } from './composed-keys.ts';

test('while a word is composed, no field hears its keys, also where the browser tells the last one afterwards', () => {
  installComposedKeys();
  const heard: string[] = [];
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  field.addEventListener('keydown', ({ key, isComposing }) => heard.push(`${key} ${isComposing}`));
  const press = (more: KeyboardEventInit) =>
    field.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, ...more }));
  press({ key: 'Escape', isComposing: true });
  // Safari's late key: `isComposing` is false, and only key code 229 tells that it belongs to the
  // word.
  press({ key: 'Enter', keyCode: 229 });
  press({ key: 's', isComposing: true, ctrlKey: true });
  press({ key: 'Enter', keyCode: 13 });
  expect(heard).toEqual(['s true', 'Enter false']);
});
