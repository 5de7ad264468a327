// The cards about the program on the public home, and the way on from there.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { Cards, type IdentityCard } from './cards.tsx';
import { IdentitySections } from './identity-sections.tsx';

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
});

/**
 * The button in the media lets a test see whether a card leaves its media within reach of
 * assistive technology.
 */
const card = (key: string, more: Partial<IdentityCard> = {}): IdentityCard => ({
  key,
  media: <button type="button">Use {key}</button>,
  ...more,
});

test('steps are numbered and take turns; a card may have the words of another one', async () => {
  const { container } = await render(
    <Cards group="steps" steps={1} cards={['write', 'change', 'checks'].map((key) => card(key))} />,
  );
  const cards = () => [...container.querySelectorAll<HTMLElement>('article')];
  // With the turn at 1, place 0 is done, place 1 is now and place 2 is next.
  expect(cards().map(({ dataset }) => dataset.turn)).toEqual(['done', 'now', 'next']);
  // The number is the place plus one and stands inside the heading, so it runs into the title
  // here.
  expect(cards().map((one) => one.querySelector('h3')!.textContent)).toEqual([
    '1Begin',
    '2Change it with a word',
    '3Have it checked',
  ]);
  await cleanup();

  // The first card takes its texts from "q3" but keeps "new" in its test id. Its empty list of
  // audiences must draw no chips at all.
  const work = [
    card('new', { words: 'q3', audiences: [] }),
    card('fun', { player: true, audiences: ['teams'] }),
  ];
  await render(<Cards group="work" cards={work} />);
  const first = page.getByTestId('home-work-new');
  expect(first.element().querySelector('h3')!.textContent).toBe('A quarterly report');
  // Without `steps` the cards have no turn, which is not the same as a turn of 0.
  expect(first.element()).not.toHaveAttribute('data-turn');
  // A picture is nothing to use.
  expect(page.getByRole('button').elements()).toHaveLength(1);
  expect(
    page
      .getByTestId(/-for$/)
      .elements()
      .map((chips) => chips.textContent),
  ).toEqual(['Teams']);
});

test('of the demos of a section one plays, and the visitor chooses which', async () => {
  await page.viewport(1200, 900);
  await render(<IdentitySections />);
  // Looks in the steps alone, because the other sections take turns of their own and may play at
  // the same time. It gives a list, so two playing at once would fail.
  const playing = () =>
    [...document.querySelectorAll('[data-group="steps"] [data-state="playing"]')].map(
      (stage) => stage.closest('article')!.dataset.testid,
    );
  await expect.poll(playing).toEqual(['home-steps-write']);
  const play = page.getByTestId('home-steps-checks').getByRole('button', { name: 'Play' });
  // Enter is pressed on a focused button rather than clicked, because the player then takes that
  // button's place. The focus has to move to the player's own button, or the second Enter would
  // reach nothing.
  play.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(playing).toEqual(['home-steps-checks']);
  // The same key holds it again.
  await userEvent.keyboard('{Enter}');
  await expect.poll(playing).toEqual([]);
  // Holding a demo doesn't give its turn away: the turn is still at place 2, so the card at place
  // 0 counts as done.
  expect(page.getByTestId('home-steps-write').element()).toHaveAttribute('data-turn', 'done');
});
