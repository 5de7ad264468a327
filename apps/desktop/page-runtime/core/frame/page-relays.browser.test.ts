import { expect, test } from 'vitest';
import { openFrame } from '../test-frame.ts';
import { installPageRelays, installShortcutsKey } from './page-relays.ts';

installPageRelays();
installShortcutsKey();

const says = (data: unknown, source: MessageEventSource | null = window) =>
  dispatchEvent(new MessageEvent('message', { data, source }));

test('a dashboard of the page is heard, with the fields that are known', () => {
  const { posted } = openFrame('<iframe></iframe>');
  const message = {
    __veskaruneDashboard: true,
    action: 'open-source-form',
    publicId: 7,
    summary: 'Sum',
    token: 't',
  };
  const inside = document.querySelector('iframe')!.contentWindow;
  says(message, inside);
  says(message, parent);
  says({ ...message, action: 'delete-all' });
  expect(posted('dashboard-action')).toEqual([
    { __veskaruneDashboard: true, action: 'open-source-form', publicId: '', summary: 'Sum' },
  ]);
});

test('the motion player is heard from the page itself only, and only with plain figures', () => {
  const { posted } = openFrame('<iframe></iframe>');
  const message = { source: 'lx-motion', type: 'watch', pct: 50, voice: false, scenes: [1], other: 'x' };
  says(message);
  says(message, document.querySelector('iframe')!.contentWindow);
  expect(posted('motion-player')).toEqual([{ source: 'lx-motion', type: 'watch', pct: 50, voice: false }]);
});

test('"?" opens the shortcuts, unless it is typed', () => {
  const { posted, at } = openFrame('<p tabindex="0">x</p><input><div contenteditable="true">y</div>');
  const press = (el: HTMLElement, more: KeyboardEventInit = {}) => {
    el.focus();
    el.dispatchEvent(new KeyboardEvent('keydown', { key: '?', bubbles: true, composed: true, ...more }));
  };
  press(at('input'));
  press(at('div'));
  press(at('p'), { ctrlKey: true });
  expect(posted('shortcuts:open')).toHaveLength(0);
  press(at('p'), { shiftKey: true });
  expect(posted('shortcuts:open')).toHaveLength(1);
});

test('files from elsewhere that are dragged over the page are told of, and none of its own', () => {
  const { posted } = openFrame('<img alt="">');
  const dataTransfer = new DataTransfer();
  const drag = (type: string) =>
    document.body.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true }));
  drag('dragenter');
  dataTransfer.items.add(new File(['a'], 'gull.png'));
  drag('dragstart');
  drag('dragenter');
  drag('dragend');
  expect(posted('files:over')).toHaveLength(0);
  drag('dragenter');
  expect(posted('files:over')).toHaveLength(1);
  // What is moved by a drag leaves its place, and the page hears of no end.
  drag('dragstart');
  drag('drop');
  drag('dragenter');
  expect(posted('files:over')).toHaveLength(2);
});
