import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { setCommentView, useDocCommentViewBridge } from './comment-view.ts';
import { threadsOnTab } from './comments-lane.ts';

afterEach(() => cleanup());

test('a thread belongs to the tab that holds its element, and to every tab when none does', () => {
  const home = document.createElement('div');
  home.innerHTML = `
    <section data-lumivex-ele-id="tab0"><p data-veskarune-id="old">…</p></section>
    <section><p data-lumivex-ele-id="new">…</p></section>`;
  const tabs = [...home.children];
  const anchorIds = ['old', 'new', 'gone', 'tab0', 'old'];
  expect([0, 1].map((tab) => threadsOnTab({ tabs, tab, anchorIds }))).toEqual([4, 2]);
  expect(threadsOnTab({ tabs: [], tab: 0, anchorIds })).toBe(5);
});

function Bridge({ send, active }: { send: typeof first; active: boolean }) {
  useDocCommentViewBridge(send, active);
  return null;
}
const first = vi.fn();
const second = vi.fn();
const press = (code: string, more: KeyboardEventInit = {}) => {
  const event = new KeyboardEvent('keydown', {
    code,
    ctrlKey: true,
    altKey: true,
    shiftKey: true,
    cancelable: true,
    ...more,
  });
  window.dispatchEvent(event);
  return event.defaultPrevented;
};

test('one choice of how comments show reaches every frame, from the page’s menus and from keys', async () => {
  await render(
    <>
      <Bridge send={first} active />
      <Bridge send={second} active={false} />
    </>,
  );
  expect([press('KeyJ'), press('KeyK'), press('KeyM', { altKey: false })]).toEqual([true, false, false]);
  takeFrameReport('doc:ui', { open: 'commentView', mode: 'minimize' });
  takeFrameReport('doc:ui', { open: 'commentView', mode: 'loud' });
  const views = [
    ['comment:set-view', 'hide'],
    ['comment:set-view', 'minimize'],
  ];
  expect(first.mock.calls).toEqual(views);
  expect(second.mock.calls).toEqual(views);
  takeFrameReport('frame:ready', undefined);
  expect(first).toHaveBeenCalledTimes(3);
  setCommentView('expand');
});
