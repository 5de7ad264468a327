// How tests play the blocks to their end, as people do: with the mouse, with the keyboard and with a finger.
import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { readBlockSpec } from '../block-spec.ts';
import { buildBlock } from '../build-block.ts';
import type { Hands } from '../test-hands.ts';

/**
 * Pieces are looked up by a part of their text, in any case, so no text within a block should be
 * contained in another one.
 */
export const SPECS = {
  flashcards: {
    cards: [
      { front: 'France', back: 'Paris' },
      { front: 'Norway', back: 'Oslo' },
      { front: 'Poland', back: 'Warsaw' },
    ],
  },
  timeline: {
    events: ['1957', '1961', '1969'].map((date) => ({ date, title: `Year ${date}`, detail: `In ${date}` })),
  },
  matching: {
    pairs: [
      ['one', 'eins'],
      ['two', 'zwei'],
      ['three', 'drei'],
      ['four', 'vier'],
    ].map(([left, right]) => ({ left, right })),
  },
  ordering: { items: ['Sow', 'Harvest', 'Mill', 'Knead', 'Bake'] },
  sorting: {
    groups: [
      { name: 'Sea', items: ['Whale', 'Crab'] },
      { name: 'Farm', items: ['Cow', 'Hen'] },
      { name: 'Wood', items: ['Owl'] },
    ],
  },
};
export type Type = keyof typeof SPECS;
export const TYPES = Object.keys(SPECS) as Type[];

/**
 * The spec goes through the real reader and builder, so the tests play what these produce. The
 * default id 'a' is also part of the id that `expectEnd` looks for in the timeline.
 */
export function markup(type: Type, { audience = 'adults', surface = 'doc', id = 'a' } = {}): string {
  const spec = readBlockSpec({ type, title: 'A title', howTo: 'How it goes.', audience, ...SPECS[type] })!;
  return buildBlock(spec, { id, lang: 'en', surface: surface as 'doc' });
}

const textsOf = (pieces: Locator) => pieces.locator('.lxx-txt').allTextContents();
/**
 * Chains the presses, so that each key waits for the one before it.
 */
const press = (page: Page, keys: string[]) =>
  keys.reduce((done, key) => done.then(() => page.keyboard.press(key)), Promise.resolve());

/** By which pieces are found in the order or the places that are right. */
const PAIRS: Record<string, string> = Object.fromEntries(
  SPECS.matching.pairs.map(({ left, right }) => [left, right]),
);
/**
 * Gives the index of the right group: Whale 0, Hen 1, Owl 2.
 */
const GROUP_OF: Record<string, number> = Object.fromEntries(
  SPECS.sorting.groups.flatMap(({ items }, g) => items.map((item) => [item, g])),
);

/** Things glide to their places. */
export const atRest = (page: Page) =>
  page.waitForFunction(() =>
    document
      .getAnimations()
      .every((one) => one.playState !== 'running' || !('effect' in one) || (one as CSSAnimation).animationName),
  );

/**
 * The type asks for an entry for every block in SPECS, so a new one can't be left out here or in
 * BY_KEYS.
 */
export const BY_HAND: Record<Type, (page: Page, hands: Hands) => Promise<void>> = {
  async flashcards(page, hands) {
    // The last press on Next wraps round to the first card, which doesn't matter, as the backs
    // already seen still count.
    for (const _ of SPECS.flashcards.cards) {
      await hands.press(page.locator('.lxx-card.is-on'));
      await hands.press(page.getByRole('button', { name: 'Next card' }));
    }
  },
  async timeline(page, hands) {
    await hands.press(page.getByRole('button', { name: 'Later' }));
    await hands.press(page.getByRole('button', { name: '1969 Year 1969' }));
  },
  async matching(page, hands) {
    for (const [left, right] of Object.entries(PAIRS)) {
      const [one, other] = [left, right].map((text) => page.locator('.lxx-pc', { hasText: text }));
      // One pair is joined by pressing, starting from the right side, and the others by dragging
      // from the left, so that both ways are played.
      if (left === 'one') {
        await hands.press(other!);
        await hands.press(one!);
      } else await hands.carry(page, one!, other!);
    }
  },
  async ordering(page, hands) {
    // Fills the places from the top, so a piece that is dragged up never disturbs those already
    // right. The wait comes first, as a piece still gliding isn't yet where it will be.
    for (const [i, item] of SPECS.ordering.items.entries()) {
      const pieces = page.locator('.lxx-pc');
      await atRest(page);
      if ((await textsOf(pieces))[i] !== item)
        await hands.carry(page, page.locator('.lxx-pc', { hasText: item }), pieces.nth(i));
    }
  },
  async sorting(page, hands) {
    for (const [item, group] of Object.entries(GROUP_OF)) {
      const [thing, bin] = [page.locator('.lxx-pc', { hasText: item }), page.locator('.lxx-bin').nth(group)];
      await atRest(page);
      // One thing is pressed and then its group; the others are dragged.
      if (item === 'Whale') {
        await hands.press(thing);
        await hands.press(bin.locator('.lxx-binhead'));
      } else await hands.carry(page, thing, bin);
    }
  },
};

