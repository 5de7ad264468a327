/*
 * Checks in a real browser which threads count for a tab, and how a choice of comment view reaches
 * the page's frame. The second test puts a recording `send` on an iframe, then drives the choice
 * by key presses and by reports as the frame would make them. What arrives on 'comment:set-view'
 * is collected in order, so the final list shows both what was passed on and what was ignored.
 */
import { useRef } from 'react';
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { PageSurroundings } from '../view/page-surroundings.tsx';
import { setCommentView } from './comment-view.ts';
import { threadsOnTab } from './comments-lane.ts';

afterEach(() => cleanup());

test('a thread belongs to the tab that holds its element, and to every tab when none does', () => {
  const home = document.createElement('div');
  home.innerHTML = `
    <section data-lumivex-ele-id="tab0"><p data-veskarune-id="old">…</p></section>
    <section><p data-lumivex-ele-id="new">…</p></section>`;
  const tabs = [...home.children];
  const anchorIds = ['old', 'new', 'gone', 'tab0', 'old'];
  // Tab 0 gets 'old' twice, 'tab0' from the section itself, and 'gone', which has no element: 4.
  // Tab 1 gets 'new' and 'gone': 2.
  expect([0, 1].map((tab) => threadsOnTab({ tabs, tab, anchorIds }))).toEqual([4, 2]);
  expect(threadsOnTab({ tabs: [], tab: 0, anchorIds })).toBe(5);
});

function Deck() {
  const holder = useRef<HTMLDivElement>(null);
  return (
    <div ref={holder}>
      <PageSurroundings holder={holder} content="<main><section data-lumivex-slide></section></main>" />
    </div>
  );
}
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

test('the menus and the keys choose how comments show, also beside slides', async () => {
  const views: unknown[] = [];
  const frame = document.createElement('iframe') as unknown as FrameTarget;
  frame.send = (channel, ...told) => void (channel === 'comment:set-view' && views.push(...told));
  document.body.append(frame);
  setEditorFrame(frame);
  await render(<Deck />);
  // A prevented default tells that the key was taken: KeyK stands for no view, and KeyM lacks Alt.
  expect([press('KeyJ'), press('KeyK'), press('KeyM', { altKey: false })]).toEqual([true, false, false]);
  takeFrameReport('doc:ui', { open: 'commentView', mode: 'minimize' });
  // An unknown mode changes nothing, so the frame that starts next is told 'minimize' again.
  takeFrameReport('doc:ui', { open: 'commentView', mode: 'loud' });
  takeFrameReport('frame:ready', undefined);
  expect(views).toEqual(['hide', 'minimize', 'minimize']);
  frame.remove();
  // The choice lives in the module and would outlast this test.
  setCommentView('expand');
});
