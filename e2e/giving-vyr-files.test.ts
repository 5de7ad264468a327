// A person gives Vyr a file and a link along with a request, in an empty workspace's composer and over an open page.
import { expect, onTestFinished, test } from 'vitest';
import { documentFrame } from './program.ts';
import { startSampleService } from './sample-service.ts';

const plan = { name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('Forty stalls') };

test('a file is held in the bar over a page, and goes along with the request', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  const page = await service.open('ada', '/app/harbour/Spring%20fair/Plan/index.html');
  await documentFrame(page);
  const bar = page.getByTestId('page-change-bar');
  await bar.getByRole('textbox').click();
  const chooser = page.waitForEvent('filechooser');
  await bar.getByTestId('materials-open').click();
  await (await chooser).setFiles([plan]);
  await bar.getByTestId('material-chip').getByText('plan.txt').waitFor();
  const asked = page.waitForRequest((request) => request.url().endsWith('/materials/upload'));
  await bar.getByRole('textbox').fill('Make it shorter');
  await page.keyboard.press('Enter');
  expect((await asked).postDataJSON()).toMatchObject({ wsSlug: 'harbour', name: 'plan.txt' });
  await expect.poll(() => page.getByTestId('material-chip').count()).toBe(0);
});

test('in the composer a file is read at once, and what is held back is not given to Vyr', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  const page = await service.open('ada', '/app/harbour');
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByText('With Vyr', { exact: false }).first().click();
  await page.getByTestId('materials-open').click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByTestId('materials-files').click();
  await (await chooser).setFiles([plan, { ...plan, name: 'blocked.txt' }]);
  await page.getByRole('button', { name: 'Leave out “plan.txt”' }).waitFor();
  await page.getByText('held back by the safety check').waitFor();
  await page.getByTestId('materials-open').click();
  await page.getByRole('textbox', { name: 'Paste links' }).fill('https://example.org/fair and more');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Leave out “https://example.org/fair”' }).waitFor();
  expect(await page.getByTestId('material-chip').count()).toBe(2);
  await page.keyboard.press('Escape');
  await page.reload();
  await page.getByTestId('materials-open').click();
  await page.getByRole('checkbox', { name: 'plan.txt' }).check();
  await page.getByRole('button', { name: 'Delete “plan.txt” from this workspace' }).click();
  await page.getByRole('button', { name: 'Delete for everyone' }).click();
  await expect.poll(() => page.getByText('plan.txt').count()).toBe(0);
});