export const BY_KEYS: Record<Type, (page: Page) => Promise<void>> = {
  async flashcards(page) {
    for (const _ of SPECS.flashcards.cards) await press(page, [' ', 'ArrowRight']);
  },
  timeline: (page) => press(page, ['ArrowRight', 'ArrowDown']),
  async matching(page) {
    await press(page, ['Tab']);
    for (const left of Object.keys(PAIRS)) {
      const order = await textsOf(page.locator('[data-side="r"] .lxx-pc'));
      // The left column keeps the order of SPECS, so the index there is also the height at which
      // the focus starts.
      const from = Object.keys(PAIRS).indexOf(left);
      const to = order.indexOf(PAIRS[left]!);
      const way = Array.from({ length: Math.abs(to - from) }, () => (to > from ? 'ArrowDown' : 'ArrowUp'));
      // If 'three' is at index 2 and 'drei' at 0, this is Enter, right, up, up, Enter. Then the
      // way is walked back, across to the left and down to 'four'.
      await press(page, ['Enter', 'ArrowRight', ...way, 'Enter']);
      const back = way.map((key) => (key === 'ArrowDown' ? 'ArrowUp' : 'ArrowDown'));
      await press(page, [...back, 'ArrowLeft', 'ArrowDown']);
    }
  },
  async ordering(page) {
    await press(page, ['Tab']);
    for (const [i, item] of SPECS.ordering.items.entries()) {
      const at = (await textsOf(page.locator('.lxx-pc'))).indexOf(item);
      // Earlier places are already right, so the piece is never above `i`. If 'Sow' is at index 3,
      // the focus goes down three times, picks it, carries it up three times, lets go and steps to
      // the next place.
      const down = Array.from({ length: at - i }, () => 'ArrowDown');
      await press(page, [...down, ' ', ...down.map(() => 'ArrowUp'), ' ', 'ArrowDown']);
    }
  },
  async sorting(page) {
    await press(page, ['Tab']);
    // One round for each thing in SPECS. After each, the block itself moves the focus to the next
    // thing in the tray, which is read here to find its group.
    for (let i = 0; i < 5; i++) {
      const group = GROUP_OF[(await page.locator(':focus .lxx-txt').textContent())!]!;
      // By its number, or by going there.
      await press(
        page,
        i % 2 ? [String(group + 1)] : ['Enter', ...Array.from({ length: group }, () => 'ArrowRight'), 'Enter'],
      );
    }
  },
};

/**
 * Flashcards and the timeline have nothing to check, so their end is read from the progress or the
 * count. The others must be fully placed before this is called, because Check opens only then in
 * matching and sorting.
 */
export async function expectEnd(page: Page, type: Type): Promise<void> {
  if (type === 'flashcards') {
    await expect.poll(() => page.locator('.lxx-progress.is-done').count()).toBe(1);
    return;
  }
  if (type === 'timeline') {
    await expect.poll(() => page.locator('#lx-el-a-count').textContent()).toBe('3 / 3');
    await expect.poll(() => page.getByText('In 1969', { exact: true }).isVisible()).toBe(true);
    return;
  }
  const total = await page.locator('.lxx-pc').count();
  // Matching counts pairs but marks both pieces: with eight pieces all eight turn good, and the
  // result is '4 / 4'.
  const whole = type === 'matching' ? total / 2 : total;
  const check = page.getByRole('button', { name: 'Check' });
  await expect.poll(() => check.isEnabled()).toBe(true);
  await check.press('Enter');
  await expect.poll(() => page.locator('.lxx-pc.is-good').count()).toBe(total);
  await expect.poll(() => page.locator('.lxx-burst .is-lit').count()).toBe(3);
  await expect.poll(() => page.locator('.lxx-bignum').textContent()).toBe(`${whole} / ${whole}`);
  // Read once without polling, as the result on the page has been waited for just before.
  expect((await page.locator('[aria-live]').textContent())!.trim()).toBe(`${whole} / ${whole}`);
  // Comes last, since the stars and the number are expected to go away by themselves after a
  // moment.
  await expect.poll(() => page.locator('.lxx-burst').isVisible()).toBe(false);
}
