import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { keepLettersFor, offerKeyboardWithLetters } from './written-ahead.ts';

let pressed: string[];

beforeEach(() => {
  document.body.innerHTML = '<button>Create new</button><input><iframe></iframe>';
  pressed = [];
  const frame = document.querySelector('iframe') as FrameTarget;
  frame.send = (channel, ...[sent]) => {
    if (channel === 'toolbar:action') pressed.push((sent as { value: string }).value);
  };
  setEditorFrame(frame);
  document.querySelector('button')!.focus();
});
afterEach(() => setEditorFrame(null));

test('what is written while a new page is on its way stands in it, in its order', async () => {
  let presses = 0;
  document.querySelector('button')!.onclick = () => presses++;
  const page = Promise.withResolvers<string>();
  void keepLettersFor(page.promise);
  await keepLettersFor(Promise.resolve(null));
  await userEvent.keyboard('Dear Ms{Backspace}r Haas');
  page.resolve('a.html');
  offerKeyboardWithLetters();
  await userEvent.keyboard(', ');
  expect(pressed.join('')).toBe('Dear Ms\br Haas, ');
  await expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
  expect(presses).toBe(0);
});

test('whoever turns to a field writes there', async () => {
  void keepLettersFor(Promise.resolve('a.html'));
  document.querySelector('input')!.focus();
  await userEvent.keyboard('harbour');
  offerKeyboardWithLetters();
  expect(document.querySelector('input')!.value).toBe('harbour');
  expect(document.activeElement?.tagName).toBe('INPUT');
});
