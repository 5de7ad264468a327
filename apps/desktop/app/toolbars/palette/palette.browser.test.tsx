/*
 * Tests the palette in three parts: how sections rearrange groups, how the keyboard moves over
 * tiles and takes them, and how far a floating sheet can be dragged. The first calls
 * `arrangeBySections` directly; the others render small components that hold the state a caller
 * would. Picks, sizes and closing all go to one mock, `picked`.
 */
import axe from 'axe-core';
import { useRef, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { endMovement } from '../../../../../scripts/end-movement.ts';
import type { Translate } from '../../core/words/translate.ts';
import { InsertPalette } from './insert-palette.tsx';
import { arrangeBySections, type InsertItem } from './sections.ts';
import { useSheetDrag } from './sheet-drag.ts';

afterEach(cleanup);

/**
 * Cleanup after a test does not empty this mock, so a test that reads the full list of calls
 * clears it first.
 */
const picked = vi.fn();
/**
 * Gives back the fallback label, which is why the sections below can have an empty `labelKey`.
 */
const t: Translate = (_key, params) => String(params?.defaultValue ?? '');

function item(key: string, more: Partial<InsertItem> = {}): InsertItem {
  return { key, label: key, onClick: () => picked(key), ...more };
}

const section = (fallback: string, ...keys: string[]) => ({ fallback, keys, labelKey: '', accent: '#123456' });

test('sections come first and take each item once; the rest stays in its groups', () => {
  const groups = [
    { id: 'one', label: 'One', items: ['a', 'b', 'x'].map((key) => item(key)) },
    { id: 'two', label: 'Two', items: ['c', 'x'].map((key) => item(key)) },
    { id: 'three', label: 'Three', items: [item('a')] },
  ];
  const sections = [section('First', 'c', 'a', 'gone'), section('Second', 'a'), section('Third', 'b')];
  const shown = arrangeBySections(groups, sections, t).map(
    ({ label, items }) => `${label}: ${items.map(({ key }) => key).join(' ')}`,
  );
  // First takes c and a in its own order and passes over 'gone'. Second finds a already taken and
  // vanishes, as does Three. The x that no section names stays in both of its groups.
  expect(shown).toEqual(['First: c a', 'Third: b', 'One: x', 'Two: x']);
});

function Palette() {
  const [query, setQuery] = useState('');
  const groups = [
    { id: 'one', label: 'One', items: ['a1', 'a2', 'a3', 'a4', 'a5'].map((key) => item(key)) },
    { id: 'two', label: 'Two', items: [item('off', { disabled: true }), item('b1'), item('b2')] },
    { id: 'three', label: 'Three', items: [item('size', { pickSize: (...size) => picked(size.join('x')) })] },
  ];
  return <InsertPalette groups={groups} onClose={() => picked('closed')} query={query} onQuery={setQuery} />;
}

test('the arrows walk over all tiles as over one list, and back to the field', async () => {
  const screen = await render(<Palette />);
  endMovement();
  // The palette stands alone here, outside any landmark of a page, so the rule about regions is
  // off.
  expect((await axe.run(screen.container, { rules: { region: { enabled: false } } })).violations).toEqual([]);
  const field = screen.getByRole('textbox');
  await field.click();
  const at = () => document.activeElement?.textContent;
  const walk = async (keys: string) => {
    const passed: (string | null | undefined)[] = [];
    for (const key of keys) {
      await userEvent.keyboard(`{Arrow${{ d: 'Down', u: 'Up', r: 'Right', l: 'Left' }[key]}}`);
      passed.push(at());
    }
    return passed.join(' ');
  };
  // Down enters at a1, and a row of four leads to a5. Right skips the disabled tile to b1, then
  // b2. Down from there would pass the end, so it stops at the last tile, and left returns to b2.
  expect(await walk('ddrrdl')).toBe('a1 a5 b1 b2 size b2');
  // Among the enabled tiles b2 is the seventh, and four back is a3. Four more would pass the
  // start, so focus goes to the field, which has no text: hence the space at the end.
  expect(await walk('uu')).toBe('a3 ');
  expect(document.activeElement).toBe(field.element());
});

test('Enter takes the first tile that was found, and one that has a step opens it', async () => {
  picked.mockClear();
  const screen = await render(<Palette />);
  await screen.getByRole('textbox').fill('off');
  await userEvent.keyboard('{Enter}');
  await screen.getByRole('textbox').fill('b');
  await userEvent.keyboard('{Enter}');
  await screen.getByRole('textbox').fill('size');
  await userEvent.keyboard('{Enter}');
  // Only "b" leads to a pick. "off" finds just a disabled tile, and "size" opens its step without
  // picking yet.
  expect(picked.mock.calls).toEqual([['b1']]);
  // No click comes before these keys, so the step must have taken the keyboard when it opened.
  await userEvent.keyboard('{ArrowDown}{ArrowLeft}{Enter}');
  expect(picked).toHaveBeenLastCalledWith('4x2');
});

function Sheet({ width }: { width: number }) {
  const sheet = useRef<HTMLDivElement>(null);
  const { dragging: _, onPointerDown, style } = useSheetDrag(sheet, true);
  // The style of the drag is spread last, so it can override the starting place.
  return (
    <div ref={sheet} data-testid="sheet" style={{ position: 'fixed', left: 100, top: 100, width, ...style }}>
      <div data-testid="head" style={{ height: 20 }} onPointerDown={onPointerDown} />
      <div style={{ height: 200 }} />
    </div>
  );
}

// At least 120 pixels of the width stay in view, or the whole sheet if it is narrower, as with 80.
// The top stops at 0 above and 20 short of the bottom, which is the height of the head. The second
// case moves freely downwards: 100 + 40 = 140.
test.each([
  [300, -5000, -5000, { right: 120, top: 0 }],
  [80, -5000, 40, { right: 80, top: 140 }],
  [300, 5000, 5000, { left: innerWidth - 120, top: innerHeight - 20 }],
])('a sheet %i wide that is dragged by %i and %i can be taken hold of again', async (width, x, y, place) => {
  const screen = await render(<Sheet width={width} />);
  const press = (type: string, clientX: number, clientY: number, on: EventTarget) =>
    on.dispatchEvent(new PointerEvent(type, { clientX, clientY, button: 0, bubbles: true, cancelable: true }));
  // Only the press is on the head. The move and the release go to the window, as the pointer may
  // be far from the sheet by then.
  press('pointerdown', 110, 110, screen.getByTestId('head').element());
  press('pointermove', 110 + x, 110 + y, window);
  press('pointerup', 110 + x, 110 + y, window);
  await expect.poll(() => screen.getByTestId('sheet').element().getBoundingClientRect()).toMatchObject(place);
});
