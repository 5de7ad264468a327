import { expect, test, vi } from 'vitest';
import { type AppearanceStore, createAppearance } from './appearance.ts';

/** The program around the page, which answers when the test lets it. */
function program(saved: string) {
  const asked: { value: string; answer(saved: string): void; refuse(): void }[] = [];
  let tell: (value: unknown) => void = () => {};
  const store: AppearanceStore = createAppearance({
    get: async () => saved,
    set: (value) =>
      new Promise((answer, reject) => {
        asked.push({ value, answer, refuse: () => reject(new TypeError('refused')) });
      }),
    onChange: (hear) => {
      tell = hear;
    },
  });
  store.wire();
  return { store, asked, tell: (value: unknown) => tell(value), now: () => store.current.get() };
}

test('what the program has saved wins', async () => {
  const { store, asked, tell, now } = program('dark');
  await expect.poll(now).toBe('dark');
  const choosing = store.setAppearance('light');
  expect(now()).toBe('light');
  asked[0]!.answer('system');
  await choosing;
  expect(now()).toBe('system');
  tell('dark');
  expect(now()).toBe('dark');
  tell('purple');
  expect(now()).toBe('system');
});

test('only the newest choice is taken back when it can’t be saved', async () => {
  const { store, asked, now } = program('system');
  const first = store.setAppearance('dark');
  const second = store.setAppearance('light');
  asked[0]!.refuse();
  await expect(first).rejects.toThrow('refused');
  expect(now()).toBe('light');
  asked[1]!.refuse();
  await expect(second).rejects.toThrow('refused');
  expect(now()).toBe('system');
});

test('in a browser that keeps nothing, the look from before comes back, and the person hears of it', async () => {
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  vi.stubGlobal('localStorage', { getItem: () => 'dark', setItem });
  const store = createAppearance(undefined);
  await expect(store.setAppearance('light')).rejects.toThrow('full');
  expect(store.current.get()).toBe('dark');
  vi.unstubAllGlobals();
});
