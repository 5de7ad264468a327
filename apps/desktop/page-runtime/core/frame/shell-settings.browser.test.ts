import { expect, test, vi } from 'vitest';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { documents } from '../neighbours/documents.ts';
import { openFrame } from '../test-frame.ts';
import { setLogLevel } from './frame-log.ts';
import { liveCanvasOf, setReadOnlyState } from './frame-state.ts';
import { i18n, i18nCount } from './frame-strings.ts';
import { answerInsertBlock, hostReserve, installShellSettings, reservedPixels } from './shell-settings.ts';

installShellSettings();

test.each([
  ['abc', 0],
  [1000, 400],
  [-5, 0],
  [12.6, 13],
  [undefined, 0],
])('a reserve of %s takes %i pixels', (bottom, pixels) => {
  expect(reservedPixels(bottom)).toBe(pixels);
});

test('the reserve is there for the page and for the tools', () => {
  openFrame('').hear('stage:reserve', { bottom: 120 });
  expect(hostReserve()).toBe(120);
  expect(getComputedStyle(document.documentElement).getPropertyValue('--lx-stage-reserve-b').trim()).toBe(
    '120px',
  );
});

test.each([
  ['?lx_live_canvas=0', '1', false],
  ['?a=1&lx_live_canvas=1&b', '0', true],
  ['?lx_live_canvas=01', '0', false],
  ['?lx_live_canvas=0x', null, true],
  ['', '0', false],
  ['', null, true],
])('address %s with %s stored: live canvas %s', (search, stored, live) => {
  expect(liveCanvasOf(search, () => stored)).toBe(live);
});

test('texts of the shell take the place of the English ones; a missing one falls back', () => {
  openFrame('').hear('set-i18n', {
    language: 'de',
    tableGrip: 'Tabelle auswählen',
    'placeholders.itemsToComplete.one': 'noch {count} Feld',
    'placeholders.itemsToComplete.other': 'noch {count} Felder',
  });
  expect(i18n('tableGrip')).toBe('Tabelle auswählen');
  expect(i18n('deckPlaceholderBody')).toBe('Click to add text');
  expect(i18n('no.such.key')).toBe('no.such.key');
  expect(i18nCount('placeholders.itemsToComplete', 1)).toBe('noch 1 Feld');
  expect(i18nCount('placeholders.itemsToComplete', 1200)).toBe('noch 1.200 Felder');
});

test('a second "doc:configure" only tells the state again', () => {
  const { hear, channels } = openFrame('');
  const arm = vi.spyOn(documents, 'armDocumentWritingSurface');
  hear('doc:configure', { enabled: true });
  hear('doc:configure', { enabled: true });
  expect(arm).toHaveBeenCalledOnce();
  expect(channels()).toEqual(['deck:state']);
  arm.mockRestore();
});

test('a design is taken in its known form, and never by a read-only frame', () => {
  const apply = vi.spyOn(documents, 'applyDocDesign').mockReturnValue(true);
  const { hear, posted } = openFrame('<p>x</p>');
  const wanted = { slug: 's'.repeat(200), name: 'Sea', css: 'p{}', fonts: [1, 'a'] as unknown as string[] };
  hear('doc:design', { design: wanted });
  const design = { slug: 's'.repeat(120), name: 'Sea', css: 'p{}', fonts: ['1', 'a'] };
  expect(posted('content-changed')).toMatchObject([{ selector: 'body', machine: true, docDesign: design }]);
  expect(posted('content-changed')[0]).not.toHaveProperty('html');
  setReadOnlyState(true, 'offline');
  hear('doc:design', { design: null });
  expect(apply).toHaveBeenCalledOnce();
  apply.mockRestore();
});

test('selectors that find nothing leave the selection as it is', () => {
  const { hear, posted, at } = openFrame('<p>one</p><p>two</p><h2>three</h2>');
  hear('multi-select:set', { selectors: ['p', '((', 'h2', 'video'] });
  expect(multiSelectedElements).toEqual([at('p'), at('h2')]);
  hear('multi-select:set', { selectors: ['((', 'video'] });
  expect(multiSelectedElements).toHaveLength(2);
  expect(posted('elements-selected')).toHaveLength(1);
});

test('only a block insertion that asked for an answer gets one', () => {
  const { posted } = openFrame('');
  answerInsertBlock({ command: 'insertGeneratedBlock', requestId: 'r1' }, true);
  answerInsertBlock({ command: 'insertGeneratedBlock', requestId: 'r2' }, false, 'no-place');
  answerInsertBlock({ command: 'insertGeneratedBlock' }, true);
  answerInsertBlock({ command: 'bold', requestId: 'r3' }, true);
  expect(posted('insert-block:result')).toEqual([
    { requestId: 'r1', ok: true },
    { requestId: 'r2', ok: false, reason: 'no-place' },
  ]);
});

test('a log level is kept until it is forgotten; an unknown name changes nothing', () => {
  setLogLevel('debug');
  setLogLevel('loud');
  expect(localStorage.getItem('lx_log_level')).toBe('debug');
  setLogLevel(null);
  expect(localStorage.getItem('lx_log_level')).toBeNull();
});
