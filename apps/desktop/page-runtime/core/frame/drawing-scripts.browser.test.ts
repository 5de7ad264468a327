/*
 * Checks which scripts make a page count as drawing itself, first with scripts standing in the
 * document, then with one that only the file still has. Both the document and the flag set by
 * noteScripts outlast a test, so each test clears up behind itself.
 */
import { afterEach, expect, test } from 'vitest';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { drawsItself, noteScripts } from './drawing-scripts.ts';

// What the test runner has put there isn't the page's.
const runners = [...document.scripts];
// Left in place, the runner's own programs would make the answers true throughout.
for (const script of runners) script.remove();
afterEach(() => document.querySelector('script')?.remove());

test.each([
  ['a program', true, {}],
  ['a module', true, { type: 'module' }],
  ['a program with its type in capitals', true, { type: 'Text/JavaScript' }],
  ['a script from elsewhere', true, { src: 'data:,' }],
  ['data for search engines', false, { type: 'application/ld+json' }],
  ['a template', false, { type: 'text/x-template' }],
  ['the recorder', false, { src: '/static/lx-audio-runtime.js' }],
  ['the player of an explainer', false, { src: '/static/motion/lx-motion.js' }],
  ['the booking card', false, { src: '/static/profile-card-booking.js' }],
])('%s: that the page draws itself is %s', (_, draws, attributes) => {
  const script = document.createElement('script');
  for (const [name, value] of Object.entries(attributes)) script.setAttribute(name, value);
  document.body.append(script);
  expect(drawsItself()).toBe(draws);
});

test.each([
  ['a program', true, '<script>draw(); document.currentScript.remove()</script>'],
  ['data', false, '<script type="application/json">{}</script>'],
])('%s that is there no more has drawn: %s', (_, draws, script) => {
  // The file has one program and the document none; 1 > 0 means one has gone.
  noteScripts(parsePage(script));
  expect(drawsItself()).toBe(draws);
  // An empty file gives 0 > 0, which resets the flag.
  noteScripts(parsePage(''));
});
