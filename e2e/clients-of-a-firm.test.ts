// A firm invites a client by a link. Whoever opens it may have to sign in first, and is asked for files from then on.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Both tests share one service, so connections and requests made by the first are still there in
 * the second.
 */
let service: SampleService;

beforeAll(async () => {
  service = await startSampleService({ teammateApart: true });
});
afterAll(() => service.end());

test('the link outlives the sign-in, and what the firm asks for waits with its client', async () => {
  const ada = await service.open('ada', '/app/harbour/?view=files');
  await ada.getByTestId('place-teammate').click();
  // The sample client has to be invited anew.
  await ada.getByRole('button', { name: /^Emil/ }).click();
  await ada.getByTestId('teammate-person-menu').click();
  await ada.getByText('End the connection').click();
  // The words appear twice: first as an entry of the menu, then as the button that confirms it.
  await ada.getByRole('button', { name: 'End the connection' }).click();

  await ada.getByTestId('teammate-connect-client').click();
  await ada.getByTestId('teammate-connect').waitFor();
  // Typed without a click, so the name arrives only if the opened panel has taken the keyboard.
  await ada.keyboard.type('Haas');
  await ada.getByLabel('What you are to them').fill('Accountant');
  await ada.keyboard.press('Enter');
  const link = new URL(await ada.getByLabel('Link for your client').inputValue());
  // Back closes what lies over the thread, and then leads out.
  await ada.goBack();
  await expect.poll(() => ada.getByTestId('teammate-connect').count()).toBe(0);
  await expect.poll(() => ada.getByTestId('teammate').count()).toBe(1);

  // The path and the hash are taken over and set on the address of the app. The invited person
  // comes from a context of their own, without anyone's sign-in.
  const emil = await strangerAt(ada, service.appOrigin + link.pathname + link.hash);
  // The page takes the invitation out of its address. The sign-in that follows names just "/app/"
  // as its goal, so the invitation must have been kept elsewhere to be offered afterwards.
  await expect.poll(() => emil.url()).not.toContain('connect=');
  await emil.goto(`${service.appOrigin}/sign-in/emil?next=/app/`);
  await emil.getByTestId('teammate-accept-go').click();
  await emil.getByText('You are connected with Harbour Studio').waitFor();
  await emil.keyboard.press('Escape');

  // Reloaded so that the new connection is in the list. The client's page is not reloaded, and the
  // request has to reach it as it stands.
  await ada.reload();
  await ada.getByRole('button', { name: /^Emil/ }).click();
  await ada.getByTestId('teammate-need').fill('the tax return of 2024');
  await ada.keyboard.press('Enter');
  await emil.getByText('the tax return of 2024').first().waitFor();
  await ada.getByTestId('teammate-close').click();
  await expect.poll(() => new URL(ada.url()).pathname).toBe('/app/harbour/');
});

test('whom a program has sent to the app goes on where the teammate stands alone, signed in', async () => {
  const ben = await service.open('ben', '/app/');
  const asked = { workspaceId: 'ws-harbour', scope: 'person', toUserId: 'dana', text: 'the floor plan' };
  // The request is made first, since its id goes into the address that the other person opens.
  const { ask } = (await (await service.ask(ben, '/teammate/asks', asked)).json()) as { ask: { id: string } };
  const dana = await service.open('dana', `/app/?agent=1&ask=${ask.id}`);
  // "%3A" is a colon, so the conversation is that with the person who asked. The pattern is tied
  // to the end, which means that the agent and ask parameters must be gone.
  await dana.waitForURL(/^http:\/\/tiravel\..*\/tiravel\?t=person%3Aben$/);
  await dana.getByTestId('teammate-dock').waitFor();
  // Counted once, after the dock is there: before that, a missing button would prove nothing.
  expect(await dana.getByTestId('teammate-close').count()).toBe(0);
});

async function strangerAt(page: Page, address: string): Promise<Page> {
  // A new context shares no cookies with the given page, though it runs in the same browser, so
  // whoever opens the address is not signed in.
  const context = await page.context().browser()!.newContext();
  const stranger = await context.newPage();
  await stranger.goto(address);
  return stranger;
}
