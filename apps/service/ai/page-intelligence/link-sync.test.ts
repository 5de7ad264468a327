/*
 * Checks that figures, weekdays and months pass from an English block into its German twin, and
 * that a twin with a different number of them stays unchanged.
 */
import { expect, test } from 'vitest';
import { followed } from './link-sync.ts';

test.each([
  ['On Friday, 3 May: 1,350.5 kg', 'Am Montag, 2. April: 1.200 kg', 'Am Freitag, 3. Mai: 1.350,5 kg'],
  ['Room 7 for 135 USD', 'Zimmer 5 für ⟦1:120 USD⟧', 'Zimmer 7 für ⟦1:135 USD⟧'],
  ['Room 7 for 135 USD', 'Zimmer 5 für ⟦2⟧', 'Zimmer 5 für ⟦2⟧'],
  ['No figures at all', 'Montag, 5 Uhr', 'Montag, 5 Uhr'],
])('%s', (from, to, now) => {
  expect(followed({ lang: 'en', text: from }, { lang: 'de', text: to })).toBe(now);
});
