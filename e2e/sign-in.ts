// Signs a sample person in with a password, in the window or in the dialog over a page.
import type { Locator, Page } from 'playwright-core';

/** `place`: the page, or the dialog. */
export async function signInWithPassword(place: Page | Locator, person: string): Promise<void> {
  const email = place.getByLabel('Email address');
  await email.waitFor();
  // Whoever is new here is offered an account first.
  const tab = place.getByRole('button', { name: 'Sign in', exact: true });
  if (await tab.count()) await tab.click();
  await place.getByTestId('auth-mode').click();
  await email.fill(`${person}@lumivex.test`);
  await place.getByLabel('Password', { exact: true }).fill('anything');
  await place.getByTestId('auth-submit').click();
}
