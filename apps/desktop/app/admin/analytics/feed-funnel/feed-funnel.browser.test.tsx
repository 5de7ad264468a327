/*
 * Renders the lists of countries and the note on coverage in a real browser and checks what they
 * say and what a press does. The data is made by small helpers, with ages counted back from now,
 * so that the cases don't grow old.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { CampaignCountries, TopCountries } from './campaign-countries.tsx';
import { CampaignCoverageNote } from './notes.tsx';

afterEach(cleanup);

const cell = (country: string, landings: number) => ({ country, landings, runs: 2, signups: 1 });
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

// The 60 landings without a country are there to prove that they count in the total: 30 of 100 is
// 30%, while 30 of the 40 with a country would be 75%.
test('shares are of all landings, and a country that is pressed again is left', async () => {
  const cells = [cell('?', 60), cell('DE', 30), cell('SE', 10)];
  const onPick = vi.fn();
  const onRow = vi.fn();
  await render(
    <div onClick={onRow}>
      <TopCountries cells={cells} />
      <CampaignCountries cells={cells} chosen="DE" onPick={onPick} />
    </div>,
  );
  await expect.element(page.getByTitle('Germany: 30 landings')).toHaveTextContent('🇩🇪 30%');
  await expect.element(page.getByRole('button', { name: /No country/ })).toBeDisabled();
  await page.getByRole('button', { name: /Germany/ }).click();
  await page.getByRole('button', { name: /Sweden/ }).click();
  // Germany is chosen already, so its press gives an empty string, and Sweden gives its code. The
  // element around them must hear of neither.
  expect([onPick.mock.calls, onRow.mock.calls]).toEqual([[[''], ['SE']], []]);
});

test.each([
  [7, 40, 'good', false],
  [2, 10, 'bad', true],
])('%i of 10 sign-ups with a campaign, kept for %i days: %s', async (signupsAttributed, age, tone, isNew) => {
  // The total stays at 10, as the expected text makes the percentage by putting a 0 after the
  // count.
  const coverage = {
    signupsTotal: 10,
    signupsAttributed,
    signupsSessionJoined: 1,
    attributedSince: daysAgo(age),
  };
  const { container } = await render(<CampaignCoverageNote coverage={coverage} days={30} />);
  expect(container.querySelector('[data-sa-tone]')!.getAttribute('data-sa-tone')).toBe(tone);
  expect(container.textContent).toContain(
    `${signupsAttributed} of 10 signups in this window (${signupsAttributed}0%) carry a campaign. The old session join reached 1.`,
  );
  // Capture that began 10 days ago lies inside the window of 30 days and is mentioned; 40 days ago
  // lies before it and isn't.
  expect(container.textContent!.includes('Campaign capture starts')).toBe(isNew);
});
