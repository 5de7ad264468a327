/*
 * Drives the picker with real pointer events and looks at two results: the ids given to `onPick`,
 * and the animations that run on a tile's chip. Labels are the translation keys themselves,
 * because `asKey` hands them back unchanged.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EffectPicker } from './effect-picker.tsx';

const asKey = (key: string) => key;
afterEach(() => vi.restoreAllMocks());

const tile = (id: string) => document.querySelector<HTMLElement>(`[data-effect="${id}"]`)!;
const chipOf = (id: string) => tile(id).querySelector('.fx-chip')!;

it('keeps the side that was chosen when its tile is clicked again, and takes any other effect as it is', async () => {
  const onPick = vi.fn();
  await render(<EffectPicker value="fly-in-top" t={asKey} onPick={onPick} />);
  const family = page.getByRole('button', { name: 'deckMotion.family.fly-in' });
  await expect.element(family).toHaveAttribute('aria-pressed', 'true');
  await userEvent.click(family);
  await userEvent.click(page.getByRole('button', { name: 'deckMotion.family.wipe-in' }));
  await userEvent.click(tile('pulse'));
  // The tile of the chosen family gives back the current value with its side; a tile of another
  // family gives its own id, here 'wipe-in-left'.
  expect(onPick.mock.calls).toEqual([['fly-in-top'], ['wipe-in-left'], ['pulse']]);
});

it('shows an effect under the pointer, and stands still afterwards', async () => {
  await render(<EffectPicker value="" t={asKey} onPick={() => {}} />);
  await userEvent.hover(tile('rise-in'));
  // The effect is filled in both directions, so it stays in this list even after it has finished,
  // and the count doesn't hang on timing.
  expect(chipOf('rise-in').getAnimations()).toHaveLength(1);
  await userEvent.hover(tile('spin'));
  expect(chipOf('rise-in').getAnimations()).toHaveLength(0);
  expect(chipOf('spin').getAnimations()).toHaveLength(1);
});

it('moves nothing for those who asked for no motion', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  const onPick = vi.fn();
  await render(<EffectPicker value="" t={asKey} onPick={onPick} />);
  // A click also brings the pointer and the focus to the tile, either of which would otherwise
  // start the effect.
  await userEvent.click(tile('grow'));
  expect(chipOf('grow').getAnimations()).toHaveLength(0);
  expect(onPick).toHaveBeenCalledWith('grow');
});
