/*
 * Checks the shell's frame, the lift above the dock, the selection bar's stylesheet and the
 * compact switch in a real browser, since they rest on layout, timers and media queries. The frame
 * test relies on a flag that lasts for the whole page load, so no earlier test here may mount the
 * frame switched on.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { liftAbove } from './dock-lift.ts';
import { ensureSelectionBarStyles } from './selection-bar-styles.ts';
import { useShellFrame } from './shell-frame.ts';
import { subscribeCompactShell } from './viewport-switches.ts';

afterEach(() => cleanup());

function Framed({ on }: { on: boolean }) {
  return <main {...useShellFrame(on).root} />;
}

test('the frame assembles once in a page load, also when it is switched on late', async () => {
  const screen = await render(<Framed on={false} />);
  const marks = () => screen.container.querySelector('main')!.getAttributeNames();
  expect(marks()).toEqual([]);
  await screen.rerender(<Framed on />);
  expect(marks()).toEqual(['data-lx-shell', 'data-shell-assemble']);
  // The assembling mark goes by a timer of 720 ms, so its end has to be waited for. Switching off
  // and on afterwards must not bring it back.
  await vi.waitFor(() => expect(marks()).toEqual(['data-lx-shell']));
  await screen.rerender(<Framed on={false} />);
  await screen.rerender(<Framed on />);
  expect(marks()).toEqual(['data-lx-shell']);
});

test('floating controls are lifted by the height of the dock while it is there', async () => {
  document.body.innerHTML = '<div style="height:47.6px"></div><i data-testid="page-intel-chip"></i>';
  const height = () => document.documentElement.style.getPropertyValue('--lx-dock-h');
  const end = liftAbove(document.querySelector('div')!);
  // The height of 47.6px is told as whole pixels, 48px.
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
  // Subscribes and ends at once, so the single entry in told can only come from the call made
  // while subscribing.
  subscribeCompactShell((isCompact) => told.push(isCompact))();
  expect(told).toEqual([innerWidth <= 1023]);
});
