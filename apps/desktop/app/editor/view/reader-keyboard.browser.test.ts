import { afterEach, expect, test } from 'vitest';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { giveKeyboardToReader } from './keyboard-return.ts';

afterEach(() => {
  setEditorFrame(null);
  document.body.replaceChildren();
});

test.each([
  ['has the keyboard as soon as it is seen', false],
  ['leaves a field to whoever types in it', true],
])('a page that is read %s', async (_what, isTyping) => {
  const end = giveKeyboardToReader();
  const field = document.body.appendChild(document.createElement('input'));
  if (isTyping) field.focus();
  const frame = document.createElement('iframe') as unknown as FrameTarget;
  frame.style.visibility = 'hidden';
  document.body.append(frame);
  setEditorFrame(frame);
  await new Promise((done) => setTimeout(done, 150));
  frame.style.visibility = '';
  await new Promise((done) => setTimeout(done, 150));
  expect(document.activeElement).toBe(isTyping ? field : frame);
  end();
});
