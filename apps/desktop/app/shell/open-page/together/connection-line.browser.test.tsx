import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { DeskPage } from '../../../editor/shell-frame/desk-page.ts';
import { pageBars } from '../page-bars.tsx';
import { connectionFacts } from './connection-facts.ts';
import { ConnectionLine } from './connection-line.tsx';
import '../../../editor/shell-frame/page-desk.css';
import '../../app.css';

vi.mock('../open-page-bars.tsx', () => ({ OpenPageBars: () => <div data-testid="tools">Undo</div> }));

afterEach(async () => {
  connectionFacts.update((facts) => ({ ...facts, online: true }));
  await cleanup();
});

test('on a phone, the notice comes and goes without moving the page or its tools', async () => {
  await page.viewport(390, 700);
  await render(
    <div className="app">
      <header className="sh-bar" style={{ height: 52 }} />
      <div className="app-body">
        <div className="lx-main-sheet">
          {pageBars({} as DeskPage)}
          <div data-testid="page" style={{ flex: 1 }} />
        </div>
      </div>
      <ConnectionLine />
    </div>,
  );
  const tools = page.getByTestId('tools');
  await expect.element(tools).toBeVisible();
  const tops = () =>
    [page.getByTestId('page'), tools].map((part) => part.element().getBoundingClientRect().top);
  const before = tops();
  expect(before[0]).toBe(52);
  connectionFacts.update((facts) => ({ ...facts, online: false }));
  const notice = page.getByTestId('connection-notice');
  await expect.element(notice).toBeVisible();
  expect(tops()).toEqual(before);
  const { top, bottom } = notice.element().getBoundingClientRect();
  expect(page.getByTestId('page').element().getBoundingClientRect().bottom).toBeLessThanOrEqual(top);
  expect(bottom).toBeLessThanOrEqual(before[1]!);
});
