/*
 * Draws into a bare element of the page with React's own root and checks two parts of the setup
 * sheets: the height kept by `useNoShrink` and the changes reported by `PublishSetupPanel`. Real
 * layout is needed, because the first test reads measured heights.
 */
import { act, type ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PublishSetupPanel, type PublishSetupPanelProps } from './publish-setup-panel.tsx';
import { useNoShrink } from './use-no-shrink.ts';

let place: HTMLElement;
let root: Root;
const draw = (node: ReactNode) => act(async () => root.render(node));

beforeEach(() => {
  // React expects this flag wherever `act` is used, and warns without it.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  place = document.body.appendChild(document.createElement('div'));
  root = createRoot(place);
});
// Unmounting comes first, so that effects end while their element still stands and the `act` flag
// is still set.
afterEach(async () => {
  await act(async () => root.unmount());
  place.remove();
  vi.unstubAllGlobals();
});

function Sheet({ height, about = 1, most = 'none' }: { height: number; about?: number; most?: string }) {
  const hold = useNoShrink(about);
  return (
    <section ref={hold} style={{ maxHeight: most, overflow: 'hidden' }}>
      <div style={{ height }} />
    </section>
  );
}

test('a sheet only grows, until it is about something else or the window gives it less room', async () => {
  const held = () => place.querySelector('section')!.style.minHeight;
  await draw(<Sheet height={300} />);
  // 420 grows past the 300 held before. 420.4 lies within the half pixel that is ignored, and 350
  // is smaller, so both leave 420px. The wait is for the measuring, which happens in a later
  // animation frame.
  for (const height of [420, 420.4, 350]) {
    await draw(<Sheet height={height} />);
    await vi.waitFor(() => expect(held()).toBe('420px'));
  }
  const resize = (change: number): void => {
    vi.stubGlobal('innerHeight', window.innerHeight + change);
    window.dispatchEvent(new Event('resize'));
  };
  // Each change is compared with the window as it last was, not as it began: 50 more keeps the
  // height, and 20 less than that measures anew, although the window is still 30 taller than at
  // first.
  resize(50);
  expect(held()).toBe('420px');
  resize(-20);
  expect(held()).toBe('350px');
  await draw(<Sheet height={200} about={2} />);
  expect(held()).toBe('200px');
  // The limit of 400px wins over content of 520.
  await draw(<Sheet height={520} about={3} most="400px" />);
  expect(held()).toBe('400px');
});

test('the panel reports each change once, and holds a switch that is being saved', async () => {
  const onVisibility = vi.fn();
  const comments = { isOn: false, isSaving: false, onChange: vi.fn() };
  const analytics = { isOn: true, isSaving: true, onChange: vi.fn() };
  const props: PublishSetupPanelProps = { visibility: 'public', onVisibility, comments, analytics };
  await draw(<PublishSetupPanel {...props} />);
  const [open, byLink] = place.querySelectorAll<HTMLInputElement>('[name="lx-visibility"]');
  // The first choice is the one already chosen, so a click on it reports nothing.
  await userEvent.click(open!.closest('label')!);
  expect(onVisibility).not.toHaveBeenCalled();
  await userEvent.click(byLink!.closest('label')!);
  expect(onVisibility.mock.calls).toEqual([['unlisted']]);
  const [first, second] = place.querySelectorAll<HTMLInputElement>('[role="switch"]');
  await userEvent.click(first!.closest('label')!);
  expect(comments.onChange.mock.calls).toEqual([[true]]);
  expect([second!.checked, second!.disabled]).toEqual([true, true]);
});
