/*
 * Checks in a real browser what needs layout or a document: the pill as it is drawn and pressed,
 * and the icon of a tab. The pill is rendered once and then given new props, because its change of
 * width is measured against the drawing before. The icon is tried on a document of its own, so the
 * page that runs the test keeps its head.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { StatusPill, type StatusPillProps } from './status-pill.tsx';
import { applyTabBadge, clearTabBadge } from './tab-badge.ts';

const given: StatusPillProps = {
  live: null,
  waiting: 0,
  mode: 'tab',
  connected: true,
  paused: false,
  t: (key, parameters = {}) =>
    [key.replace('teammate.w3.menubar.', ''), ...Object.values(parameters)].join(' '),
  locale: 'en',
  onClick: vi.fn(),
};

test('the pill says what goes on, counts what waits, and leads to it', async () => {
  const view = await render(<StatusPill {...given} />);
  const pill = view.getByTestId('tm-status-pill');
  const ground = () => pill.element().querySelector<HTMLElement>('.tc-pill-ground')!.style;
  await expect.element(pill).toHaveAccessibleName('pill.label: pill.idleTab');
  // The first width is no change.
  expect(ground().transform).toBe('');
  // Words and count both change the width. The ground ends at `scaleX(1)`, which is set only when
  // there was an earlier width to grow from.
  await view.rerender(<StatusPill {...given} live={{ kind: 'sent', who: 'Ben' }} waiting={120} />);
  await expect.element(pill).toHaveTextContent('live.sent Ben');
  const count = () => pill.element().querySelector('[data-count]')?.getAttribute('data-count');
  expect(count()).toBe('99');
  expect(ground().transform).toBe('scaleX(1)');
  // Without a title the words themselves say 120, so the capped count beside them has to go.
  await view.rerender(<StatusPill {...given} waiting={120} />);
  await expect.element(pill).toHaveTextContent('live.askingMany 120');
  expect(count()).toBeUndefined();
  await pill.click();
  expect(given.onClick).toHaveBeenCalledOnce();
});

test('a tab gets its own icon back, and keeps the title of the page that is open now', () => {
  const page = document.implementation.createHTMLDocument('Budget');
  page.head.innerHTML += '<link rel="icon" href="/own.svg">';
  const icons = () =>
    [...page.querySelectorAll('link[rel="icon"]')].map((link) => link.getAttribute('href')!.slice(0, 8));
  // The inner call runs first and sets the page's icon aside; the outer one finds only the badge
  // and must carry the kept icon on. If it didn't, clearing would leave the tab without one.
  const kept = applyTabBadge(page, 0, applyTabBadge(page, 2, null));
  expect(icons()).toEqual(['data:ima']);
  // The title changes while the badge is on, to show that clearing doesn't bring an old one back.
  page.title = 'Minutes';
  clearTabBadge(page, kept);
  expect([icons(), page.title]).toEqual([['/own.svg'], 'Minutes']);
});
