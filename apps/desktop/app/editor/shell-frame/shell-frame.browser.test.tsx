import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { liftAbove } from './dock-lift.ts';
import { ensureSelectionBarStyles } from './selection-bar-styles.ts';
import { useShellFrame } from './shell-frame.ts';
import { subscribeMobileViewport } from './viewport-switches.ts';

(globalThis as Record<string, unknown>).IS_REACT_ACT_ENVIRONMENT = true;

let root: Root | undefined;

afterEach(() => {
  act(() => root?.unmount());
  root = undefined;
  document.body.innerHTML = '';
});

function Framed({ on }: { on: boolean }) {
  return <main {...useShellFrame(on).root} />;
}

async function show(on: boolean): Promise<string[]> {
  if (!root) {
    const place = document.createElement('div');
    document.body.append(place);
    root = createRoot(place);
  }
  await act(() => root!.render(<Framed on={on} />));
  return document.querySelector('main')!.getAttributeNames();
}

test('the frame assembles once in a page load, also when it is switched on late', async () => {
  expect(await show(false)).toEqual([]);
  expect(await show(true)).toEqual(['data-lx-shell', 'data-shell-assemble']);
  await vi.waitFor(async () => expect(await show(true)).toEqual(['data-lx-shell']));
  await show(false);
  expect(await show(true)).toEqual(['data-lx-shell']);
});

test('floating controls are lifted by the height of the dock while it is there', async () => {
  document.body.innerHTML = '<div style="height:47.6px"></div><i data-testid="page-error-pill"></i>';
  const height = () => document.documentElement.style.getPropertyValue('--lx-dock-h');
  const end = liftAbove(document.querySelector('div')!);
  expect(height()).toBe('48px');
  document.querySelector('div')!.style.height = '60px';
  await vi.waitFor(() => expect(height()).toBe('60px'));
  end();
  expect([height(), document.querySelector('[data-lx-dock-lift]')]).toEqual(['', null]);
});

test('the selection bar has one stylesheet; a switch tells how it stands at once', () => {
  ensureSelectionBarStyles();
  ensureSelectionBarStyles();
  expect(document.querySelectorAll('#lx-selection-bar-css')).toHaveLength(1);
  const told: boolean[] = [];
  subscribeMobileViewport((isMobile) => told.push(isMobile))();
  expect(told).toEqual([innerWidth <= 767]);
});
