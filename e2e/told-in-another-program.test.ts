// Ben works on his documents, and then in another program. The system tells him that Ada asks him, and a press leads him to it.
import { randomBytes } from 'node:crypto';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

let service: SampleService;
let program: Program;
let ada: Page;
let ben: Page;

beforeAll(async () => {
  service = await startSampleService();
  // The program is tied to the service just started, and gets a new random secret of 32 bytes in
  // each run.
  program = await startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  ben = await program.open();
  await signInWithPassword(ben, 'ben');
  await ben.getByTestId('workspace-switcher').waitFor();
  // Ada's page is opened on her conversation with Ben, so the field for her request is at hand in
  // the test.
  ada = await service.open('ada', '/teammate?t=person:ben');
}, 120_000);
// The program goes first, because it works with the service. Either may be undefined if the start
// failed.
afterAll(async () => {
  await program?.end();
  await service?.end();
});

test('whatever is open, the system tells who asks', async () => {
  // A browser that shows what it is given, behind another program.
  await ben.addInitScript(() => {
    const shown: { text: string }[] = [];
    class Shown {
      static permission = 'granted';
      text: string;
      constructor(text: string) {
        this.text = text;
        // Each notification that the page makes is kept, so the test can read its text and press
        // it later.
        shown.push(this);
      }
      /**
       * Does nothing, but code that closes a notification would throw without it.
       */
      close(): void {}
    }
    Object.assign(window, { Notification: Shown, shown });
    // The page is told that it has no focus, as if Ben were in another program.
    document.hasFocus = () => false;
  });
  await ben.reload();
  await ben.getByText('Files', { exact: true }).first().click();
  await ben.getByTestId('place-teammate').click();
  await ben.getByTestId('teammate-settings-open').click();
  await ben.getByTestId('settings-tab-computer').click();
  await ben.getByTestId('notify').click();
  await expect.poll(() => ben.getByTestId('notify').getAttribute('aria-checked')).toBe('true');
  // Ben goes back to his files, so the conversation is not open when Ada asks.
  await ben.goto(new URL('/app/', ben.url()).href);
  await ben.getByTestId('workspace-switcher').waitFor();
  await ada.getByTestId('teammate-need').fill('the price list');
  await ada.keyboard.press('Enter');
  // Undefined until a first notification is made. The list starts empty at each load, so nothing
  // from before the change of address is counted.
  const last = () =>
    ben.evaluate(() => (window as unknown as { shown: { text: string }[] }).shown.at(-1)?.text);
  await expect.poll(last).toMatch(/Ada is asking you|asks wait for you/);
  // There is nothing on the screen to click, so the handler that the page has set is called
  // directly. It has to lead Ben to the conversation.
  await ben.evaluate(() => (window as unknown as { shown: { onclick(): void }[] }).shown.at(-1)!.onclick());
  await ben.getByTestId('teammate-thread').waitFor();
});
