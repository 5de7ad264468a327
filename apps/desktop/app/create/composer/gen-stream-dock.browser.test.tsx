import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { GenStreamDock, takesKeyboard } from './gen-stream-dock.tsx';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test('under a finger the dock gives way while somebody types, from field to field without a flicker', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  const screen = await render(
    <main>
      <input aria-label="one" />
      <textarea aria-label="two" />
      <GenStreamDock data-testid="dock">
        <input aria-label="own" />
      </GenStreamDock>
    </main>,
  );
  const dock = screen.getByTestId('dock').element() as HTMLElement;
  const floats = () => dock.hasAttribute('data-floats');
  const seen: boolean[] = [];
  const watch = new MutationObserver(() => seen.push(floats()));
  watch.observe(dock, { attributeFilter: ['data-floats'] });
  const focus = (name: string) => (screen.getByLabelText(name).element() as HTMLElement).focus();

  focus('one');
  await expect.poll(floats).toBe(false);
  focus('two');
  focus('own');
  await expect.poll(floats).toBe(true);
  expect(seen).toEqual([false, true]);
});

test.each([
  ['<select></select>', true],
  ['<select disabled></select>', false],
  ['<textarea readonly></textarea>', false],
  ['<input type="checkbox">', false],
  ['<input type="email">', true],
  ['<button></button>', false],
])('%s brings up a keyboard: %s', (html, takes) => {
  const box = document.createElement('div');
  box.innerHTML = html;
  expect(takesKeyboard(box.firstElementChild)).toBe(takes);
});
