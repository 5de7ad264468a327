import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { GenRun } from '#shared/service/generation.ts';
import '../../core/kit/look.css';
import { dismissRun, readDismissed } from './dismissed.ts';
import { TRAY_COVER } from './dock.ts';
import { holdFocusSurface } from './modal-watch.ts';
import { GenTray } from './tray.tsx';

const MAKING: GenRun = { id: 'site', title: 'A site for our fair', state: 'generating', percent: 40 };
const READY: GenRun = { id: 'plan', title: 'Plan', state: 'done', openPath: 'w/Plan/index.html' };

const onOpen = vi.fn();
const onDismiss = vi.fn();
const tray = (runs: GenRun[], herePath: string | null = null) => (
  <GenTray runs={runs} herePath={herePath} onOpen={onOpen} onDismiss={onDismiss} />
);
const card = () => document.querySelector<HTMLElement>('.gtr')!;

beforeEach(() => vi.clearAllMocks());
afterEach(() => {
  cleanup();
  sessionStorage.clear();
  localStorage.clear();
  vi.restoreAllMocks();
});

test('a run that ends while somebody looks at the list can be opened, and leaves it once it was looked at', async () => {
  const screen = await render(tray([MAKING]));
  await expect.element(screen.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '40');
  const done = { ...MAKING, state: 'done', openPath: 'w/Fair/index.html' };
  await screen.rerender(tray([done]));
  await screen.getByRole('button', { name: /A site for our fair.*Open/ }).click();
  expect(onOpen).toHaveBeenCalledWith(done);
  await screen.rerender(tray([done], 'w/Fair/index.html'));
  expect(onDismiss).not.toHaveBeenCalled();
  await screen.rerender(tray([done]));
  expect(onDismiss).toHaveBeenCalledWith([done]);
});

test('the tray steps back behind dialogs and for a presentation, and the page knows what it covers', async () => {
  await render(tray([MAKING, READY]));
  const isBack = () => card().hasAttribute('data-stepped-back');
  const cover = () => document.documentElement.style.getPropertyValue(TRAY_COVER);
  const covered = Math.round(window.innerHeight - card().getBoundingClientRect().top);
  expect([isBack(), cover()]).toEqual([false, `${covered}px`]);

  const dialog = document.createElement('div');
  dialog.textContent = 'Delete it?';
  dialog.hidden = true;
  dialog.setAttribute('aria-modal', 'true');
  document.body.append(dialog);
  const end = holdFocusSurface();
  const endOther = holdFocusSurface();
  await expect.poll(isBack).toBe(true);
  end();
  end();
  expect(isBack()).toBe(true);
  endOther();
  await expect.poll(isBack).toBe(false);
  dialog.hidden = false;
  await expect.poll(isBack).toBe(true);
  dialog.remove();
  await expect.poll(isBack).toBe(false);
  cleanup();
  expect(cover()).toBe('');
});

test('beside Vyr’s panel, what stands at the foot still makes room for the tray', async () => {
  const app = document.createElement('div');
  app.id = 'root';
  document.body.append(app);
  await page.viewport(1200, 700);
  onTestFinished(() => {
    app.remove();
    delete document.documentElement.dataset.aiPanel;
  });
  await render(tray([READY]));
  const cover = () => document.documentElement.style.getPropertyValue(TRAY_COVER);
  document.documentElement.dataset.aiPanel = '';
  app.style.paddingRight = '376px';
  await expect.poll(() => window.innerWidth - card().getBoundingClientRect().right).toBeGreaterThan(376);
  window.dispatchEvent(new Event('resize'));
  expect(cover()).toBe(`${Math.round(window.innerHeight - card().getBoundingClientRect().top)}px`);
});

test('the list begins folded where it would lie over a conversation', async () => {
  await render(<GenTray runs={[MAKING]} herePath={null} isInTheWay onOpen={onOpen} onDismiss={onDismiss} />);
  expect(document.querySelector('.gtr-rows')).toBeNull();
});

test('what was closed stays closed, also when one of the two lists is damaged', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  dismissRun('ended', true, 'list');
  dismissRun('running', false, 'list');
  expect([...readDismissed('list')].sort()).toEqual(['ended', 'running']);
  sessionStorage.setItem('list', '{"a":1}');
  expect([...readDismissed('list')]).toEqual(['ended']);
  expect(warn).toHaveBeenCalledOnce();
});
