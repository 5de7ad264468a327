// Ada links her phone number, adds and removes a passkey, and reports a problem.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

const mails: string[] = [];
let service: SampleService;
beforeAll(async () => {
  service = await startSampleService({ sendMail: (to, text) => void mails.push(`${to}: ${text}`) });
}, 60_000);
afterAll(() => service.end());

test('a number, a passkey and a report, on a phone’s browser', async () => {
  const viewport = { width: 360, height: 760 };
  const page = await service.open('ada', '/teammate?sheet=settings:account', { viewport });
  await page.getByRole('textbox', { name: 'Phone number' }).fill('+44 7400 123456');
  await page.getByTestId('phone-send').click();
  // The code is read from the first mail, so that has to be there before the next line.
  await expect.poll(() => mails.length).toBe(1);
  // The text begins with where it was sent, and the phone number has six digits in a row of its
  // own, such as 123456. Leaving out the first 16 characters keeps the pattern from taking those
  // for the code.
  await page.getByLabel('Code', { exact: true }).fill(/\d{6}/.exec(mails[0]!.slice(16))![0]);
  await page.getByTestId('code-submit').click();
  await page.getByText('+44 7400 123456').waitFor();

  // A session with the browser's developer tools, which Playwright offers for Chromium alone. The
  // authenticator added through it answers in place of a person's finger or face.
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('WebAuthn.enable');
  const options = {
    protocol: 'ctap2',
    transport: 'internal',
    hasResidentKey: true,
    hasUserVerification: true,
    isUserVerified: true,
  } as const;
  await devtools.send('WebAuthn.addVirtualAuthenticator', { options });
  // The page is loaded again with the authenticator in place, and only then asked for a passkey.
  await page.reload();
  await page.getByTestId('passkey-add').click();
  await page.getByText('Just added').waitFor();
  // Removing takes two clicks, the second to confirm; the passkey counts as gone when its button
  // has left the page.
  await page.getByTestId('passkey-remove').click();
  await page.getByTestId('sure').click();
  await page.getByTestId('passkey-remove').waitFor({ state: 'detached' });

  await page.getByTestId('report-open').click();
  await page.getByLabel('What went wrong?').fill('The list jumps when a file comes.');
  await page.getByTestId('report-send').click();
  await page.getByText('Our answer goes to ada@lumivex.test.').waitFor();
});
