/** Whatever words, slides and boxes hold that come from elsewhere: none of it runs, neither at once nor in the saved page. */
import { beforeAll, describe, expect, test } from 'vitest';
import { installBoxClipboard } from '../../canvas/deck/box-clipboard.ts';
import { installDeckOperations } from '../../canvas/deck-operations.ts';
import { refreshDeckShell } from '../../canvas/deck-shell.ts';
import { readConnector, renderConnector } from '../../canvas/lines/connector-box.ts';
import { installRangeEdits } from '../../core/ai-edits/range-edit.ts';
import { setDeckShellOn } from '../../core/frame/frame-state.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';
import { paste } from './test-clipboard.ts';

// Brings each piece of foreign markup into a page by each road and checks it twice: in the live
// document right after, and in the saved markup when a fresh frame opens it. The second look is
// needed because markup can be read differently the second time. What would run is found by
// examining elements and attributes, so no test waits for an event to fire. The operations are
// installed once, while each road opens a page of its own.
beforeAll(() => {
  openPage('');
  installBoxClipboard();
  installDeckOperations();
  installRangeEdits();
});

/**
 * Claims to be handlers that the editor has put aside. Pasted markup can carry the attribute too,
 * and it must not turn into real events, in the page or on saving.
 */
const HANDLERS = `data-lxp-handlers='{"onclick":"a()","onerror":"a()"}'`;
/**
 * The ampersand goes first; otherwise the one in &quot; would be escaped again, and a quote would
 * end up as &amp;quot;.
 */
const AS_TEXT = (markup: string) => markup.replaceAll('&', '&amp;').replaceAll('"', '&quot;');

/**
 * Each piece holds an x as text, by which the test sees that it has arrived. Some are harmless on
 * first reading: the noscript and the style hold mere text until they are read under other rules,
 * and the colour matters only once a line is drawn from it.
 */
const FOREIGN: Record<string, string> = {
  'an event': '<b onclick="a()">x</b><img src="x" onerror="a()">',
  'an event that the editor seems to have taken off': `<b ${HANDLERS}>x</b>`,
  'markup that a cell seems to hold': `<span data-lxp-entering="${AS_TEXT(`<b ${HANDLERS}>x</b><img src="x" onerror="a()">`)}">x</span>`,
  'the address that a frame seems to have had': '<iframe data-lxp-authored-src="javascript:a()"></iframe>x',
  'the address that a link gets': `<svg viewBox="0 0 9 9"><a><animate attributeName="href" values="#;javascript:a()"/><text>x</text></a></svg>`,
  'the older address that a link gets': `<svg viewBox="0 0 9 9"><a><set attributeName="xlink:href" to=" javascript:a()"/><text>x</text></a></svg>`,
  'what the browser brings to life when it opens a page':
    '<div>x<template shadowrootmode="open"><img src="x" onerror="a()"></template></div>',
  'what only browsers without scripts read':
    '<noscript>&lt;/noscript>&lt;img src="x" onerror="a()"></noscript>x',
  'a style that is a drawing when it is read again':
    '<math><mtext><table><mglyph><style><img src="x" onerror="a()"></style></mglyph></table></mtext></math>x',
  'the colour of a line': `<div data-lumivex-box data-lx-line="line" data-lx-line-from="10,10" data-lx-line-to="50,50" data-lx-line-colour='red/*"/><image href="x" onerror="a()"/><path d="*/'></div>x`,
};

const slide = (inner: string) =>
  `<section data-lumivex-slide data-lumivex-canvas data-lumivex-ele-id="s">${inner}</section>`;
const box = (inner: string) => `<div data-lumivex-box style="left:5%;top:5%">${inner}</div>`;

function openDeck(): ReturnType<typeof openPage> {
  const page = openPage('');
  // The deck replaces the body that openPage has made, so the shell is refreshed only when the
  // slide is there.
  setDeckShellOn(true);
  document.body.innerHTML = `<main data-lx-visual="presentation@v1" data-lumivex-presentation>${slide(box('one'))}</main>`;
  refreshDeckShell();
  stopTextEditing();
  return page;
}

const ROADS: Record<string, (html: string) => void> = {
  'pasted into a text': (html) => {
    openPage('<p>one^</p>');
    expect(paste({ html: `<p>${html}</p><p>y</p>` })).toBe(true);
  },
  'pasted into a text, as if from another page of ours': (html) => {
    openPage('<p>one^</p>');
    // Being marked as our own must not spare the markup the cleaning.
    expect(paste({ html: `<p>${html}</p><p>y</p>`, own: 'text' })).toBe(true);
  },
  'written by Vyr in place of words': (html) => {
    const page = openPage('<p data-lumivex-ele-id="p">one two</p>');
    // Covers the first three characters of "one two", so the foreign markup takes the place of
    // "one" and the rest stays.
    const range = { hostId: 'p', start: 0, end: 3, text: 'one', html: 'one' };
    page.hear('apply-ai-range-edit', { sessionId: 's', range, html });
  },
  'pasted as a slide': (html) => {
    openDeck().hear('rail:op', { rail: 'deck', kind: 'paste', index: 1, value: slide(html) });
  },
  'pasted as a box': (html) => {
    openDeck();
    expect(paste({ html: box(html) })).toBe(true);
  },
};

// Five roads and ten pieces make 50 tests.
describe.each(Object.entries(ROADS))('%s', (_road, bring) => {
  test.each(Object.entries(FOREIGN))('%s', async (_what, html) => {
    bring(html);
    // Without this a paste that dropped everything would pass, as nothing would be left to run.
    expect(document.body.textContent).toContain('x');
    // The colour is drawn from the attribute only here. One that got into the drawing as markup
    // would show up as an image with an event.
    for (const line of document.querySelectorAll<HTMLElement>('[data-lx-line]')) {
      const connector = readConnector(line);
      if (connector) renderConnector(line, connector, 16 / 9);
    }
    expect(running(document.body)).toEqual([]);
    const saved = stripTransientEditorChrome(document.body.outerHTML);
    // The saved markup is a string by now, so the page can be emptied and the frame stands alone
    // in it.
    document.body.replaceChildren();
    expect(running(await opened(saved))).toEqual([]);
  });
});

/** As a browser reads the page that has scripts. */
async function opened(html: string): Promise<Element> {
  const frame = document.createElement('iframe');
  // Listens before the frame is appended, so that the load can't be missed.
  const isLoaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  // Parsed as a whole document, which also turns a template with shadowrootmode into a shadow
  // root. The script gives the handlers a harmless function to call and lands in the head, so the
  // search of the body doesn't count it.
  frame.srcdoc = `<!doctype html><base href="https://nowhere.invalid/"><script>window.a = () => {}</script>${html}`;
  document.body.append(frame);
  await isLoaded;
  return frame.contentDocument!.body;
}

/** The events, the addresses and the changes of addresses that would run a script. */
function running(root: ParentNode): string[] {
  // Looks at the values of all attributes, not just href: an animation names its addresses in a
  // list, as in "#;javascript:a()", hence the semicolon. Shadow roots are searched separately,
  // since querySelectorAll doesn't enter them.
  return [...root.querySelectorAll('*')].flatMap((el) => [
    ...[...el.attributes].flatMap(({ name, value }) =>
      /^on/i.test(name) || /(?:^|;)\s*javascript:/i.test(value) ? `${el.localName} ${name}` : [],
    ),
    ...(el.localName === 'script' ? ['script'] : []),
    ...(el.shadowRoot ? running(el.shadowRoot) : []),
  ]);
}
