// The page that somebody only reads is scrolled by key without a press in it first.
import { afterEach, expect, test, vi } from 'vitest';
import { createDocumentFrames, type DocumentFrames } from '../frame/document-frames.ts';
import { editorFrame } from '../frame/frame-target.ts';
import { giveKeyboardToReader } from './keyboard-return.ts';

let frames: DocumentFrames | undefined;
let end: (() => void) | undefined;

afterEach(() => {
  // Optional calls, since a test that fails early may have set neither.
  end?.();
  frames?.close();
  document.body.replaceChildren();
});

test.each([
  ['has the keyboard as soon as it is seen', false],
  ['leaves a field to whoever types in it', true],
])('a page that is read %s', async (_what, isTyping) => {
  end = giveKeyboardToReader();
  // The field stands in both rows, but only the second gives it the keyboard, and before the page
  // is shown.
  const field = document.body.appendChild(document.createElement('input'));
  if (isTyping) field.focus();
  const shown = vi.fn();
  const holder = document.body.appendChild(document.createElement('div'));
  frames = createDocumentFrames(holder, { ready() {}, loaded() {}, message() {}, shown });
  frames.show('data:text/html,<p>Read me', 'A page', true);
  // Showing the page moves nothing yet: right after the call the keyboard is still in the field or
  // on the body.
  expect(document.activeElement).toBe(isTyping ? field : document.body);
  await vi.waitFor(() => expect(shown).toHaveBeenCalled());
  // The page may take the keyboard only from the body, once `shown` has been called; a focused
  // field keeps it.
  expect(document.activeElement).toBe(isTyping ? field : editorFrame());
});
