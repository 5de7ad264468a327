/*
 * Renders the list of days in a real browser and clicks through it: a day is opened, a country is
 * picked inside it, and the day must stay open.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { SignUpsByCountry } from './sign-ups-by-country.tsx';

afterEach(cleanup);

test('a day opens to all of its countries, and picking one there leaves it open', async () => {
  // 15 sign-ups a day, so Poland's 2 are 13.3%, shown as 13%.
  const counts = { BR: 5, DE: 4, FR: 3, PL: 2, '?': 1 };
  const rows = ['2026-03-01', '2026-03-02'].flatMap((day) =>
    Object.entries(counts).map(([country, count]) => ({ day, country, count })),
  );
  const picked: string[] = [];
  await render(<SignUpsByCountry rows={rows} onPick={(country) => picked.push(country)} />);
  const day = page.getByRole('listitem').first();
  const open = day.getByRole('button', { name: /^1 Mar/ });
  const poland = day.getByRole('button', { name: /Poland 2 13%/ });
  // Checked before the click, to prove that it is the opening that brings Poland in.
  await expect.element(poland).not.toBeInTheDocument();
  await open.click();
  await poland.click();
  expect(picked).toEqual(['PL']);
  // The click on a country must not also count as one on the day.
  await expect.element(open).toHaveAttribute('aria-expanded', 'true');
});
