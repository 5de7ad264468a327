/*
 * Two people filter the same sheet by different regions before they hear of each other, both
 * connected or one of them cut off. Each page is written whole, with the filter in the tag of the
 * table and the hidden rows that belong to it. Afterwards the shared text has to be one of these
 * whole pages, and both people have to see it.
 */
import { expect, test } from 'vitest';
import { meet } from '../test-people.ts';
import { twoWriters } from '../test-two-writers.ts';

const REGIONS = ['North', 'South', 'East'];

/** The sheet as it is for everybody once somebody has filtered it. */
function filtered(keep: string | null): string {
  const row = (region: string) => {
    const hidden = keep && region !== keep ? ' hidden=""' : '';
    return `<tr data-lumivex-ele-id="${region}"${hidden}><td data-lumivex-ele-id="${region}-1">${region}</td></tr>`;
  };
  const filter = keep ? ` data-lx-grid-filter="0:${keep}"` : '';
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""${filter}><tbody><tr data-lumivex-ele-id="head"><td data-lumivex-ele-id="h-1">Region</td></tr>${REGIONS.map(row).join('')}</tbody></table></section>`;
}

test.each([null, 'East'])('of two who filter a sheet at once, after %s, one has their rows', (before) => {
  const { write, exchange, shared, shown } = twoWriters(filtered(before));
  write(0, filtered('North'));
  write(1, filtered('South'));
  exchange();
  // A mixture equals none of these: rows hidden by North and by South together would leave no
  // region in sight.
  expect([filtered('North'), filtered('South'), filtered(null)]).toContain(shared());
  expect(shown).toEqual([shared(), shared()]);
});

test.each([0, 1])('so it is when one of them was cut off: %i', (away) => {
  // Whose filter stands is a matter of chance.
  for (let time = 0; time < 10; time++) {
    const { people, exchange, shared, cutOff, comeBack } = meet(['ada', 'ben'], filtered(null));
    cutOff(people[away]!);
    for (const [at, person] of people.entries()) person.write(filtered(REGIONS[at]!));
    exchange();
    comeBack(people[away]!);
    exchange();
    expect([filtered('North'), filtered('South')]).toContain(shared());
    expect(people.map(({ page }) => page)).toEqual([shared(), shared()]);
  }
});
