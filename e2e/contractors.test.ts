// Paid work, from both of its ends: somebody mends their application and begins; somebody else delivers, and is paid.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ROOT } from '../scripts/folders.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
});
afterAll(() => service?.end());

const sample = (name: string) => join(ROOT, 'apps/service/partners/contractors/sample', name);

test('an application that was sent back is mended with a new card, and the days count from the first start', async () => {
  const page = await service.open('dana', '/contractor');
  await page.getByText('Your card can’t be read').waitFor();
  await page.getByRole('button', { name: 'Send it again' }).click();
  const missing = page.getByRole('alert').getByRole('listitem');
  // The list must be exactly these three, in this order. The card isn't among them, although a new
  // one is sent next.
  expect(await missing.allTextContents()).toEqual([
    'Type your full name as signature',
    'Accept the Terms & Conditions',
    'Confirm the declaration',
  ]);
  await page.getByLabel('ID or business license').setInputFiles(sample('card-ben.jpg'));
  // The picture carries the name of the file, which shows that the card has arrived before the
  // form is sent.
  await page.getByRole('img', { name: 'card-ben.jpg' }).waitFor();
  await page.getByText('Read the terms', { exact: true }).click();
  await page.getByText('An approved task is paid within ten days').waitFor();
  await page.getByLabel('I have read the terms').check();
  await page.getByLabel('All that I say here is true').check();
  await page.getByLabel('Type your full name as signature').fill('Dana Novak');
  // Enter in the signature sends the whole form; no button is pressed for it.
  await page.getByLabel('Type your full name as signature').press('Enter');
  await page.getByRole('heading', { name: 'Your application has arrived' }).waitFor();

  const ada = await service.open('ada', '/contractor');
  // Sends a request as Ada and fails at once if it is refused. Otherwise a refusal would show much
  // later, as a text that doesn't come.
  const staff = async (route: string, body: object) =>
    expect((await service.ask(ada, `/sys-admin/contractors/${route}`, body)).ok).toBe(true);
  await staff('applications/application-dana/approve', { reason: '' });
  await staff('jobs/job-choirs/assign-contractors', { contractorIds: ['dana'], goal: 'For Brno' });
  // Dana's page was opened before the approval and the assignment, so it is loaded again to show
  // them.
  await page.reload();
  // The same 21 days stand there before and after the start: the time runs from the click on
  // "Start", not from the assignment above.
  await page.getByText('21 days to finish, once you start').waitFor();
  await page.getByRole('button', { name: 'Start' }).first().click();
  await page.getByText('21 days left').waitFor();
  await page.getByText('For Brno').waitFor();
});

test('a task is delivered with links, also one that wasn’t added, and a film; then it waits for its approval', async () => {
  const page = await service.open('ben', '/contractor/tasks');
  await page.getByRole('button', { name: 'Task 4' }).click();
  expect(new URL(page.url()).pathname).toBe('/contractor/tasks/job-budget-ben-4');
  await page.getByLabel('Links to your work').fill('films.example/wedding');
  await page.getByLabel('Links to your work').press('Enter');
  // No Enter follows here, unlike with the first link, so this one is still plain text in the
  // field when the task is sent.
  await page.getByLabel('Where you have posted it').fill('social.example/1070');
  const film = readFileSync(join(ROOT, 'apps/desktop/app/public/showcase/heart/beat.mp4'));
  // The film is handed over as bytes under a new name, and the page must show that name and not
  // `beat.mp4`.
  await page.getByLabel('Files').setInputFiles({ name: 'Wedding.mp4', mimeType: 'video/mp4', buffer: film });
  await page.getByRole('link', { name: 'Wedding.mp4' }).waitFor();
  await page.getByLabel('Write to us about this task').fill('The last one!');
  await page.getByRole('button', { name: 'Comment' }).click();
  await page.getByRole('listitem').getByText('The last one!').waitFor();
  // What was only typed has outlived that the list was read anew.
  await page.getByRole('button', { name: 'Send for approval' }).click();
  await page.getByText('Finished').waitFor();
  await page.getByRole('link', { name: 'https://social.example/1070' }).waitFor();
  // The amount stands beside the label, so the text is taken from the element around both.
  await expect
    .poll(() => page.getByText('Waiting for approval').locator('..').innerText())
    .toContain('$212.50');
});
