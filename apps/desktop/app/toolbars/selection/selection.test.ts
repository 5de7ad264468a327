/*
 * Pins down the rules behind the selection toolbar: which kind an element is, which tools that
 * kind gets, where tools go as the room shrinks, and how CSS values from the page become what the
 * format controls show. The functions are called directly with plain objects and strings, so
 * nothing is rendered. Kinds feed the tool lists and the tiers divide the tools, while the
 * readouts are tested apart from them.
 */
import { expect, test } from 'vitest';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import { type FormatReadout, readoutAfter, readoutOfLook } from '../format/format-readout.ts';
import { caretReadout, fromCaret, hexOf } from './caret-readout.ts';
import { SELECTION_TOOLS, selectionKind, toolsFor } from './selection-kind.ts';
import { inlineAt } from './tiers.ts';

test.each([
  ['P', {}, 2, 'multi'],
  ['DIV', { 'data-veskarune-embed': '' }, 1, 'embed'],
  ['div', { class: 'a lx-motion-embed' }, 1, 'video'],
  ['div', { class: 'lx-motion-embedded' }, 1, 'box'],
  ['H2', {}, 1, 'heading'],
  ['x-card', {}, 1, 'element'],
])('%s %j, %i selected, is a %s', (tagName, attributes, count, kind) => {
  expect(selectionKind({ tagName, attributes: attributes as Record<string, string> }, count)).toBe(kind);
});

test('each kind has the tools that suit it', () => {
  expect(toolsFor('multi', { canAnimate: true })).not.toContain('layer');
  expect(toolsFor('multi', { onSlide: true })).toContain('layer');
  expect(toolsFor('link')).toContain('editText');
  expect(toolsFor('link')).not.toContain('link');
  // A played button loses editText and the seven text tools; toEqual also holds the order of
  // SELECTION_TOOLS.
  expect(toolsFor('button', { played: true })).toEqual(['color', 'layer', 'duplicate', 'delete']);
  expect(toolsFor('video', { canLayer: false, canAnimate: true })).toEqual(['animate', 'duplicate', 'delete']);
});

test('no tool is out of reach, however little room there is', () => {
  for (let tier = 0; tier <= 5; tier++) {
    const { inline, more, aa, textInPanel } = inlineAt(SELECTION_TOOLS, tier);
    const inPanel = aa ? SELECTION_TOOLS.filter((tool) => tool === 'font' || textInPanel) : [];
    // At tier 3 'font' is neither inline nor in More and is found only through the panel.
    expect(new Set([...inline, ...more, ...inPanel])).toEqual(new Set(SELECTION_TOOLS));
  }
});

test('the caret’s format counts only in the selected element', () => {
  const state = {
    bold: true,
    strikethrough: true,
    editing: 'p',
    caret: { fontSize: '15.6px', fontFamily: 'Georgia, serif', color: 'rgb(0 0 255 / 0)', textAlign: 'end' },
  } as FormattingState;
  expect(caretReadout(state, 'h1')).toBeNull();
  // 15.6px is rounded to 16, 'end' is read as 'right', and the first font family is taken in lower
  // case.
  expect(fromCaret(caretReadout(state, 'p')!)).toMatchObject({
    bold: true,
    strike: true,
    align: 'right',
    size: 16,
    font: 'georgia',
  });
  // The caret's blue has an alpha of 0, so no colour is told at all.
  expect(fromCaret(caretReadout(state, 'p')!)).not.toHaveProperty('color');
});

test.each([
  ['#ABCDEF', '#abcdef'],
  ['#abc', null],
  ['rgba(0, 0, 0, 0)', null],
  ['rgb(1 2 3 / 0.5)', '#010203'],
  ['', null],
])('%j is the colour %j', (color, hex) => {
  expect(hexOf(color)).toBe(hex);
});

test('a border gets a width with its colour, and loses it without one', () => {
  const bare = { borderColor: null, borderWidth: 0 } as FormatReadout;
  const red = readoutAfter(bare, 'borderColor', '#ff0000');
  // A bare border has no width, so choosing a colour gives it 2; 'transparent' puts both back.
  expect(red).toMatchObject({ borderColor: '#ff0000', borderWidth: 2 });
  expect(readoutAfter(red, 'borderColor', 'transparent')).toEqual(bare);
});

test('the panel shows the ground, the border and the highlight that the page tells of', () => {
  expect(
    readoutOfLook({
      highlight: 'rgb(255, 255, 0)',
      backgroundColor: 'rgba(0, 0, 0, 0)',
      borderColor: 'rgb(255, 0, 0)',
      borderWidth: '0px 0px 1.33px',
      borderRadius: '8px',
    }),
  ).toEqual({ highlight: '#ffff00', bg: null, borderColor: '#ff0000', borderWidth: 1, radius: 8 });
  // Red at a width of 0 can't be seen, so the readout gives no border colour.
  expect(readoutOfLook({ borderColor: 'rgb(255, 0, 0)', borderWidth: '0px' })).toMatchObject({
    highlight: null,
    borderColor: null,
  });
});
