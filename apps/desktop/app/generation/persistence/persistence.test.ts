/*
 * The text functions are called directly with tables of input and expected output, while the cases
 * that need the service or the tab's storage stub a global first. For the service, `serve` answers
 * by route and records what was asked, so a test can check the result together with the requests
 * that led to it. Several rows expect their input back unchanged: they guard against a clean-up
 * that takes away real content.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanGeneratedHtmlDoc, repairWikimediaUrls, stripTrailingProseFromCodeFile } from './clean-output.ts';
import { cancelCreateSessionTrace, ensureGatedGenPersistence } from './generation-marker.ts';
import { beginAiGen, readAiGenStart } from './generation-start.ts';
import { cleanIntentSummary } from './intent-summary.ts';
import { GEN_INTERRUPTED_MARKER, interruptedPage } from './interrupted-partial.ts';

// The stubs are global, so one that is left behind would answer for the next test.
afterEach(() => vi.unstubAllGlobals());

/** Answers by the last word of the route; gives the list of those asked. */
function serve(answers: Record<string, unknown>): string[] {
  // The list is handed out while still empty and fills as requests come in, so it must be read
  // after the call under test has been awaited.
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    // The query goes first, then all but the last segment: "x/y/marker?a=1" becomes "marker".
    const name = address.split('?')[0]!.split('/').at(-1)!;
    asked.push(name);
    // A route that the test didn't name gets a 404 with an empty object, which is how a row says
    // that the service has nothing there.
    return Response.json(answers[name] ?? {}, { status: name in answers ? 200 : 404 });
  });
  return asked;
}

// In a style sheet or script the talk goes only when it ends its line with a colon, and the indent
// of the code after it stays. A selector list broken over two lines and a numbered start before a
// tag are content, so these rows come back whole.
test.each([
  ['a.html', 'Sure!\n```html\n<!doctype html><p>a</p></html>\n```\nEnjoy', '<!doctype html><p>a</p></html>'],
  ['a.HTML', 'Here: <p>a</p>', '<p>a</p>'],
  ['a.html', '1. <p>a</p>', '1. <p>a</p>'],
  ['a.css', 'The styles:\n  p { top: 0 }', '  p { top: 0 }'],
  ['a.css', 'The styles: p { top: 0 }', 'The styles: p { top: 0 }'],
  ['a.js', 'The script:\n"use strict";', '"use strict";'],
  ['a.css', 'body,\nhtml { top: 0 }', 'body,\nhtml { top: 0 }'],
  ['a.js', 'a.b = 1;\nconst c = 2;', 'a.b = 1;\nconst c = 2;'],
  ['a.json', 'The data:\n// x', 'The data:\n// x'],
])('the talk before %s goes: %j', (name, reply, text) => {
  expect(cleanGeneratedHtmlDoc(reply, name)).toBe(text);
});

// The cut falls before the talk that leads to the fence, not at the first blank line: the gap
// between a() and b() stays. A fence that opens the file, one with code after it, and one in
// Markdown are left alone.
test.each([
  ['a.js', 'a();\n\nb();\n---\nUse it so:\n\n```\nx\n```', 'a();\n\nb();\n'],
  ['a.json', '{}\n\nLike this:\n```', '{}\n'],
  ['a.js', '```js\na();', '```js\na();'],
  ['a.js', 'a(`x\n```);\nb();', 'a(`x\n```);\nb();'],
  ['a.md', 'a\n\n```', 'a\n\n```'],
])('the talk after %s goes: %j', (name, content, text) => {
  expect(stripTrailingProseFromCodeFile(content, name)).toBe(text);
});

test('pictures of Wikimedia Commons are asked for by their names', () => {
  const at = 'https://upload.wikimedia.org/wikipedia/commons';
  const by = 'https://commons.wikimedia.org/wiki/Special:FilePath';
  // The width moves from the "640px-" in front of the name into the query. An original has no
  // width to carry over, and the PDF keeps its address.
  expect(
    repairWikimediaUrls(`"${at}/thumb/a/ab/Q.JPG/640px-Q.JPG" "${at}/0/0f/R.png" "${at}/0/0f/S.pdf"`),
  ).toBe(`"${by}/Q.JPG?width=640" "${by}/R.png" "${at}/0/0f/S.pdf"`);
  // The name has brackets of its own, so the match may not stop at the first ")", nor take in the
  // one that closes url().
  const style = (address: string) => `url(${address});color:red`;
  expect(repairWikimediaUrls(style(`${at}/thumb/a/ab/Q_(1).jpg/64px-Q_(1).jpg`))).toBe(
    style(`${by}/Q_(1).jpg?width=64`),
  );
});

test('a page that is made again counts from then on', () => {
  // An unknown key gives null, as in the browser's own storage, so the first write starts from an
  // empty record.
  const kept = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  });
  // The second start replaces 1000 with 2000. The start of b.html then rewrites the whole record,
  // and that of a.html must survive it.
  for (const at of [1000, 2000]) beginAiGen('ws/a.html', at);
  beginAiGen('ws/b.html', 3000);
  expect(readAiGenStart('ws/a.html')).toBe(2000);
});

test.each([
  ['<html><body><div data-ai-streaming-banner hidden></div><p>a</p><script>if (', '<html><body><p>a</p>'],
  ['Here:\n<html><body><p>a</p><img alt="b', '<html><body><p>a</p>'],
])('a stopped page is marked once, and can be opened: %j', (partial, kept) => {
  expect(interruptedPage(partial)).toBe(`${kept}\n${GEN_INTERRUPTED_MARKER}`);
  // The result is put through once more: its marker is found, so no second one is added.
  expect(interruptedPage(interruptedPage(partial))).toBe(interruptedPage(partial));
});

// The line break and indent inside the wish become one space. Of 250 letters 197 stay, plus the
// ellipsis. With nothing after "User request:", the first line of the prompt is the answer.
test.each([
  ['Context.\nUser request: A plan\n  for May\n Build it as a deck', 'A plan for May'],
  ['a'.repeat(250), `${'a'.repeat(197)}…`],
  ['User request: \n', 'User request:'],
])('the intent of %j', (prompt, intent) => {
  expect(cleanIntentSummary(prompt)).toBe(intent);
});

// A marker that is done ends the matter without a save. Otherwise the reply is saved, and only a
// success of exactly true counts, so "yes" doesn't. A blank reply is never sent.
test.each([
  [{ marker: { status: 'done' } }, 'page', true, ['marker']],
  [{ save: { success: true } }, 'page', true, ['marker', 'save']],
  [{ save: { success: 'yes' } }, 'page', false, ['marker', 'save']],
  [{ save: { success: true } }, ' \n', false, ['marker']],
])('with %j, the service has written %j: %s', async (answers, reply, isWritten, routes) => {
  const asked = serve(answers);
  expect(await ensureGatedGenPersistence('call', 'w/a', { folderPath: 'w/a' }, reply)).toBe(isWritten);
  expect(asked).toEqual(routes);
});

test('only an id of a create session is cancelled', async () => {
  // Every route answers 404, yet its last word is still recorded, so the single "cancel" stands
  // for one accepted id out of three.
  const asked = serve({});
  await Promise.all(['abc', 'ABCDEF', '../abcdef'].map(cancelCreateSessionTrace));
  expect(asked).toEqual(['cancel']);
});
