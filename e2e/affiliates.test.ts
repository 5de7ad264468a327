// Partners and the staff: somebody applies, is asked for a change, and is accepted; somebody's figures follow what staff find out.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService({ sendMail() {} });
});
afterAll(() => service?.end());

// The figures start from the sample data, so this needs a service on which nothing has been
// attributed yet.
test('the terms of last year can be read, and the figures follow what staff attribute', async () => {
  const chiara = await service.open('chiara', '/affiliate');
  const oldest = chiara.getByRole('listitem').filter({ hasText: 'from Oct 1, 2025' });
  const address = await oldest.getByRole('link', { name: 'Read as PDF' }).getAttribute('href');
  // The link on the page carries the API prefix, which is taken off before the path goes to the
  // service's own helper.
  const terms = await service.ask(chiara, address!.replace('/api/v1', ''));
  expect([terms.status, terms.headers.get('content-type')]).toEqual([200, 'application/pdf']);
  // A function, because the figures are read once before and once after the reload.
  const figures = () => chiara.locator('dl dd').allTextContents();
  expect((await figures()).slice(0, 2)).toEqual(['11', '4']);
  // Staff enter the code that the partner's own page shows, so both browsers speak of the same
  // partner.
  const code = await chiara.locator('code').textContent();

  const ada = await service.open('ada', '/sys-admin/affiliates');
  await ada.getByRole('button', { name: 'Attribute' }).click();
  await ada.getByRole('textbox', { name: 'Referral code' }).fill(code!);
  await ada.keyboard.press('Enter');
  await ada.getByRole('checkbox', { name: 'Giulia Ferri' }).check();
  await ada.getByRole('checkbox', { name: 'Tomás Prieto' }).check();
  await ada.getByRole('button', { name: `Attribute 2 to ${code}` }).click();
  await ada.getByText(`Attributed 2/2 to ${code}`).waitFor();
  await ada.getByText('Nobody was found').waitFor();
  await chiara.reload();
  // Reading all texts doesn't wait for anything, so the new figure is awaited first. Two
  // attributed people take the first figure from 11 to 13, but the second only from 4 to 5.
  await chiara.getByText('13', { exact: true }).waitFor();
  expect((await figures()).slice(0, 2)).toEqual(['13', '5']);
});

test('an application goes back with a reason, comes again, and its person gets a code', async () => {
  const ada = await service.open('ada', '/sys-admin/affiliates');
  await ada.getByRole('button', { name: 'Harbour Films Ltd' }).click();
  await ada.getByRole('button', { name: 'Request changes' }).press('Enter');
  // Nothing is clicked or filled here: the letters arrive only if the focus has moved to the field
  // for the reason.
  await ada.keyboard.type('Which region?');
  await ada.keyboard.press('Enter');
  await ada.getByText('Which region?').waitFor();

  const ben = await service.open('ben', '/affiliate');
  await ben.getByText('Which region?').waitFor();
  await ben.getByRole('textbox', { name: 'Name of the organisation' }).fill('Harbour Films Yorkshire');
  // Space toggles, so the boxes have to start out empty. The list is taken at once, which works
  // because the form has been awaited above.
  for (const tick of await ben.getByRole('checkbox').all()) await tick.press('Space');
  await ben.getByRole('textbox', { name: 'Type your full name as signature' }).fill('Ben Okafor');
  await ben.keyboard.press('Enter');
  await ben.getByRole('heading', { name: 'Your application has arrived' }).waitFor();

  // Her page was loaded before the second application. The new name proves that she approves the
  // changed one.
  await ada.reload();
  await ada.getByRole('heading', { name: 'Harbour Films Yorkshire' }).waitFor();
  await ada.getByRole('button', { name: 'Approve' }).click();
  await ada.getByText('Done.').waitFor();
  await ben.reload();
  await ben.getByText(/^HARBOUR-[\dA-F]{4}$/).waitFor();
});
